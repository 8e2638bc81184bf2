import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { isGuestPreview } from './guest-preview.ts';

export const DEMO_CLASS_ID = 'demo-class-001';

export const isDemoClass = (classId: string) => isGuestPreview() && classId === DEMO_CLASS_ID;

/** The one class that a guest sees. Its students and their records are in demo-data.ts, loaded on demand. */
export function demoClasses(): ClassRecord[] {
  return [
    {
      id: DEMO_CLASS_ID,
      accountId: null,
      code: '2026-G1-01',
      name: '高一（1）班',
      status: 'ACTIVE',
      type: 'CLASS',
      version: 1,
      studentCount: 12,
      archivedStudentCount: 2,
      assignedRole: '班主任',
    },
  ];
}
