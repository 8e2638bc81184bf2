import { type ReactNode, useEffect, useState } from 'react';
import { isDemoData } from '#core/guest-preview.ts';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { usePhone } from '#core/kit/use-phone.ts';
import type { StudentRecord } from '#roster/contract.ts';
import { StudentGuardianInvitePanel } from '#roster/parts/StudentGuardianInvitePanel.tsx';
import { StudentCredentialPanel } from './credentials/StudentCredentialPanel.tsx';
import { type PageView, PROFILE_TABS } from './page-view.ts';
import { PrivateDetailSection } from './private-detail/PrivateDetailSection.tsx';
import { PrivateProfileSection } from './private-profile/PrivateProfileSection.tsx';
import { StudentDialogs } from './StudentDialogs.tsx';
import { StudentFailure } from './StudentFailure.tsx';
import { type StudentDialog, StudentPageProvider } from './student-page.ts';
import { useStudentReads } from './use-student-reads.ts';

interface StudentFileProps {
  studentId: string;
  /** Whose header stays to be looked at until the record of this student is there. */
  lastStudent: StudentRecord | undefined;
  onStudent: (student: StudentRecord) => void;
  view: PageView;
  onView: (change: Partial<PageView>) => void;
}

export function StudentFile({ studentId, lastStudent, onStudent, view, onView }: StudentFileProps) {
  const { record, page } = useStudentReads(studentId);
  const dialogs = useDialogs<StudentDialog>();
  const isPhone = usePhone();
  const isOwn = record.data !== undefined;
  const student = record.data ?? lastStudent;
  const { tab } = view;

  useEffect(() => {
    if (record.data) onStudent(record.data);
  }, [record.data, onStudent]);

  if (record.isError && !record.isFetching) {
    return (
      <PageShell header={null}>
        <StudentFailure message={record.error.message} />
      </PageShell>
    );
  }
  if (!student) return <StatusPanel tone="loading" title="正在读取学生档案…" />;

  const isActive = student.status !== 'ARCHIVED';
  const value = { ...page, student, show: dialogs.show };
  return (
    <StudentPageProvider value={value}>
      <PageShell header={null}>
        <Tabs
          id="student-detail"
          ariaLabel="学生详情分类"
          tabs={PROFILE_TABS}
          value={tab}
          onChange={(next) => onView({ tab: next })}
        />
        {isOwn && (
          <>
            <Kept isShown={tab === 'archive'}>
              <PrivateProfileSection />
              {!isPhone && <PrivateDetailSection />}
              {!isPhone && isActive && !isDemoData() && (
                <Sheet>
                  <SheetPart>
                    <StudentCredentialPanel studentId={student.id} />
                  </SheetPart>
                </Sheet>
              )}
            </Kept>
            {tab === 'family' && isActive && !isPhone && (
              <Sheet id="student-guardian-binding">
                <SheetPart>
                  <StudentGuardianInvitePanel studentId={student.id} />
                </SheetPart>
              </Sheet>
            )}
            <StudentDialogs open={dialogs.open} onClose={dialogs.close} />
          </>
        )}
      </PageShell>
    </StudentPageProvider>
  );
}

/** Begins when it is first shown and goes on behind the other tabs: what was unlocked or issued there stays. */
function Kept({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const [wasShown, setWasShown] = useState(isShown);
  if (isShown && !wasShown) setWasShown(true);
  return (
    wasShown && (
      <div hidden={!isShown} className="contents">
        {children}
      </div>
    )
  );
}
