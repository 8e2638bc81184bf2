import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** What a teacher lets a student officer do in the programs for students. The chart of offices gives no such rights. */

export const cadreGrantRoles = ['MONITOR', 'COURSE_REP', 'GROUP_LEADER'] as const;
export type CadreGrantRole = (typeof cadreGrantRoles)[number];

export const CadreGrantRoleLabels: Record<CadreGrantRole, string> = {
  MONITOR: '班长',
  COURSE_REP: '科代表',
  GROUP_LEADER: '小组长',
};

export const CadreGrantAbilities = [
  { value: 'attendance.edit', label: '考勤登记' },
  { value: 'attendance.submit', label: '考勤提交' },
  { value: 'homework.edit', label: '作业登记' },
  { value: 'homework.submit', label: '作业收集' },
  { value: 'points.record', label: '积分记录' },
] as const;
export type CadreGrantAbility = (typeof CadreGrantAbilities)[number]['value'];

/** Ticked when the role is chosen. */
export const CadreGrantDefaultAbilities: Record<CadreGrantRole, readonly CadreGrantAbility[]> = {
  MONITOR: CadreGrantAbilities.map(({ value }) => value),
  COURSE_REP: ['attendance.edit', 'homework.edit', 'homework.submit'],
  GROUP_LEADER: ['attendance.edit'],
};

const reason = trimmedText(500, 2);
const expectedVersion = z.int().check(z.minimum(1));

const granted = {
  role: z.enum(cadreGrantRoles),
  /** Of a 科代表: one may have two grants for two subjects. */
  subjectId: z.nullable(z.uuid()),
  abilities: z.array(z.enum(CadreGrantAbilities.map(({ value }) => value))).check(z.minLength(1), z.maxLength(20)),
  /** null: until it is revoked. */
  expiresAt: z.nullable(z.iso.datetime({ offset: true })),
};

export const newCadreGrant = z.object({ studentId: z.uuid(), ...granted });
export const cadreGrantChange = z.object({ expectedVersion, ...granted, reason });
export const cadreGrantRevocation = z.object({ expectedVersion, reason });

export type NewCadreGrant = z.infer<typeof newCadreGrant>;
export type CadreGrantChange = z.infer<typeof cadreGrantChange>;
export type CadreGrantRevocation = z.infer<typeof cadreGrantRevocation>;

export interface CadreGrant {
  id: string;
  studentId: string;
  studentName: string;
  studentNo: string;
  role: CadreGrantRole;
  subjectId: string | null;
  /** Empty without a subject. */
  subjectName: string;
  abilities: string[];
  expiresAt: string | null;
  version: number;
}
