import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { assertSetOffByUser } from '#core/request/assistant-writes.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { hasStatus, isAbortError, isVersionConflictError, KelvoApiError } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import {
  freshDefaults,
  localPreferenceSnapshot,
  normalizeOwnerId,
  type OwnerId,
  onPreferenceChanged,
  type PreferenceSnapshot,
  readBrowserPreference,
  removeBrowserPreference,
  shortFormOf,
  storePreferenceLocally,
} from './browser-copies.ts';
import {
  localOnlyPreferenceKeys,
  PREFERENCES,
  PREFERENCES_AT_START,
  type PreferenceKey,
  type PreferenceValues,
  preferenceDefaults,
  preferenceKeys,
  preferencesReadAlone,
  validatePreference,
} from './model/preference-keys.ts';
import {
  forgetUnsent,
  type Held,
  hasUnsent,
  isUnsentNewer,
  markOf,
  noteRefused,
  noteUnsent,
  wasRefused,
} from './unsent.ts';

export interface PreferenceSaveResult {
  source: 'server' | 'local';
  /** To be shown to the teacher. */
  warning: string | null;
}

const request = createDataClient('个人偏好服务暂时不可用', (error) => {
  // Another computer was faster: then the change is made once more.
  if (!isVersionConflictError(error)) reportApiError(error);
});

const NOT_LOADED = '偏好服务暂时不可用，已使用当前浏览器中的设置。';
const KEPT_HERE = '服务端暂不可用，已保存到当前浏览器。';
const KEPT_NOWHERE = '当前浏览器无法保存设置，本次更改在关闭页面后失效。';
const REFUSED = '部分设置未能同步到账号，仍使用当前浏览器中的内容。';
const SUPERSEDED = '部分设置已在其他设备上更改，此前未能同步的更改没有保留。';

/** The value was changed elsewhere while this page showed a stand-in for it. */
class PreferenceOverwriteError extends Error {
  override readonly name = 'PreferenceOverwriteError';
  constructor() {
    super('这项设置在账号中已有其他内容。为避免覆盖，请刷新页面后重试。');
  }
}

/** Its value is undefined when the service has no usable one. */
interface Known extends Held {
  /** The page got the value in place of the service's, which could not be read. */
  isStandIn: boolean;
}

/** What this page last heard of the value that the service holds. */
const known = new Map<string, Known>();
const nameOf = (owner: string, key: PreferenceKey) => `${owner} ${key}`;

/** It is still of the version last heard of when it has that one's value. */
function noteStandIn(owner: string, key: PreferenceKey, value: unknown): void {
  const heard = known.get(nameOf(owner, key));
  const version = heard && markOf(heard.value) === markOf(value) ? heard.version : undefined;
  known.set(nameOf(owner, key), { value, version, isStandIn: true });
}

type Items = Map<PreferenceKey, { value: unknown; version?: number }>;

/** All that a page needs at its start, or one key alone. */
async function readService(signal?: AbortSignal, only?: PreferenceKey): Promise<Items> {
  const answer = await request(only ? `${PREFERENCES}?key=${only}` : PREFERENCES_AT_START, { signal });
  if (!isRecord(answer) || !Array.isArray(answer.items)) throw new Error('个人偏好服务返回了无效数据');
  const items: Items = new Map();
  for (const item of answer.items) {
    const name = String(item?.key);
    const key = preferenceKeys.find((candidate) => name === candidate || name === shortFormOf(candidate));
    if (key) items.set(key, item);
  }
  return items;
}

/** undefined where the service has none that can be used. */
const valueIn = <Key extends PreferenceKey>(items: Items, key: Key) =>
  items.has(key) ? validatePreference(key, items.get(key)?.value) : undefined;

/** 0 where the service has none yet. */
const versionIn = (items: Items, key: PreferenceKey) => (items.has(key) ? items.get(key)?.version : 0);

const keysAtStart = preferenceKeys.filter((key) => !preferencesReadAlone.includes(key));

/**
 * Everything that the teacher has set, from the service or else from this browser. Never rejects. The values of
 * `preferencesReadAlone` come from this browser, unless one of them is asked for as `only`.
 */
