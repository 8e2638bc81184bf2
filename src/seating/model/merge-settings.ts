import { mergeChanges } from '#core/merge-changes.ts';

const whole = ['layout', 'functionalRoomLayout', 'aisleAfterColumns'];

/** The settings of a class as they are stored, in the account or in the browser, with what was changed on this page. */
export const mergeSettings = <Settings extends object>(
  before: Settings,
  now: Settings,
  stored: Settings | undefined,
): Settings => (stored ? mergeChanges(before, now, stored, { whole }) : now);
