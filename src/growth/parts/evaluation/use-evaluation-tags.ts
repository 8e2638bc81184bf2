import { useState } from 'react';
import { mergeChanges } from '#core/merge-changes.ts';
import { messageOf } from '#core/request/errors.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { type EvaluationDimensionTag, preferenceDefaults } from '#shell/preferences/model/preference-keys.ts';
import { changePreference } from '#shell/preferences/store.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';

const KEY = 'personal.evaluation.tags';

/** The teacher's headings. Edited ones hold here at once, also when they could not be saved: then `onFailure` hears why. */
export function useEvaluationTags(onFailure: (message: string) => void) {
  const { session } = useSession();
  const owner = session && sessionOwnerId(session);
  const { value } = usePreference(owner, KEY);
  const known = value.length > 0 ? value : preferenceDefaults[KEY];
  /** From the opening of the editor to its end: what the account held then. */
  const [before, setBefore] = useState<EvaluationDimensionTag[] | null>(null);
  const [edited, setEdited] = useState<readonly EvaluationDimensionTag[] | null>(null);

  async function save(tags: EvaluationDimensionTag[]) {
    setEdited(tags);
    if (!owner) return;
    try {
      // What another tab or computer has changed meanwhile stays.
      const change = [{ tags: before ?? known }, { tags }] as const;
      await changePreference(owner, KEY, (stored) => mergeChanges(...change, { tags: stored }).tags);
      setEdited(null);
    } catch (error) {
      onFailure(messageOf(error, '标签保存失败'));
    }
  }

  return {
    tags: edited ?? known,
    save,
    isEditing: before !== null,
    setEditing: (isEditing: boolean) => setBefore(isEditing ? known : null),
  };
}
