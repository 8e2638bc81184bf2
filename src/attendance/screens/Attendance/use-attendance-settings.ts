/*
 * Gathers the attendance settings for the selected account, choosing field by field between the
 * person's own preferences, what the browser holds and a fixed default.
 */
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import {
  getAttendanceDefaultMode,
  readExcludeLongLeaveFromDenominator,
  readExcludeSuspendedFromDenominator,
} from '../../client/attendance-settings.ts';

/** How this teacher calls a roll: by her own settings, and until they have come by those of this browser. */
export function useAttendanceSettings() {
  const { session, availableAccounts } = useSession();
  const accountId = useSelectedAccountId();
  const { value, loading } = usePreference(session && sessionOwnerId(session), 'personal.teachingPreferences');
  // Until loading ends `own` is undefined and each field falls back. After that a stored false
  // still counts, since `??` passes over only null and undefined.
  const own = session && !loading ? value : undefined;
  // A time zone of mere blanks is trimmed to nothing and gives way to the default, hence `||`.
  return {
    accountId,
    timeZone: availableAccounts.find(({ id }) => id === accountId)?.timeZone.trim() || 'Asia/Shanghai',
    defaultModeOf: (sessionKey: string) => getAttendanceDefaultMode(accountId, sessionKey, own?.attendanceDefaultModes),
    excludeSuspended: own?.excludeSuspendedFromDenominator ?? readExcludeSuspendedFromDenominator(accountId),
    excludeLongLeave: own?.excludeLongLeaveFromDenominator ?? readExcludeLongLeaveFromDenominator(accountId),
    hideLongLeaveInRanking: own?.hideLongLeaveFromAttentionRanking ?? true,
    showClubBadges: own?.showClubBadgesInAttendance ?? true,
  };
}

export type AttendanceSettings = ReturnType<typeof useAttendanceSettings>;
