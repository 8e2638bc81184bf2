/*
 * Decides how the editing of a student's private observations moves from state to state, and works
 * out which observations to send. Neither function keeps anything: the caller holds the state,
 * feeds in events and passes the time. A save runs from editing through saving to its result, and
 * a plain failure leads back to editing. buildObservationPatch answers with a list or a sentence,
 * so a caller has to tell them apart by type.
 */
import type { PrivateProfile, PrivateProfileChange } from '#roster/contract/private-profile.ts';
import {
  dimensionHasRecord,
  draftMatchesStoredDimension,
  type ObservationDraft,
  writableDimensionKey,
} from './private-profile.ts';

/** How far the teacher has come with changing the observations. */
export type PrivateProfileEditState =
  'locked' | 'ready' | 'empty' | 'editing' | 'saving' | 'success' | 'forbidden' | 'conflict';

export type PrivateProfileEditEvent =
  | { type: 'GRANT_REVOKED' | 'START_EDIT' }
  | { type: 'SAVE_STARTED' | 'SAVE_SUCCEEDED' | 'SAVE_FORBIDDEN' | 'SAVE_CONFLICT' | 'SAVE_FAILED' }
  | { type: 'PROFILE_LOADED' | 'CANCEL_EDIT'; hasValues: boolean };

/**
 * A new result of saving needs an entry here, or the state stays at saving.
 */
const AFTER_SAVING: Partial<Record<PrivateProfileEditEvent['type'], PrivateProfileEditState>> = {
  SAVE_SUCCEEDED: 'success',
  SAVE_FORBIDDEN: 'forbidden',
  SAVE_CONFLICT: 'conflict',
  SAVE_FAILED: 'editing',
};

export function nextPrivateProfileEditState(
  state: PrivateProfileEditState,
  event: PrivateProfileEditEvent,
): PrivateProfileEditState {
  // Comes first and holds in every state. A save that finishes afterwards finds locked instead of
  // saving, and is ignored.
  if (event.type === 'GRANT_REVOKED') return 'locked';
  if (event.type === 'PROFILE_LOADED') return event.hasValues ? 'ready' : 'empty';
  // After success, forbidden or conflict, the profile has to be loaded again before editing can
  // start.
  if (event.type === 'START_EDIT') return state === 'ready' || state === 'empty' ? 'editing' : state;
  if (event.type === 'CANCEL_EDIT') return state === 'editing' ? (event.hasValues ? 'ready' : 'empty') : state;
  if (event.type === 'SAVE_STARTED') return state === 'editing' ? 'saving' : state;
  return state === 'saving' ? (AFTER_SAVING[event.type] ?? state) : state;
}

const MOST_DIMENSIONS = 3;
export const SHORTEST_CM = 80;
export const TALLEST_CM = 220;

type Observations = PrivateProfileChange['observations'];

/** What has changed, as the service takes it; or why it can't be sent. */
export function buildObservationPatch(
  { dimensions }: PrivateProfile,
  draft: ObservationDraft,
  observedAt: string,
): Observations | string {
  if (dimensions.length > MOST_DIMENSIONS) return '服务端返回了超出当前契约的画像维度，暂未保存。';
  const observations: unknown[] = [];
  for (const dimension of dimensions) {
    const { key, label, valueType } = dimension;
    const entry = draft[key];
    // Stands before the checks below, so an unchanged value is never complained about.
    if (!entry || draftMatchesStoredDimension(dimension, entry)) continue;
    if (entry.state === 'UNRECORDED') {
      // Returning here gives up the whole patch; changes to other dimensions aren't sent either.
      if (dimensionHasRecord(dimension)) return `${label} 已有服务端记录，当前写入契约不支持删除旧观测。`;
      continue;
    }
    if (!writableDimensionKey(key)) return `画像维度 ${key} 尚未接入写入契约。`;
    const text = entry.value.trim();
    if (entry.state === 'VALUE' && !text) return `${label} 需要填写具体值，或选择未知/不记录。`;
    // Number('') is 0, so blank text has to be turned away before this line.
    const value = valueType === 'NUMBER' ? Number(text) : text;
    if (entry.state === 'VALUE' && typeof value === 'number') {
      if (!Number.isFinite(value)) return `${label} 必须是有效数字。`;
      // Both ends are allowed: 80 and 220 pass, 79.9 doesn't.
      if (key === 'height_cm' && (value < SHORTEST_CM || value > TALLEST_CM))
        return `${label} 应在 ${SHORTEST_CM} 至 ${TALLEST_CM} 厘米之间。`;
    }
    // An explicit null records the unknown; a dimension left out means no change.
    observations.push({
      dimensionKey: key,
      value: entry.state === 'UNKNOWN' ? null : value,
      observedAt,
      confidence: null,
    });
  }
  return observations.length === 0 ? '画像维度没有变化，无需保存。' : (observations as Observations);
}
