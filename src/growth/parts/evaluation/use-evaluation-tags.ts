import { useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { type EvaluationDimensionTag, preferenceDefaults } from '#shell/preferences/model/preference-keys.ts';
import { savePreference } from '#shell/preferences/store.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';

const KEY = 'personal.evaluation.tags';

/** The teacher's headings. Edited ones hold here at once, also when they could not be saved: then `onFailure` hears why. */
export function useEvaluationTags(onFailure: (message: string) => void) {
  const { session } = useSession();
  const owner = session && sessionOwnerId(session);
  const { value: stored } = usePreference(owner, KEY);
  const [edited, setEdited] = useState<readonly EvaluationDimensionTag[] | null>(null);

  async function save(tags: EvaluationDimensionTag[]) {
    setEdited(tags);
    if (!owner) return;
    try {
      await savePreference(owner, KEY, tags);
      setEdited(null);
    } catch (error) {
      onFailure(messageOf(error, '标签保存失败'));
    }
  }

  return { tags: edited ?? (stored.length > 0 ? stored : preferenceDefaults[KEY]), save };
}
