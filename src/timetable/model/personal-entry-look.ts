/** What a lesson of the personal timetable says about its class, colour and time; the times may carry seconds. */
interface EntryPlace {
  classGroupId?: string | null;
  timetableClassId?: string | null;
  classNameSnapshot?: string | null;
  /** The text colour of a palette set. Without one the class decides. */
  color?: string | null;
  periodNo?: number | null;
  startTime?: string | null;
  endTime?: string | null;
}

interface PeriodTimes {
  periodNo: number;
  startTime: string;
  endTime: string;
}

// biome-ignore format: a table, one row a line
export const personalTimetablePalette = [
  { background: 'rgba(236, 253, 245, 0.9)', border: 'rgba(52, 211, 153, 0.45)', color: '#047857' },
  { background: 'rgba(239, 246, 255, 0.9)', border: 'rgba(96, 165, 250, 0.45)', color: '#1D4ED8' },
  { background: 'rgba(245, 243, 255, 0.9)', border: 'rgba(167, 139, 250, 0.45)', color: '#6D28D9' },
  { background: 'rgba(255, 251, 235, 0.9)', border: 'rgba(251, 191, 36, 0.45)', color: '#B45309' },
  { background: 'rgba(253, 242, 248, 0.9)', border: 'rgba(244, 114, 182, 0.45)', color: '#BE185D' },
  { background: 'rgba(240, 253, 250, 0.9)', border: 'rgba(45, 212, 191, 0.45)', color: '#0F766E' },
  { background: 'rgba(255, 247, 237, 0.9)', border: 'rgba(251, 146, 60, 0.45)', color: '#C2410C' },
  { background: 'rgba(254, 242, 242, 0.9)', border: 'rgba(248, 113, 113, 0.45)', color: '#B91C1C' },
] as const;
type EntryColors = (typeof personalTimetablePalette)[number];

type EntryClass = Pick<EntryPlace, 'classGroupId' | 'timetableClassId' | 'classNameSnapshot'>;

export function entryClassKey({ classGroupId, timetableClassId, classNameSnapshot }: EntryClass): string {
  // Trimming before || lets a blank id fall through to the next one: ' ' beside 'c1' gives 'c1'.
  // Entries with none of the three share the key 'unbound', and with it one slot.
  return classGroupId?.trim() || timetableClassId?.trim() || classNameSnapshot?.trim() || 'unbound';
}

/** A class keeps its slot on every device. */
export function timetableEntryColorIndex(entry: EntryClass, slots: number): number {
  const key = entryClassKey(entry);
  let hash = 0;
  // >>> 0 brings each step back to an unsigned 32-bit number, so the remainder below is never
  // negative. 'c1' gives 99, then 99 * 31 + 49 = 3118, and 3118 % 8 is slot 6.
  for (const character of key) hash = (hash * 31 + character.charCodeAt(0)) >>> 0;
  return slots > 0 ? hash % slots : 0;
}

/** Gives the classes of a timetable different colours for as long as there are some. */
export function personalClassColors(entries: readonly EntryClass[]): Map<string, number> {
  const slots = personalTimetablePalette.length;
  const colors = new Map<string, number>();
  for (const entry of entries) {
    const key = entryClassKey(entry);
    if (colors.has(key)) continue;
    const wanted = timetableEntryColorIndex(entry, slots);
    const taken = new Set(colors.values());
    // Tries the wanted slot first, then walks on and wraps: with 6 wanted and 6 and 7 taken, the
    // class gets 0. Classes met earlier keep their slots, so the order of the entries matters.
    // Once all slots are taken, a class shares the one it wanted.
    const free = Array.from({ length: slots }, (_, step) => (wanted + step) % slots).find((slot) => !taken.has(slot));
    colors.set(key, free ?? wanted);
  }
  return colors;
}

