import { isRecord } from '#core/is-record.ts';
import type { DataMode } from '#core/request/transport.ts';
import {
  PROFILE_DIMENSION_KEYS,
  type PrivateProfile,
  type ProfileDimension,
  type ProfileSummary,
} from '#roster/contract/private-profile.ts';
import { observationValueText } from './profile-texts.ts';

/** VALUE: known. UNKNOWN: a teacher noted that it can't be known. UNRECORDED: nobody has noted anything. */
export interface ObservationDraftEntry {
  state: 'VALUE' | 'UNKNOWN' | 'UNRECORDED';
  value: string;
}
export type ObservationDraft = Record<string, ObservationDraftEntry>;

export const canEditPrivateProfile = (
  summary: ProfileSummary | null | undefined,
  grantActions: readonly string[],
  dataMode: DataMode,
): boolean => dataMode === 'LIVE' && summary?.canEdit === true && grantActions.includes('PROFILE_EDIT');

export const dimensionHasValue = ({ value, unit }: ProfileDimension): boolean =>
  observationValueText(value, unit) !== null;

export const dimensionHasRecord = ({ value, version, source }: ProfileDimension): boolean =>
  value !== null || version !== null || source !== null;

export const draftFromPrivateProfile = ({ dimensions }: PrivateProfile): ObservationDraft =>
  Object.fromEntries(dimensions.map((dimension) => [dimension.key, draftOf(dimension)]));

function draftOf(dimension: ProfileDimension): ObservationDraftEntry {
  if (dimension.value !== null) return { state: 'VALUE', value: String(dimension.value) };
  return { state: dimensionHasRecord(dimension) ? 'UNKNOWN' : 'UNRECORDED', value: '' };
}

export function draftMatchesStoredDimension(stored: ProfileDimension, draft: ObservationDraftEntry): boolean {
  if (draft.state === 'UNRECORDED') return !dimensionHasRecord(stored);
  if (draft.state === 'UNKNOWN') return stored.value === null && dimensionHasRecord(stored);
  if (stored.valueType === 'NUMBER') return typeof stored.value === 'number' && stored.value === Number(draft.value);
  return typeof stored.value === 'string' && stored.value === draft.value.trim();
}

export const writableDimensionKey = (key: string) => PROFILE_DIMENSION_KEYS.find((writable) => writable === key);

export type PrivateProfileFailure = 'unauthenticated' | 'forbidden' | 'expired' | 'conflict' | 'error';
const FAILURES: Partial<Record<number, PrivateProfileFailure>> = {
  401: 'unauthenticated',
  403: 'forbidden',
  409: 'conflict',
  410: 'expired',
};

/** Of a failure of the roster's service, or of its HTTP status. */
export function privateProfileFailureState(failure: unknown): PrivateProfileFailure {
  const status = isRecord(failure) ? failure.status : failure;
  return (typeof status === 'number' && FAILURES[status]) || 'error';
}
