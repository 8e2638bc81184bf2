/*
 * Lets a user pick a class and a student and then manage that student's guardian invitations and
 * bindings. The picker supplies both lists and the choice; the invite panel appears only once the
 * chosen id is matched by a loaded student.
 */
import { StudentGuardianInvitePanel } from '#roster/parts/StudentGuardianInvitePanel.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { ClassSelect, StudentSelect, studentLabel, useClassStudentPicker } from './class-student-picker.tsx';

export function ParentPermissionsSection() {
  const picker = useClassStudentPicker();
  // Looked up in the loaded roster rather than taken from the id alone. With no choice, or an id
  // absent from the present list, it is undefined and the hint is shown instead of the panel.
  const student = picker.students.find(({ id }) => id === picker.selectedStudentId);
  return (
    <SettingsSection
      title="家长权限"
      description="为学生签发家长邀请码、设置可见范围（考勤 / 成绩 / 成长），并查看、撤销已生效的家长绑定。"
    >
      <p className="mb-3 text-ink-3 text-note">目前只保存所选的可见范围；家长查看考勤、成绩与成长的页面即将开放。</p>
      <div className="grid grid-cols-2 gap-3">
        <ClassSelect
          label="班级"
          classes={picker.classes}
          value={picker.selectedClassId}
          onChange={picker.setSelectedClassId}
        />
        <StudentSelect
          students={picker.students}
          value={picker.selectedStudentId}
          onChange={picker.setSelectedStudentId}
        />
      </div>
      <p role="status" className="mt-2 text-small empty:hidden">
        {picker.studentsError}
      </p>
      {student ? (
        <div className="mt-3">
          <p className="mb-3 text-small">当前学生：{studentLabel(student)}</p>
          <StudentGuardianInvitePanel studentId={student.id} />
        </div>
      ) : (
        <p className="mt-3 text-ink-3 text-small">选择班级与学生后，可在此签发或撤销家长绑定。</p>
      )}
    </SettingsSection>
  );
}
