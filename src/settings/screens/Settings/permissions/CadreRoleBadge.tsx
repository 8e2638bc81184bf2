/*
 * Renders an office as a coloured badge, taking both tone and text from its role.
 */
import { type CadreGrantRole, CadreGrantRoleLabels } from '#class_org/contract/cadre-grants.ts';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';

/**
 * The Record type makes a role without a tone a type error, so a new role must be added here.
 */
const tones: Record<CadreGrantRole, StatusBadgeTone> = {
  MONITOR: 'warning',
  COURSE_REP: 'info',
  GROUP_LEADER: 'success',
};

export function CadreRoleBadge({ role }: { role: CadreGrantRole }) {
  return <StatusBadge tone={tones[role]}>{CadreGrantRoleLabels[role]}</StatusBadge>;
}
