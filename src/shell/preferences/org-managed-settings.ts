/*
 * Reads and writes the teacher's subscriptions to organisation settings as one preference in the
 * general store, which brings its warnings and browser copies along. Loading passes on the values
 * alone.
 */
import type { OwnerId } from './browser-copies.ts';
import type { OrgManagedSubscriptions } from './model/org-managed-settings.ts';
import { loadPreferences, type PreferenceSaveResult, savePreference } from './store.ts';

/** For each of six settings, whether the teacher follows the organisation. Never rejects. */
export async function loadOrgManagedSubscriptions(
  ownerId: OwnerId,
  signal?: AbortSignal,
): Promise<OrgManagedSubscriptions> {
  const { values } = await loadPreferences(ownerId, signal);
  return values['personal.orgManagedSettingsSubscriptions'];
}

/**
 * Replaces the whole set, so pass the unchanged subscriptions too.
 */
export function saveOrgManagedSubscriptions(
  ownerId: OwnerId,
  subscriptions: OrgManagedSubscriptions,
): Promise<PreferenceSaveResult> {
  return savePreference(ownerId, 'personal.orgManagedSettingsSubscriptions', subscriptions);
}
