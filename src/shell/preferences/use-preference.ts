import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { KelvoApiError, messageOf } from '#core/request/errors.ts';
import {
  localPreferenceSnapshot,
  normalizeOwnerId,
  type OwnerId,
  onPreferenceChanged,
  type PreferenceSnapshot,
} from './browser-copies.ts';
import {
  type PreferenceKey,
  type PreferenceValues,
  preferenceDefaults,
  preferencesReadAlone,
} from './model/preference-keys.ts';
import { changePreference, loadPreferences, type PreferenceSaveResult, savePreference } from './store.ts';

/** What `usePreference` reads: all that a page needs at its start, or one key alone. */
export const preferencesRead = (owner: string, only?: PreferenceKey) => ({
  queryKey: ['preferences', owner, ...(only ? [only] : [])],
  queryFn: ({ signal }: { signal: AbortSignal }) => loadPreferences(owner, signal, only),
});

/** Every use of the same owner shares one load, and a change made anywhere shows everywhere. */
function useStored(owner: string, only?: PreferenceKey) {
  const queries = useQueryClient();
  const read = useMemo(() => preferencesRead(owner, only), [owner, only]);
  const load = useQuery({
    ...read,
    // A page doesn't begin with the defaults when more is known already.
    placeholderData: () => (isGuestPreview() ? undefined : localPreferenceSnapshot(owner)),
    gcTime: Number.POSITIVE_INFINITY,
  });

  useEffect(
    () =>
      onPreferenceChanged(owner, ({ key: changed, value }) =>
        queries.setQueryData<PreferenceSnapshot>(read.queryKey, (snapshot) =>
          snapshot && snapshot.values[changed] !== value
            ? { ...snapshot, values: { ...snapshot.values, [changed]: value } }
            : snapshot,
        ),
      ),
    [owner, queries, read],
  );
  return load;
}

/** All that is read at the start, for whoever changes nothing of it. */
export const usePreferences = (ownerId: OwnerId): PreferenceValues =>
  useStored(normalizeOwnerId(ownerId)).data?.values ?? preferenceDefaults;

/** One preference. A new value shows at once and goes back when it could not be saved. */
export function usePreference<Key extends PreferenceKey>(ownerId: OwnerId, key: Key) {
  type Value = PreferenceValues[Key];
  const owner = normalizeOwnerId(ownerId);
  const load = useStored(owner, preferencesReadAlone.includes(key) ? key : undefined);
  const loading = load.isPending || load.isPlaceholderData;
  const [draft, setDraft] = useState<{ value: Value } | null>(null);
  const [saveWarning, setSaveWarning] = useState<string | null>(null);

  async function store(value: Value, send: () => Promise<PreferenceSaveResult>): Promise<boolean> {
    const mine = { value };
    setDraft(mine);
    try {
      const { warning } = await send();
      setSaveWarning(warning);
      return true;
    } catch (error) {
      setSaveWarning(messageOf(error, '设置未能保存，请稍后重试'));
      // Refused by no service, but because the account has another value than the page shows.
      if (!(error instanceof KelvoApiError)) void load.refetch();
      return false;
    } finally {
      setDraft((latest) => (latest === mine ? null : latest));
    }
  }

  /** True when the value is kept; otherwise `warning` says why not. */
  async function save(value: Value): Promise<boolean> {
    if (!loading) return store(value, () => savePreference(owner, key, value));
    setSaveWarning('设置正在加载，请稍后重试。');
    return false;
  }

  const loaded = (load.data?.values[key] ?? preferenceDefaults[key]) as Value;
  const value = draft ? draft.value : loaded;

  return {
    value,
    /** The value is only what this browser knows, and can't be changed yet. */
    loading,
    warning: saveWarning ?? load.data?.warning ?? null,
    save,
    /**
     * Does one thing to what the account holds by then: for lists and records of which another tab or computer may have
     * changed something else. It can be called at any time, and more than once for one press.
     */
    change: (make: (stored: Value) => Value) => store(make(value), () => changePreference(owner, key, make)),
  };
}
