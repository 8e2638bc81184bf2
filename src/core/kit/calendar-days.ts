/** M-D for a day of every year, YYYY-M-D for a day of one year, as those of the lunar calendar. */
export const holidayLabels: Record<string, string> = {
  '1-1': '元旦',
  '3-8': '妇女节',
  '3-12': '植树节',
  '5-1': '劳动节',
  '5-4': '青年节',
  '6-1': '儿童节',
  '8-1': '建军节',
  '9-10': '教师节',
  '10-1': '国庆节',
  '2026-2-17': '春节',
  '2026-3-3': '元宵',
  '2026-4-5': '清明',
  '2026-6-19': '端午',
  '2026-8-19': '七夕',
  '2026-8-27': '中元节',
  '2026-9-25': '中秋节',
};

export function holidayLabel(day: Date): string | undefined {
  const monthDay = `${day.getMonth() + 1}-${day.getDate()}`;
  return holidayLabels[`${day.getFullYear()}-${monthDay}`] ?? holidayLabels[monthDay];
}

/** The days of the whole weeks that hold the month; weeks begin on Sunday, or on Monday. */
export function monthGrid(month: Date, mondayFirst = false): Date[] {
  const year = month.getFullYear();
  const index = month.getMonth();
  const lead = (new Date(year, index, 1).getDay() + (mondayFirst ? 6 : 0)) % 7;
  const length = new Date(year, index + 1, 0).getDate();
  return Array.from(
    { length: Math.ceil((lead + length) / 7) * 7 },
    (_, cell) => new Date(year, index, 1 - lead + cell),
  );
}

export function isSameDay(a: Date | undefined, b: Date): boolean {
  return a?.toDateString() === b.toDateString();
}

export function isSameMonth(a: Date | undefined, b: Date): boolean {
  return a?.getFullYear() === b.getFullYear() && a.getMonth() === b.getMonth();
}

/** The calendar date on this device, as YYYY-MM-DD. */
export function localDateString(date = new Date()): string {
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 10);
}

/** 2026-11-10T08:30, as a date and time field wants it, by this device's clock. */
export function localDateTimeString(date = new Date()): string {
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
}
