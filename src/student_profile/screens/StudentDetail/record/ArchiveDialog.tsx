import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { archiveStudent } from '#roster/client/students.ts';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';
import { MembershipDialog } from './MembershipDialog.tsx';

export function ArchiveDialog(props: StudentDialogProps) {
  const { student } = useStudentPage();
  return (
    <MembershipDialog
      {...props}
      title="归档学生"
      description="档案会从在读名册中移出，但不会物理删除历史记录；转学、毕业或长期离校时使用，之后仍可恢复。"
      action="归档"
      placeholder="例如：已转学至外校"
      done="学生已归档"
      write={(reason) => archiveStudent(student.id, { expectedStudentVersion: student.version, reason })}
      submitButton={(submit, isSaving) => (
        <ConfirmButton
          variant="danger"
          confirmText="确认归档？"
          loading={isSaving}
          loadingText="正在归档…"
          onConfirm={submit}
        >
          确认归档
        </ConfirmButton>
      )}
    />
  );
}
