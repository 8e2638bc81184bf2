import { browserStore } from '#core/browser-store.ts';
import { normalizeAttendanceSessionKey } from '../model/attendance-sessions.ts';
import { type AttendanceDefaultMode, isAttendanceDefaultMode, readDefaultModes } from '../model/default-modes.ts';

// How this browser calls a roll, by account. What the teacher has set for all her devices comes before it.

type AccountId = string | null | undefined;

const modesOf = (accountId: string) => browserStore(`kelvo.attendance-default-mode.${accountId}`, readDefaultModes);

export const readAttendanceDefaultModes = (accountId: AccountId): Record<string, AttendanceDefaultMode> =>
  accountId ? modesOf(accountId).read() : {};

/** `preferred` are the modes in the teacher's own settings, for the sessions that she has set there. */
export function getAttendanceDefaultMode(
  accountId: AccountId,
  sessionKey: string,
  preferred?: Readonly<Record<string, unknown>>,
): AttendanceDefaultMode {
  const key = normalizeAttendanceSessionKey(sessionKey);
  const modes = [preferred?.[key], readAttendanceDefaultModes(accountId)[key]];
  return (key && modes.find(isAttendanceDefaultMode)) || 'PRESENT';
}

export function setAttendanceDefaultMode(accountId: AccountId, sessionKey: string, mode: AttendanceDefaultMode): void {
  const key = normalizeAttendanceSessionKey(sessionKey);
  if (accountId && key && isAttendanceDefaultMode(mode)) {
    modesOf(accountId).change((stored) => ({ ...stored, [key]: mode }));
  }
}

/** The one switch that earlier versions had for both. It holds until the new ones are set. */
const EITHER = 'kelvo.attendance-exclude-leave-denominator.';
const SUSPENDED = 'kelvo.attendance-exclude-suspended-denominator.';
const LONG_LEAVE = 'kelvo.attendance-exclude-long-leave-denominator.';

function readSwitch(name: string, accountId: AccountId): boolean {
  if (!accountId) return true;
  try {
    const { localStorage } = window;
    return (localStorage.getItem(name + accountId) ?? localStorage.getItem(EITHER + accountId) ?? 'true') === 'true';
  } catch {
    return true;
  }
}

function writeSwitch(name: string, accountId: AccountId, isOn: boolean): void {
  try {
    if (accountId) window.localStorage.setItem(name + accountId, String(isOn));
  } catch {
    // The browser's storage is full or switched off: the default holds.
  }
}

export const readExcludeSuspendedFromDenominator = (accountId: AccountId) => readSwitch(SUSPENDED, accountId);
export const readExcludeLongLeaveFromDenominator = (accountId: AccountId) => readSwitch(LONG_LEAVE, accountId);
export const writeExcludeSuspendedFromDenominator = (accountId: AccountId, isOn: boolean) =>
  writeSwitch(SUSPENDED, accountId, isOn);
export const writeExcludeLongLeaveFromDenominator = (accountId: AccountId, isOn: boolean) =>
  writeSwitch(LONG_LEAVE, accountId, isOn);