export async function loadPreferences(
  ownerId: OwnerId,
  signal?: AbortSignal,
  only?: PreferenceKey,
): Promise<PreferenceSnapshot> {
  if (isGuestPreview()) return { ...localPreferenceSnapshot('guest'), values: freshDefaults() };

  const owner = normalizeOwnerId(ownerId);
  const keys = only ? [only] : keysAtStart;
  const local = localPreferenceSnapshot(owner);
  // What is saved while the answer is on its way is newer than the answer.
  const newer: Partial<PreferenceValues> = {};
  const stopListening = onPreferenceChanged(owner, ({ key, value }) => Object.assign(newer, { [key]: value }));
  const withNewer = (snapshot: PreferenceSnapshot) => ({ ...snapshot, values: { ...snapshot.values, ...newer } });
  try {
    const items = await readService(signal, only);
    const { values, ...settled } = await reconcile({ owner, keys, items, newer, signal });
    return withNewer({ ...settled, values: { ...local.values, ...values } });
  } catch (error) {
    if (isAbortError(error) || signal?.aborted) return local;
    for (const key of keys) {
      if (!(key in newer)) noteStandIn(owner, key, local.values[key]);
    }
    return withNewer({ ...local, kind: 'unavailable', warning: NOT_LOADED });
  } finally {
    stopListening();
  }
}

interface Reading {
  owner: string;
  keys: PreferenceKey[];
  items: Items;
  newer: Partial<PreferenceValues>;
  signal: AbortSignal | undefined;
}

interface Settled {
  value?: unknown;
  isInvalid?: boolean;
  isSuperseded?: boolean;
  warning?: string | null;
}

async function reconcile(reading: Reading) {
  const { keys } = reading;
  const settled = await Promise.all(keys.map((key) => settle(key, reading)));
  const defaults = freshDefaults();
  const valueAt = (key: PreferenceKey, value: unknown) => (value === undefined ? defaults[key] : value);
  const values = Object.fromEntries(keys.map((key, index) => [key, valueAt(key, settled[index]?.value)]));
  const invalid = keys.filter((_, index) => settled[index]?.isInvalid);
  const warning =
    (settled.some(({ isSuperseded }) => isSuperseded) && SUPERSEDED) ||
    (invalid.length > 0 && `服务端偏好格式无效，已回落默认值：${invalid.join('、')}`) ||
    settled.find((one) => one.warning)?.warning ||
    null;
  return { values: values as Partial<PreferenceValues>, source: 'server' as const, warning };
}

/** Chooses between the service's value and the browser's copy, and sends the copy when the service should have it. */
async function settle(key: PreferenceKey, { owner, items, newer, signal }: Reading): Promise<Settled> {
  if (key in newer) return { value: newer[key] };
  const copy = readBrowserPreference(owner, key);
  if (localOnlyPreferenceKeys.includes(key)) return { value: copy };

  const value = valueIn(items, key);
  const held = { value, version: versionIn(items, key) };
  known.set(nameOf(owner, key), { ...held, isStandIn: false });
  if (copy !== undefined && (!items.has(key) || isUnsentNewer(owner, key, held))) return sendCopy(owner, key, signal);

  const isSuperseded = copy !== undefined && hasUnsent(owner, key);
  forgetUnsent(owner, key);
  return { value, isInvalid: items.has(key) && value === undefined, isSuperseded };
}

async function sendCopy(owner: string, key: PreferenceKey, signal?: AbortSignal): Promise<Settled> {
  return inTurn(owner, key, async () => {
    const copy = readBrowserPreference(owner, key); // a save that went before may have changed it
    if (copy === undefined) return {};
    if (wasRefused(owner, key, copy)) return { value: copy, warning: REFUSED };
    try {
      const { warning } = await send(owner, key, copy, signal);
      return { value: copy, warning };
    } catch (error) {
      // A missing right or session says nothing about the value.
      if (hasStatus(error, 400, 413, 422)) noteRefused(owner, key, copy);
      return { value: copy, warning: REFUSED };
    }
  });
}