export function entryColorStyle(entry: EntryPlace, indexByClass?: ReadonlyMap<string, number>): EntryColors {
  // The match is exact, so a colour in small letters or from outside the palette is not found and
  // the class decides.
  const chosen = personalTimetablePalette.find(({ color }) => color === entry.color);
  const index =
    indexByClass?.get(entryClassKey(entry)) ?? timetableEntryColorIndex(entry, personalTimetablePalette.length);
  return chosen ?? personalTimetablePalette[index] ?? personalTimetablePalette[0];
}

/**
 * || and not ??, so that an empty time becomes null too and resolveEntryTimeRange can move on to
 * the period's.
 */
const hourAndMinute = (time: string | null | undefined) => time?.slice(0, 5) || null;

function minutesOf(time: string | null): number | null {
  // An empty text splits into one part, which leaves minutes undefined and gives null; '08:05'
  // gives 8 * 60 + 5 = 485.
  const [hours, minutes] = (time ?? '').split(':').map(Number);
  return hours === undefined || minutes === undefined ? null : hours * 60 + minutes;
}

export function formatEntryTimeLabel({ periodNo, startTime, endTime }: EntryPlace): string {
  if (periodNo) return `第${periodNo}节`;
  return startTime && endTime ? `${hourAndMinute(startTime)}–${hourAndMinute(endTime)}` : '未设置时间';
}

/** The row of the timetable in which a lesson stands; -1 when it has none. */
export function periodIndexForEntry({ periodNo, startTime }: EntryPlace, periods: readonly PeriodTimes[]): number {
  // A period number decides alone: if it is not in the list the answer is -1, and the start time
  // is not tried.
  if (periodNo) return periods.findIndex((period) => period.periodNo === periodNo);
  const start = hourAndMinute(startTime);
  if (!start || periods.length === 0) return -1;
  // HH:MM with leading zeros sorts as text in the order of the clock. An empty start would sort
  // before every time, hence the check.
  const begun = periods.map(({ startTime: begin }) => begin !== '' && begin.slice(0, 5) <= start);
  // With the periods in order of time, the last one begun wins: 09:00 goes to the row of 08:55. A
  // start before them all gives -1, which is raised to the first row.
  return Math.max(0, begun.lastIndexOf(true));
}

export function resolveEntryTimeRange(entry: EntryPlace, periods: readonly PeriodTimes[]) {
  const period = periods.find(({ periodNo }) => periodNo === entry.periodNo);
  // Start and end fall back separately, so a lesson of period 1 that starts at 08:05 still ends at
  // 08:45. With an empty list of periods only the entry's own times count, which sharedMinutes
  // relies on.
  const start = hourAndMinute(entry.startTime) ?? hourAndMinute(period?.startTime);
  const end = hourAndMinute(entry.endTime) ?? hourAndMinute(period?.endTime);
  return { start, end, startMinutes: minutesOf(start), endMinutes: minutesOf(end) };
}

function sharedMinutes(one: EntryPlace, other: EntryPlace): number {
  const [a, b] = [resolveEntryTimeRange(one, []), resolveEntryTimeRange(other, [])];
  // The earlier end less the later start: 08:30–09:10 against 08:55–09:40 gives 550 - 535 = 15. A
  // gap comes out negative.
  return Math.min(a.endMinutes ?? 0, b.endMinutes ?? 0) - Math.max(a.startMinutes ?? 0, b.startMinutes ?? 0);
}

/** The period during which most of a lesson is held; none when it lies between them. */
export function periodDuring<Period extends PeriodTimes>(lesson: EntryPlace, periods: readonly Period[]) {
  const shared = periods.map((period) => sharedMinutes(lesson, period));
  // The 0 keeps an empty list from giving -Infinity and makes times that only touch count as not
  // shared. On a tie indexOf takes the period listed first.
  const most = Math.max(0, ...shared);
  return most > 0 ? periods[shared.indexOf(most)] : undefined;
}

/** startTime gives personal-timetable-start-time. */
export function personalTimetableFieldId(field: string): string {
  return `personal-timetable-${field.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;
}
