import type { CustomSeatRule } from '#shell/preferences/model/seating-rules.ts';
import { describeFunctionalRoomSeat } from './functional-room.ts';
import { formatSeatPosition, isFunctionalRoomLayout, PODIUM_SEAT_IDS } from './seat-grid.ts';
import type { SeatingStudent, SeatLayout } from './solver-records.ts';
import { presetRuleLabel } from './strategy-presets.ts';

interface WhatTextsName {
  students: readonly Pick<SeatingStudent, 'id' | 'displayName'>[];
  layout: SeatLayout;
  customRules?: readonly CustomSeatRule[];
  ruleLabel?: (rule: CustomSeatRule) => string;
}

/**
 * The solver names students, seats and rules by their ids. This makes a function that puts in its place what the teacher
 * calls them, for every reason, suggestion and line of the score that is shown.
 */
export function readableTexts({
  students,
  layout,
  customRules = [],
  ruleLabel = presetRuleLabel,
}: WhatTextsName): (text: string) => string {
  const names = new Map([
    [`布局 ${layout.layoutVersionId}`, '当前布局'],
    ...layout.seats.map(({ seatId }): [string, string] => [seatId, seatName(seatId, layout)]),
    ...students.map(({ id, displayName }): [string, string] => [id, displayName]),
  ]);
  const rules = new Map(customRules.map((rule) => [rule.id, ruleLabel(rule)]));
  const anyName = anyOf(names.keys());
  const anyRule = anyOf(rules.keys());
  // What a rule made for two students bears their ids behind its own.
  const ofRule = new RegExp(`${anyRule}((?::[^\\s:，。]+)*)`, 'g');
  const ofAnything = new RegExp(` ?(?<![\\w-])${anyName}(?![\\w-]) ?`, 'g');
  return (text) =>
    text
      .replace(ofRule, (_, id: string, about: string) => {
        const named = about.split(':').flatMap((part) => names.get(part) ?? []);
        return [rules.get(id), named.join('、')].filter(Boolean).join('：');
      })
      .replace(ofAnything, (_, id: string) => names.get(id) ?? id);
}

/** The longest first: one id may begin with another. */
function anyOf(ids: Iterable<string>): string {
  const escaped = [...ids].sort((a, b) => b.length - a.length).map((id) => id.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'));
  return `(${escaped.join('|') || '(?!)'})`;
}

export function seatName(seatId: string, layout: SeatLayout): string {
  if (seatId === PODIUM_SEAT_IDS.left) return '讲台左侧';
  if (seatId === PODIUM_SEAT_IDS.right) return '讲台右侧';
  if (isFunctionalRoomLayout(layout)) return describeFunctionalRoomSeat(layout, seatId);
  const seat = layout.seats.find((one) => one.seatId === seatId);
  return seat ? formatSeatPosition(seat.row, seat.column) : seatId;
}
