import { restoreStudent } from '#roster/client/students.ts';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';
import { MembershipDialog } from './MembershipDialog.tsx';

export function RestoreDialog(props: StudentDialogProps) {
  const { student, classes } = useStudentPage();
  return (
    <MembershipDialog
      {...props}
      title="恢复学生"
      description="恢复后学生重新加入指定班级并变为在读状态。"
      target={{ label: '加入班级', classes, missing: '请选择要恢复到的班级。' }}
      action="恢复"
      placeholder="例如：转学申请撤销，恢复在校学籍"
      done="保存成功"
      write={(reason, targetClassId) =>
        restoreStudent(student.id, { targetClassId, expectedStudentVersion: student.version, reason })
      }
    />
  );
}
