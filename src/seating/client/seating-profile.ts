import { getSeatingProfileSnapshot, unlockSeatingProfile } from '#roster/client/private-profile.ts';
import type { SeatingProfileSnapshot } from '#roster/contract/private-profile.ts';

/** What private profiles say for seating. The grant opens them this once and is kept nowhere. */
export async function requestSeatingProfile(classId: string, signal: AbortSignal): Promise<SeatingProfileSnapshot> {
  const { grantToken } = await unlockSeatingProfile(
    classId,
    { purpose: '为当前班级生成排座建议', confirmation: 'OKZ_VZKFNUR_CGRONWH_UIT_TABFEYJ' },
    signal,
  );
  return getSeatingProfileSnapshot(classId, grantToken, signal);
}