/** Rejects when the value is none for this key and when the service refuses it; any other failure leaves it in the browser. */
export async function savePreference<Key extends PreferenceKey>(
  ownerId: OwnerId,
  key: Key,
  value: PreferenceValues[Key],
  signal?: AbortSignal,
): Promise<PreferenceSaveResult> {
  const owner = normalizeOwnerId(ownerId);
  const valid = validatePreference(key, value);
  if (valid === undefined) throw new Error('偏好值无效');
  if (localOnlyPreferenceKeys.includes(key)) {
    return { source: 'local', warning: storePreferenceLocally(owner, key, valid) ? null : KEPT_NOWHERE };
  }
  assertSetOffByUser();
  const saved = inTurn(owner, key, () => send(owner, key, valid, signal));
  return keptOnLeaving(owner, key, () => valid, saved);
}

/**
 * Does one thing to what the account holds now: an entry added, a field set. What other pages and computers have stored
 * meanwhile stays. Rejects like `savePreference`; `value` is what is stored after it.
 */
export async function changePreference<Key extends PreferenceKey>(
  ownerId: OwnerId,
  key: Key,
  make: (stored: PreferenceValues[Key]) => PreferenceValues[Key],
  signal?: AbortSignal,
): Promise<PreferenceSaveResult & { value: PreferenceValues[Key] }> {
  const owner = normalizeOwnerId(ownerId);
  const isLocal = localOnlyPreferenceKeys.includes(key);
  if (!isLocal) assertSetOffByUser();
  const changed = inTurn<PreferenceSaveResult & { value: PreferenceValues[Key] }>(owner, key, async () => {
    const changedFrom = (stored: PreferenceValues[Key] | undefined) => {
      const value = validatePreference(key, make(stored ?? freshDefaults()[key]));
      if (value === undefined) throw new Error('偏好值无效');
      return value;
    };
    while (!isLocal) {
      const { value: stored, version } = await readPresent(owner, key, signal);
      const value = changedFrom(stored);
      try {
        return { ...(await send(owner, key, value, signal, version)), value };
      } catch (error) {
        if (!isVersionConflictError(error)) throw error; // else another computer was faster: once more, from what it has made
      }
    }
    const value = changedFrom(readBrowserPreference(owner, key));
    return { source: 'local', warning: storePreferenceLocally(owner, key, value) ? null : KEPT_NOWHERE, value };
  });
  return isLocal ? changed : keptOnLeaving(owner, key, make, changed);
}

/** What is not answered yet when the page is left, or still waits its turn, stays in the browser: the next page sends it. */
function keptOnLeaving<Key extends PreferenceKey, Result>(
  owner: string,
  key: Key,
  make: (stored: PreferenceValues[Key]) => PreferenceValues[Key],
  saved: Promise<Result>,
): Promise<Result> {
  if (typeof window === 'undefined') return saved;
  const keep = () => {
    const copy = readBrowserPreference(owner, key);
    const heard = validatePreference(key, known.get(nameOf(owner, key))?.value);
    const newest = hasUnsent(owner, key) ? copy : (heard ?? copy);
    const value = validatePreference(key, make(newest ?? freshDefaults()[key]));
    if (value !== undefined) keepUnsent(owner, key, value);
  };
  const page = window;
  page.addEventListener('pagehide', keep);
  return saved.finally(() => page.removeEventListener('pagehide', keep));
}

/** False when the browser could not keep it either. */
function keepUnsent<Key extends PreferenceKey>(owner: string, key: Key, value: PreferenceValues[Key]): boolean {
  noteUnsent(
    owner,
    key,
    value,
    known.get(nameOf(owner, key)) ?? { value: undefined },
    readBrowserPreference(owner, key),
  );
  return storePreferenceLocally(owner, key, value);
}

