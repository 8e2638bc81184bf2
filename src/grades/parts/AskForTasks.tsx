import type { ReactNode } from 'react';
import { CLASS_ROLE_NAMES } from '#roster/model/class-role-names.ts';
import { useClasses } from '#roster/parts/use-page-class.ts';

/** For who may see the tasks of no class: whom to ask, if she teaches one; if she only looks after some, nobody can help. */
export function AskForTasks({ otherwise }: { otherwise?: ReactNode }) {
  const { data: classes } = useClasses();
  const teaches = classes?.some(({ assignedRole }) => assignedRole !== CLASS_ROLE_NAMES.UNIT_READ);
  return teaches ? '请班主任或学校管理员在“作业收集 → 科任权限”中把你设为“可管理”。' : otherwise;
}
