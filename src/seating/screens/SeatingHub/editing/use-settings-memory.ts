/*
 * Keeps the remembered settings of a class in step between the draft, the rule memory and the
 * account. After mounting, the account is read first, its settings are taken over if the draft is
 * still untouched, and only then does the keeper begin sending. Later changes of the remembered
 * parts of the draft are handed to the keeper by a second effect.
 */
import { useCallback, useEffect, useState } from 'react';
import { readSeatingRuleMemory } from '../../../client/rule-memory.ts';
import { createSettingsKeeper } from '../../../client/settings-keeper.ts';
import { accountSettingsApplied, settingsToRemember, withAccountLocks } from '../../../model/class-settings.ts';
import type { SeatingDraft } from '../../../model/seating-draft.ts';
import { useGeneration } from '../page/use-generation.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** Takes over what the account has for the class, unless the teacher was faster, and remembers every change of the settings. */
export function useSettingsMemory() {
  const { currentClass, ownerId, draft, latest, take } = useSeatingWorkbench();
  const { run } = useGeneration();
  const [warning, setWarning] = useState<string | null>(null);
  const classId = currentClass.id;
  const settingsOf = useCallback(
    (present: SeatingDraft) => settingsToRemember(present, readSeatingRuleMemory(classId)),
    [classId],
  );
  // The lazy initializer makes one keeper per mount, with the class, owner and settings of the
  // first render.
  const [keeper] = useState(() =>
    createSettingsKeeper({ classId, ownerId, opened: settingsOf(draft), onWarning: setWarning }),
  );

  useEffect(() => {
    const leaving = new AbortController();
    keeper.readAccount(leaving.signal).then((synced) => {
      if (leaving.signal.aborted) return;
      if (synced && !latest().touched) takeOver(synced);
      keeper.beginSending();
    });
    return () => leaving.abort();

    function takeOver(synced: Parameters<typeof accountSettingsApplied>[0]) {
      // Has to be read before `take`, as it is what the new settings are compared with below.
      const before = settingsOf(latest());
      const memory = withAccountLocks(readSeatingRuleMemory(classId), synced);
      try {
        take(accountSettingsApplied(synced, memory));
      } catch {
        return; // something in it is no rule for the solver
      }
      // Uses `memory`, which includes the account's locks, instead of reading the rule memory
      // again.
      const now = settingsToRemember(latest(), memory);
      keeper.adopt(now);
      // Both are separate objects, so their content is compared as text. A takeover that changes
      // nothing starts no new plan.
      if (JSON.stringify(now) !== JSON.stringify(before)) void run();
    }
  }, [keeper, classId, settingsOf, latest, take, run]);

  // Taken apart only to serve as dependencies, since the effect itself reads `latest()`. Another
  // remembered field has to be added here and in the list below.
  const { input, algorithmRules, algorithmWeights, customRules, temporaryLocks, templates, rotationPlans } = draft;
  const { showGender, showRowNumbers, showColumnNumbers, groupedShape, groupedSeatsPerGroup } = draft;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what of the draft is remembered
  useEffect(
    () => keeper.remember(settingsOf(latest())),
    [
      input,
      algorithmRules,
      algorithmWeights,
      customRules,
      temporaryLocks,
      templates,
      rotationPlans,
      showGender,
      showRowNumbers,
      showColumnNumbers,
      groupedShape,
      groupedSeatsPerGroup,
    ],
  );

  return { warning, retry: keeper.retry };
}