/** The account's value, or this browser's where that is newer or the service can't be asked. */
async function readPresent<Key extends PreferenceKey>(owner: string, key: Key, signal?: AbortSignal) {
  const copy = readBrowserPreference(owner, key);
  try {
    const items = await readService(signal, key);
    const value = valueIn(items, key);
    const version = versionIn(items, key);
    known.set(nameOf(owner, key), { value, version, isStandIn: false });
    const isCopyNewer = !items.has(key) || isUnsentNewer(owner, key, { value, version });
    return { value: copy !== undefined && isCopyNewer ? copy : value, version };
  } catch (error) {
    if (isAbortError(error)) throw error;
    noteStandIn(owner, key, copy);
    return { value: copy };
  }
}

async function send<Key extends PreferenceKey>(
  owner: string,
  key: Key,
  value: PreferenceValues[Key],
  signal?: AbortSignal,
  version?: number,
): Promise<PreferenceSaveResult> {
  const copyBefore = markOf(readBrowserPreference(owner, key));
  let saved: unknown;
  try {
    await assertNothingOverwritten(owner, key, signal);
    const headers: HeadersInit = version === undefined ? {} : { 'If-Match': `"${version}"` };
    saved = await request(PREFERENCES, { method: 'PUT', body: JSON.stringify({ key, value }), headers, signal });
  } catch (error) {
    const isRefusal = error instanceof KelvoApiError && Math.floor((error.status ?? 0) / 100) === 4;
    if (isRefusal || error instanceof PreferenceOverwriteError) throw error;
    return { source: 'local', warning: keepUnsent(owner, key, value) ? KEPT_HERE : KEPT_NOWHERE };
  }
  const savedVersion = isRecord(saved) && typeof saved.version === 'number' ? saved.version : undefined;
  known.set(nameOf(owner, key), { value, version: savedVersion, isStandIn: false });
  forgetUnsent(owner, key);
  // Another tab has saved meanwhile: which of the two came later only the service knows.
  const isAlone = markOf(readBrowserPreference(owner, key)) === copyBefore;
  const newest = isAlone ? value : ((await readPresent(owner, key).catch(() => undefined))?.value ?? value);
  storePreferenceLocally(owner, key, newest);
  return { source: 'server', warning: null };
}

/**
 * While the service's value can't be read, the page shows a stand-in. A list changed from that must not replace entries
 * that only the service has; of a switch the last setting simply counts.
 */
async function assertNothingOverwritten(owner: string, key: PreferenceKey, signal?: AbortSignal): Promise<void> {
  const copy = { value: readBrowserPreference(owner, key), isStandIn: preferencesReadAlone.includes(key) };
  const shown = known.get(nameOf(owner, key)) ?? copy;
  if (!shown.isStandIn || typeof preferenceDefaults[key] !== 'object') return;
  const items = await readService(signal, key);
  const held = { value: valueIn(items, key), version: versionIn(items, key) };
  const isAsShown = [undefined, shown.value].map(markOf).includes(markOf(held.value));
  // The stand-in may itself be a change that waits to be sent.
  if (!isAsShown && !isUnsentNewer(owner, key, held)) throw new PreferenceOverwriteError();
}

const turns = new Map<string, Promise<unknown>>();

/** One request at a time for each key: of two quick saves the later one stays. */
function inTurn<Result>(owner: string, key: PreferenceKey, run: () => Promise<Result>): Promise<Result> {
  const name = nameOf(owner, key);
  const turn = turns.get(name)?.then(run, run) ?? run();
  turns.set(name, turn);
  return turn;
}

const WEBHOOK = 'personal.notifications.webhook';

/**
 * The address of a group's robot opens the group to whoever reads it, and classrooms share computers: at sign-out it
 * leaves the browser, unless the account doesn't have it yet.
 */
export async function removeWebhookCopies(ownerIds: OwnerId[]): Promise<void> {
  const owners = ownerIds
    .map(normalizeOwnerId)
    .filter((owner) => readBrowserPreference(owner, WEBHOOK) && !hasUnsent(owner, WEBHOOK));
  if (owners.length === 0) return;
  const items = await readService(undefined, WEBHOOK).catch(() => null);
  if (!items || !valueIn(items, WEBHOOK)) return;
  for (const owner of owners) removeBrowserPreference(owner, WEBHOOK);
}
