import { useState } from 'react';
import { useNavigate } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { DeleteStudentDialog } from '#roster/parts/DeleteStudentDialog.tsx';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';

export function DeleteDialog({ open, onClose }: StudentDialogProps) {
  const { student } = useStudentPage();
  const navigate = useNavigate();
  const [attempt, setAttempt] = useState(0);
  return (
    <DeleteStudentDialog
      key={attempt} // What was typed is forgotten.
      student={{ studentId: student.id, fullName: student.fullName }}
      whatGoes="学生档案及其关联的名册、画像、考勤、作业与成长记录"
      open={open}
      onClose={() => {
        setAttempt(attempt + 1);
        onClose();
      }}
      onDone={() => {
        toastSuccess('学生档案已彻底删除');
        navigate(`/class/roster${demoQuerySuffix()}`);
      }}
    />
  );
}
