/*
 * Checks both halves of editing observations: the moves between states and the list of changes to
 * be sent. Each event is tried from all the states, so a move that the table doesn't name must
 * leave the state as it was. The cases for the patch expect either the observations or the exact
 * sentence that says why there are none.
 */
import { expect, test } from 'vitest';
import type { PrivateProfile, ProfileDimension } from '#roster/contract/private-profile.ts';
import type { ObservationDraft } from './private-profile.ts';
import {
  buildObservationPatch,
  nextPrivateProfileEditState,
  type PrivateProfileEditEvent,
  type PrivateProfileEditState,
} from './private-profile-edit.ts';

/**
 * The type checks that each name is a state, but not that the list is complete. A new state has to
 * be added here by hand, or no event is tried from it.
 */
const STATES: PrivateProfileEditState[] = [
  ...(['locked', 'ready', 'empty', 'editing', 'saving', 'success', 'forbidden', 'conflict'] as const),
];

/** From which states an event leads where; everywhere else nothing changes. */
const EVENTS: [PrivateProfileEditEvent, PrivateProfileEditState[], PrivateProfileEditState][] = [
  [{ type: 'GRANT_REVOKED' }, STATES, 'locked'],
  [{ type: 'PROFILE_LOADED', hasValues: true }, STATES, 'ready'],
  [{ type: 'PROFILE_LOADED', hasValues: false }, STATES, 'empty'],
  [{ type: 'START_EDIT' }, ['ready', 'empty'], 'editing'],
  [{ type: 'CANCEL_EDIT', hasValues: true }, ['editing'], 'ready'],
  [{ type: 'CANCEL_EDIT', hasValues: false }, ['editing'], 'empty'],
  [{ type: 'SAVE_STARTED' }, ['editing'], 'saving'],
  [{ type: 'SAVE_SUCCEEDED' }, ['saving'], 'success'],
  [{ type: 'SAVE_FORBIDDEN' }, ['saving'], 'forbidden'],
  [{ type: 'SAVE_CONFLICT' }, ['saving'], 'conflict'],
  [{ type: 'SAVE_FAILED' }, ['saving'], 'editing'],
];

// For SAVE_STARTED, editing must turn into saving while the other seven states stay as they are.
test.each(EVENTS)('%o leads from %s to %s', (event, from, to) => {
  expect(STATES.map((state) => nextPrivateProfileEditState(state, event))).toEqual(
    STATES.map((state) => (from.includes(state) ? to : state)),
  );
});

/**
 * known tells a recorded unknown from no record at all. A null value counts as no record unless
 * true is passed: dimension('height_cm', null, true) has a source and a version although its value
 * is null.
 */
const dimension = (key: string, value: string | number | null, known = value !== null) =>
  ({
    ...{ key, label: key === 'height_cm' ? '身高' : key, value },
    valueType: key === 'height_cm' ? 'NUMBER' : 'ORDINAL',
    source: known ? 'TEACHER_OBSERVATION' : null,
    version: known ? 1 : null,
  }) as ProfileDimension;
const profile = (...dimensions: ProfileDimension[]) => ({ dimensions }) as PrivateProfile;
/**
 * These three are the entries a draft can hold. UNKNOWN is an answer and is sent as null;
 * UNRECORDED means that nothing is noted, and is never sent.
 */
const typed = (value: string) => ({ state: 'VALUE' as const, value });
const unknown = { state: 'UNKNOWN' as const, value: '' };
const unrecorded = { state: 'UNRECORDED' as const, value: '' };

/**
 * The first six cases are measured against this stored 152.
 */
const height = profile(dimension('height_cm', 152));
/**
 * What the sent observations have in common. The time is passed in as 'now', so the results don't
 * depend on the clock.
 */
const entry = { observedAt: 'now', confidence: null };
/**
 * '152.0' differs from the stored 152 as text but not as a number, so it is no change. The case
 * with four dimensions has an empty draft, which shows that their number is checked before any
 * entry is looked at.
 */
const PATCHES: [string, PrivateProfile, ObservationDraft, unknown][] = [
  ['the same number, written otherwise', height, { height_cm: typed('152.0') }, '画像维度没有变化，无需保存。'],
  ['another number', height, { height_cm: typed(' 153.5 ') }, [{ ...entry, dimensionKey: 'height_cm', value: 153.5 }]],
  ['a height that nobody has', height, { height_cm: typed('1530') }, '身高 应在 80 至 220 厘米之间。'],
  ['letters', height, { height_cm: typed('高') }, '身高 必须是有效数字。'],
  ['nothing', height, { height_cm: typed(' ') }, '身高 需要填写具体值，或选择未知/不记录。'],
  ['taking a record back', height, { height_cm: unrecorded }, '身高 已有服务端记录，当前写入契约不支持删除旧观测。'],
  [
    'unknown, where nobody had noted anything',
    profile(dimension('talking_tendency', null)),
    { talking_tendency: unknown },
    [{ ...entry, dimensionKey: 'talking_tendency', value: null }],
  ],
  [
    'unknown, as before',
    profile(dimension('height_cm', null, true)),
    { height_cm: unknown },
    '画像维度没有变化，无需保存。',
  ],
  [
    'what nobody can write',
    profile(dimension('mood', null)),
    { mood: typed('好') },
    '画像维度 mood 尚未接入写入契约。',
  ],
  [
    'a fourth dimension',
    profile(...Array(4).fill(dimension('height_cm', 152))),
    {},
    '服务端返回了超出当前契约的画像维度，暂未保存。',
  ],
];

// The first column only names the case in the test's title.
test.each(PATCHES)('observations to be sent: %s', (_, stored, draft, sent) => {
  expect(buildObservationPatch(stored, draft, 'now')).toEqual(sent);
});
