import { useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { StudentImportWizard } from '../../parts/student-import/StudentImportWizard.tsx';
import type { ImportMode } from '../../parts/student-import/use-student-import.ts';

export function ManageRosterDialog({
  record,
  initialMode,
  open,
  onClose,
  onImported,
}: {
  record: ClassRecord;
  initialMode: ImportMode;
  open: boolean;
  onClose: () => void;
  onImported: () => void;
}) {
  const [isBusy, setBusy] = useState(false);
  return (
    <Dialog
      open={open}
      onClose={() => mayLeavePage() && onClose()}
      busy={isBusy}
      width="xl"
      title={`管理“${record.name}”人员`}
      description="导入或补充学生名册。提交前会先检查学号、学生档案与班级关系；已有学生仅更新本次映射的字段，未映射字段保持不变。"
    >
      <StudentImportWizard
        classId={record.id}
        isClub={record.type === 'CLUB'}
        initialMode={initialMode}
        onBusyChange={setBusy}
        onImported={(outcome) => {
          onImported();
          if (!outcome?.keepOpen) onClose();
        }}
      />
    </Dialog>
  );
}
