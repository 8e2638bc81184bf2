const holidays: Record<string, string> = {
  '1-1': '元旦',
  '3-8': '妇女节',
  '3-12': '植树节',
  '5-1': '劳动节',
  '5-4': '青年节',
  '6-1': '儿童节',
  '8-1': '建军节',
  '9-10': '教师节',
  '10-1': '国庆节',
};

/** These fall on another day each year. Browsers know the lunar calendar, but put some of its months a day too late. */
const movingHolidays = ['春节', '元宵', '清明', '端午', '七夕', '中元节', '中秋节'];
const movingDays: Record<number, string[]> = {
  2026: ['2-17', '3-3', '4-5', '6-19', '8-19', '8-27', '9-25'],
  2027: ['2-6', '2-20', '4-5', '6-9', '8-8', '8-16', '9-15'],
  2028: ['1-26', '2-9', '4-4', '5-28', '8-26', '9-3', '10-3'],
  2029: ['2-13', '2-27', '4-4', '6-16', '8-16', '8-24', '9-22'],
  2030: ['2-3', '2-17', '4-5', '6-5', '8-5', '8-13', '9-12'],
};

export function holidayLabel(day: Date): string | undefined {
  const monthDay = `${day.getMonth() + 1}-${day.getDate()}`;
  return movingHolidays[movingDays[day.getFullYear()]?.indexOf(monthDay) ?? -1] ?? holidays[monthDay];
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
