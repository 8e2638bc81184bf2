/*
 * Mounts the dialogs and drawers that suit the student's status and class, and opens the one whose
 * name the page holds in `open`. Each stays mounted while closed, so its own state outlasts a
 * closing. The student comes from the page context, which therefore has to be provided above.
 */
import { useState } from 'react';
import { Drawer } from '#core/kit/Drawer.tsx';
import { StudentGuardianInvitePanel } from '#roster/parts/StudentGuardianInvitePanel.tsx';
import { StudentCredentialPanel } from './credentials/StudentCredentialPanel.tsx';
import { GrowthTargetsDialog } from './honours/GrowthTargetsDialog.tsx';
import { HonoursDialog } from './honours/HonoursDialog.tsx';
import { AccessLogDialog } from './private-detail/AccessLogDialog.tsx';
import { ArchiveDialog } from './record/ArchiveDialog.tsx';
import { BasicInfoDialog } from './record/BasicInfoDialog.tsx';
import { DeleteDialog } from './record/DeleteDialog.tsx';
import { RestoreDialog } from './record/RestoreDialog.tsx';
import { TransferDialog } from './record/TransferDialog.tsx';
import { type StudentDialog, useStudentPage } from './student-page.ts';

export interface StudentDialogProps {
  open: boolean;
  onClose: () => void;
}

/** Everything that opens over the page. Each exists only for the students it fits, and lives as long as the page. */
export function StudentDialogs({ open, onClose }: { open: StudentDialog | null; onClose: () => void }) {
  const { student } = useStudentPage();
  // Archiving swaps the set: an archived student can be restored or deleted, any other
  // transferred, archived, invited for or given a login.
  const isArchived = student.status === 'ARCHIVED';
  // One name is compared with each dialog's own, so two can't be open together, and `null` closes
  // them all.
  const propsOf = (dialog: StudentDialog) => ({ open: open === dialog, onClose });
  return (
    <>
      <BasicInfoDialog {...propsOf('basic-info')} />
      {isArchived ? (
        <>
          <RestoreDialog {...propsOf('restore')} />
          <DeleteDialog {...propsOf('delete')} />
        </>
      ) : (
        <>
          {student.class && <TransferDialog {...propsOf('transfer')} />}
          <ArchiveDialog {...propsOf('archive')} />
          <InviteGuardianDrawer {...propsOf('invite-guardian')} />
          <CredentialsDrawer {...propsOf('credentials')} />
        </>
      )}
      <HonoursDialog {...propsOf('honours')} />
      <GrowthTargetsDialog {...propsOf('growth-targets')} />
      {student.class && <AccessLogDialog {...propsOf('access-log')} />}
    </>
  );
}

/**
 * The panel reports its running request through `onBusyChange`, and the drawer around it receives
 * that as `busy`.
 */
function InviteGuardianDrawer(props: StudentDialogProps) {
  const { student } = useStudentPage();
  const [isBusy, setBusy] = useState(false);
  return (
    <Drawer {...props} busy={isBusy} title="邀请家长" description="填写邀请信息后发送；关闭不会写入学生档案。">
      <StudentGuardianInvitePanel studentId={student.id} onBusyChange={setBusy} />
    </Drawer>
  );
}

function CredentialsDrawer(props: StudentDialogProps) {
  const { student } = useStudentPage();
  // `setBusy` keeps its identity between renders. The panel's effect depends on it, so it reports
  // again only when the busy state changes. An issued login isn't held here but in the page
  // context.
  const [isBusy, setBusy] = useState(false);
  return (
    <Drawer
      {...props}
      busy={isBusy}
      title="学生登录凭证"
      description="签发账号与临时密码；重置会撤销旧会话并重新要求首次改密。"
    >
      <StudentCredentialPanel studentId={student.id} onBusyChange={setBusy} />
    </Drawer>
  );
}
