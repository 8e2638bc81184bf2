import { addCalendarDays, mondayFirstWeekdayNames, mondayOf } from '#core/time/school-dates.ts';

export interface DuePhrase {
  title: string;
  dueOn: string | null;
  matchedText: string | null;
}

const relativeDays = ['今天', '明天', '后天'];

const weekdayPhrases = [
  /^(?:(?<week>本周|下周)\s*)?周(?<weekday>[一二三四五六日天])\s*/,
  /^(?<week>本周|下周)(?<weekday>[一二三四五六日天])\s*/,
];

/** Reads the day at the beginning of a title, as 明天 or 下周三. Without a task behind it the words stay the title. */
export function parseDuePhrase(text: string, today: string): DuePhrase {
  const whole = text.trim();
  const found = phraseIn(whole, today);
  const title = found ? whole.slice(found.phrase.length).trim() : '';
  if (!found || !title) return { title: whole, dueOn: null, matchedText: null };
  return { title, dueOn: found.dueOn, matchedText: found.phrase.trim() };
}

function phraseIn(text: string, today: string): { phrase: string; dueOn: string } | null {
  const daysAhead = relativeDays.findIndex((word) => text.startsWith(word));
  if (daysAhead >= 0) return { phrase: relativeDays[daysAhead] ?? '', dueOn: addCalendarDays(today, daysAhead) };

  const match = weekdayPhrases.map((phrase) => phrase.exec(text)).find(Boolean);
  const { week, weekday = '' } = match?.groups ?? {};
  if (!match) return null;
  const inThisWeek = addCalendarDays(mondayOf(today), mondayFirstWeekdayNames.indexOf(weekday.replace('天', '日')));
  if (week === '下周') return { phrase: match[0], dueOn: addCalendarDays(inThisWeek, 7) };
  if (inThisWeek >= today) return { phrase: match[0], dueOn: inThisWeek };
  // 本周 and a day that has passed is no due day; without it the next such day is meant.
  return week ? null : { phrase: match[0], dueOn: addCalendarDays(inThisWeek, 7) };
}
