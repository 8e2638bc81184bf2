/*
 * Reads and changes the seating rules that a teacher's account keeps for each class, all stored
 * under one preference key as a map from class id to settings. A change therefore rewrites the map
 * with one entry replaced. Where the account can't be reached or can't hold the settings in full,
 * the functions reject instead of quietly keeping less. Applying a template changes this browser's
 * memory first and then the account.
 */
import { lastReadClasses } from '#core/classes/workspace-classes.ts';
import { type OwnerId, readBrowserPreference } from '#shell/preferences/browser-copies.ts';
import { type SeatingRuleMemory, sanitizeSeatingRules } from '#shell/preferences/model/seating-rules.ts';
import { describeSeatingRulesSyncLoss } from '#shell/preferences/model/seating-rules-loss.ts';
import { changePreference, loadPreferences } from '#shell/preferences/store.ts';
import type { SeatRuleSettings } from '../model/custom-rules.ts';
import { parseSeatingRuleMemory, rememberedAisles, toSeatingRuleMemoryRecord } from '../model/rule-memory.ts';
import { changeSeatingRuleMemory, readSeatingRuleMemory } from './rule-memory.ts';

const KEY = 'personal.seatingRules';

/** Undefined when the account has none of the class. Rejects when it can't be asked. */
export async function readAccountSettings(
  ownerId: OwnerId,
  classId: string,
  signal?: AbortSignal,
): Promise<SeatingRuleMemory | undefined> {
  const { source, values, warning } = await loadPreferences(ownerId, signal, KEY);
  // Values from another source are not the account's answer; returning undefined for them would
  // wrongly say that it has no settings for the class.
  if (source !== 'server') throw new Error(warning ?? '');
  return sanitizeSeatingRules(values[KEY])[classId];
}

/** Changes the settings of one class in the account. Rejects, in words for the teacher, unless all of them arrive there. */
export async function changeAccountSettings(
  ownerId: OwnerId,
  classId: string,
  make: (stored: SeatingRuleMemory | undefined) => SeatingRuleMemory,
): Promise<void> {
  const { warning } = await changePreference(ownerId, KEY, (stored) => {
    const byClass = sanitizeSeatingRules(stored);
    const changed = { ...byClass, [classId]: make(byClass[classId]) };
    // Checked before the result is sanitized, while what would be lost is still there to describe.
    // Throwing inside the callback means that no new value is handed back to be stored.
    const losses = describeSeatingRulesSyncLoss(changed);
    if (losses.length > 0) throw new Error(losses.map(withClassName).join(' '));
    return sanitizeSeatingRules(changed);
  });
  if (warning) throw new Error(warning);
}

/**
 * A message opens with the class id: "c7 的规则" becomes "初二1班的规则" if c7 is a known class of that
 * name, otherwise "班级的规则". Text of another form stays as it is.
 */
const withClassName = (text: string) =>
  text.replace(/^(\S+) 的/, (_, id) => `${lastReadClasses(id)?.find((one) => one.id === id)?.name ?? '班级'}的`);

/** Gives another class these rules; all else that is set for it stays. */
export async function applyTemplateElsewhere(
  ownerId: OwnerId,
  classId: string,
  rules: Pick<SeatRuleSettings, 'algorithmRules' | 'algorithmWeights' | 'customRules'>,
): Promise<void> {
  // The memory of the class comes first, and the browser's copy of the account preference is used
  // only when there is none.
  const known =
    readSeatingRuleMemory(classId) ?? parseSeatingRuleMemory(readBrowserPreference(ownerId, KEY)?.[classId]);
  const memory = { ...known, ...rules };
  // Done before the account is asked, so the rules stay in this browser even if the account then
  // rejects them. Without an owner it ends here.
  changeSeatingRuleMemory(classId, () => memory);
  if (!ownerId) return;
  const record = toSeatingRuleMemoryRecord({ ...memory, aisleAfterColumns: rememberedAisles(memory) });
  const { algorithmRules, algorithmWeights, customRules } = record;
  // Settings already in the account keep their other fields, which may differ from this browser's;
  // the whole record is used only for a class the account doesn't have yet.
  await changeAccountSettings(ownerId, classId, (stored) =>
    stored ? { ...stored, algorithmRules, algorithmWeights, customRules } : record,
  );
}
