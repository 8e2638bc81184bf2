import { type NotificationWebhookConfig, normalizeWebhookConfig } from './model/notifications.ts';
import {
  type PreferenceKey,
  type PreferenceValues,
  preferenceDefaults,
  preferenceKeys,
  validatePreference,
} from './model/preference-keys.ts';

/** Whose preferences: the `id` or `publicId` of a user. Each page says which; the two are two owners. */
export type OwnerId = string | number | null | undefined;

export interface PreferenceSnapshot {
  /** They could not be read, and these are only what this browser knows. */
  kind?: 'unavailable';
  values: PreferenceValues;
  source: 'server' | 'local' | 'default';
  /** To be shown to the teacher. */
  warning: string | null;
}

export const preferenceChangedEvent = 'kelvo:preference-changed';

export interface PreferenceChange<Key extends PreferenceKey = PreferenceKey> {
  ownerId: string;
  key: Key;
  value: PreferenceValues[Key];
}

export const normalizeOwnerId = (ownerId: OwnerId): string => String(ownerId ?? '').trim() || 'anonymous';

const PREFIX = 'kelvo.preference.v1.';

/** Entries of earlier days; they are written along, for what still reads them. */
const legacyNames: Partial<Record<PreferenceKey, string>> = {
  'personal.notifications.webhook': 'kelvo.notification-webhook.v1',
  'personal.dashboard.quickActions': 'kelvo.dashboard.quick-actions.v1',
};

/** The key without `personal.`, by which the service may call it. */
export const shortFormOf = (key: PreferenceKey): string =>
  key === 'personal.classPositions' ? key : key.slice('personal.'.length);

/** Where a browser copy may lie; the first entry that exists is the copy. */
function entryNames(owner: string, key: PreferenceKey): string[] {
  const legacy = legacyNames[key];
  return [
    `${PREFIX}${owner}.${key}`,
    `${PREFIX}${owner}.${shortFormOf(key)}`,
    ...(legacy ? [`${legacy}.${owner}`] : []),
  ];
}

export function readBrowserPreference<Key extends PreferenceKey>(
  ownerId: OwnerId,
  key: Key,
): PreferenceValues[Key] | undefined {
  if (typeof window === 'undefined') return undefined;
  try {
    for (const name of entryNames(normalizeOwnerId(ownerId), key)) {
      const text = window.localStorage.getItem(name);
      if (text !== null) return validatePreference(key, JSON.parse(text));
    }
  } catch {
    // Storage that can't be read holds no copy.
  }
}

/** A fresh copy of the defaults: what a page does to its values stays with the page. */
export const freshDefaults = (): PreferenceValues => structuredClone(preferenceDefaults);

export function localPreferenceSnapshot(ownerId: OwnerId): PreferenceSnapshot {
  const copies = preferenceKeys
    .map((key) => [key, readBrowserPreference(ownerId, key)] as const)
    .filter(([, copy]) => copy !== undefined);
  return {
    values: { ...freshDefaults(), ...Object.fromEntries(copies) },
    source: copies.length > 0 ? 'local' : 'default',
    warning: null,
  };
}

/** False when the browser could not keep the value. Everybody on the page hears of it all the same. */
export function storePreferenceLocally<Key extends PreferenceKey>(
  ownerId: OwnerId,
  key: Key,
  value: PreferenceValues[Key],
): boolean {
  if (typeof window === 'undefined') return false;
  const owner = normalizeOwnerId(ownerId);
  const [name = '', , legacyName] = entryNames(owner, key);
  let isKept = false;
  try {
    const text = JSON.stringify(value);
    window.localStorage.setItem(name, text);
    isKept = true;
    if (legacyName) window.localStorage.setItem(legacyName, text);
  } catch {
    // Full or switched off.
  }
  const detail: PreferenceChange = { ownerId: owner, key, value };
  window.dispatchEvent(new CustomEvent(preferenceChangedEvent, { detail }));
  return isKept;
}

/** Keeps the robot's address for the pages that look for it in its own entry. `savePreference` follows. */
export function saveLocalWebhookConfig(
  ownerId: OwnerId,
  given: Omit<NotificationWebhookConfig, 'updatedAt'>,
): NotificationWebhookConfig | undefined {
  if (typeof window === 'undefined') return undefined;
  const config = normalizeWebhookConfig({ ...given, updatedAt: new Date().toISOString() });
  if (!config) return undefined;
  try {
    const name = `${legacyNames['personal.notifications.webhook']}.${normalizeOwnerId(ownerId)}`;
    window.localStorage.setItem(name, JSON.stringify(config));
    return config;
  } catch {
    return undefined;
  }
}

export function removeBrowserPreference(ownerId: OwnerId, key: PreferenceKey): void {
  for (const name of entryNames(normalizeOwnerId(ownerId), key)) window.localStorage.removeItem(name);
}

/** Tells of every preference that this page or another tab of the browser stores, until the returned function is called. */
export function onPreferenceChanged(ownerId: OwnerId, listener: (change: PreferenceChange) => void): () => void {
  if (typeof window === 'undefined') return () => {};
  const owner = normalizeOwnerId(ownerId);
  const onOwnPage = (event: Event) => {
    const { detail } = event as CustomEvent<PreferenceChange>;
    if (detail.ownerId === owner) listener(detail);
  };
  const onOtherTab = ({ key: name }: StorageEvent) => {
    const key = preferenceKeys.find((candidate) => name === `${PREFIX}${owner}.${candidate}`);
    const value = key && readBrowserPreference(owner, key);
    if (key && value !== undefined) listener({ ownerId: owner, key, value });
  };
  window.addEventListener(preferenceChangedEvent, onOwnPage);
  window.addEventListener('storage', onOtherTab);
  return () => {
    window.removeEventListener(preferenceChangedEvent, onOwnPage);
    window.removeEventListener('storage', onOtherTab);
  };
}
