/**
 * Names the kinds of enrollment with their labels, and reads an unknown, null or missing value as
 * `NORMAL`.
 */
export type EnrollmentType = 'NORMAL' | 'RESTORED' | 'TRANSFERRED';

export const ENROLLMENT_TYPE_LABELS: Record<EnrollmentType, string> = {
  NORMAL: '正常入学',
  RESTORED: '复学',
  TRANSFERRED: '插班',
};

export function normalizeEnrollmentType(value: unknown): EnrollmentType {
  return value === 'RESTORED' || value === 'TRANSFERRED' ? value : 'NORMAL';
}
