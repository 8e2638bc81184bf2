import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { CLASS_ROLE_NAMES } from '#roster/model/class-role-names.ts';

/** Stands in place of a class's tasks for who may not see them, and says whom to ask, if that helps. */
export function NoTaskAccess({ of: { name, assignedRole } }: { of: ClassRecord }) {
  return (
    <StatusPanel
      tone="permission"
      className="max-md:mx-4"
      title={`当前账号没有查看${name}作业的权限`}
      description={
        assignedRole === CLASS_ROLE_NAMES.UNIT_READ
          ? '部门只读权限不包括作业。'
          : '请班主任或学校管理员在“作业收集 → 科任权限”中把你设为“可管理”。'
      }
    />
  );
}
