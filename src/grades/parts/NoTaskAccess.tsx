import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { CLASS_ROLE_NAMES } from '#roster/model/class-role-names.ts';

/** Stands in place of a class's tasks for who has no class or may not see them, and says whom to ask, if that helps. */
export function NoTaskAccess({ of }: { of: ClassRecord | undefined }) {
  const className = 'max-md:mx-4';
  if (!of) {
    const whatToDo = '请先创建班级，或由班主任授予任务权限。';
    return <StatusPanel className={className} title="暂无可管理班级" description={whatToDo} />;
  }
  return (
    <StatusPanel
      tone="permission"
      className={className}
      title={`当前账号没有查看${of.name}作业的权限`}
      description={
        of.assignedRole === CLASS_ROLE_NAMES.UNIT_READ
          ? '部门只读权限不包括作业。'
          : '请班主任或学校管理员在“作业收集 → 科任权限”中把你设为“可管理”。'
      }
    />
  );
}
