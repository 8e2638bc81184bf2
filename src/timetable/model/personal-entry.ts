/*
 * Defines an entry of a teacher's own timetable and turns unknown input into one, or into null.
 * The normaliser reads id and kind first, lets the kind choose how day and time are read, and
 * checks the fields against each other before it builds the result. The read functions at the end
 * each return a group of fields to spread into the entry, or null, which rejects it whole. No
 * state is kept between calls.
 */
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { type WeekParity, weekParities } from '../contract.ts';
import { isValidDateString } from './weeks.ts';

const KINDS = ['WEEKLY', 'DATE_ADD', 'DATE_REPLACE', 'DATE_CANCEL'] as const;
export type PersonalEntryKind = (typeof KINDS)[number];

const TARGETS = ['KELVO_CLASS', 'TIMETABLE_CLASS'] as const;
type TargetType = (typeof TARGETS)[number];

/**
 * Counted after trimming. A title that is too long rejects a course, while the other three texts
 * just become null.
 */
export const personalEntryLimits = { title: 120, subject: 100, location: 100, remark: 500 };

/**
 * What a teacher's own timetable consists of: a course of every week, or what one day has in place of it. A course has
 * a period or times of its own, a cancelled one neither.
 */
export interface PersonalTimetableEntry {
  id: string;
  kind: PersonalEntryKind;
  scopeKind: 'UNBOUND' | 'ORGANIZATION_TERM';
  organizationId: string | null;
  academicTermId: string | null;
  title?: string;
  /** Of a weekly course, 1 for Monday; all others have a date. */
  dayOfWeek?: number;
  date?: string;
  /**
   * In normal form 1 to 30, or null when the course has times of its own; a cancelled one lacks
   * the field.
   */
  periodNo?: number | null;
  /** HH:MM:SS, as the end. */
  startTime?: string | null;
  endTime?: string | null;
  weekParity: WeekParity;
  /** The weekly course that is replaced or cancelled on the date. */
  baseEntryId?: string;
  /** A class of the workbench, or one that only this timetable knows. */
  targetType: TargetType | null;
  classGroupId: string | null;
  timetableClassId: string | null;
  classNameSnapshot: string | null;
  subject: string | null;
  location: string | null;
  remark: string | null;
  /** As #047857. */
  color: string | null;
  linkId: string | null;
  /**
   * Both days are included, as weeklyEntryOccursOn counts them, and a missing one leaves its side
   * open. Only a weekly course may have them.
   */
  effectiveFrom?: string;
  effectiveTo?: string;
}

export const newPersonalTimetableId = () => `personal-timetable-${randomUuidV4()}`;

/**
 * Not yet in normal form: the normaliser returns null until a course has a title and a replacement
 * or cancellation has its baseEntryId.
 */
export function blankPersonalTimetableEntry(kind: PersonalEntryKind, date: string): PersonalTimetableEntry {
  return {
    id: newPersonalTimetableId(),
    kind,
    scopeKind: 'UNBOUND',
    organizationId: null,
    academicTermId: null,
    ...(kind === 'WEEKLY' ? { dayOfWeek: 1 } : { date }),
    ...(kind !== 'DATE_CANCEL' && { title: '', periodNo: 1 }),
    weekParity: 'ALL',
    targetType: null,
    classGroupId: null,
    timetableClassId: null,
    classNameSnapshot: null,
    subject: null,
    location: null,
    remark: null,
    color: null,
    linkId: null,
  };
}

type Fields = Record<string, unknown>;

/**
 * Two grades of emptiness. A field tested with isMissing is broken by an empty string, one tested
 * with isBlank reads it as none.
 */
const isMissing = (value: unknown) => value === undefined || value === null;
const isBlank = (value: unknown) => isMissing(value) || value === '';

/** The trimmed text, or null when there is none or it is too long. */
function textWithin(value: unknown, most: number): string | null {
  const text = typeof value === 'string' ? value.trim() : '';
  return text.length > 0 && text.length <= most ? text : null;
}

function oneOf<Choice extends string>(choices: readonly Choice[], value: unknown): Choice | undefined {
  // Small letters are accepted, blanks around the word are not. Whatever is not text becomes '',
  // which is none of the choices used here.
  const wanted = typeof value === 'string' ? value.toUpperCase() : '';
  return choices.find((choice) => choice === wanted);
}

function wholeNumber(value: unknown, most: number): number | null {
  // Text such as '7' is accepted. Other types become 0, as does Number(''), and fail the lower
  // bound.
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0;
  return Number.isInteger(number) && number >= 1 && number <= most ? number : null;
}

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}$/i.test(value);

const dateOrNull = (value: unknown) => (typeof value === 'string' && isValidDateString(value) ? value : null);

/** HH:MM or HH:MM:SS, as HH:MM:SS. */
export function timeOfDay(value: unknown): string | null {
  // A failed match falls back to [], which leaves hourAndMinute undefined. Without seconds the
  // second group is undefined, so the default applies: '08:00' becomes '08:00:00'.
  const [, hourAndMinute, seconds = ':00'] =
    (typeof value === 'string' && /^((?:[01]\d|2[0-3]):[0-5]\d)(:[0-5]\d)?$/.exec(value)) || [];
  return hourAndMinute ? hourAndMinute + seconds : null;
}

/**
 * The one reading of an entry, for all that comes in: the service's answers, what a teacher enters or pastes, and what
 * the service is asked to store. Null when it breaks a rule. What is dropped here is lost with the next save.
 */
export function normalizePersonalTimetableEntry(value: unknown): PersonalTimetableEntry | null {
  if (!isRecord(value)) return null;
  const id = textWithin(value.id, 100);
  const kind = oneOf(KINDS, value.kind);
  if (!id || !kind) return null;

  const scope = readScope(value);
  const title = textWithin(value.title, personalEntryLimits.title);
  const day = kind === 'WEEKLY' ? readWeekday(value) : readDate(value);
  const baseEntryId = textWithin(value.baseEntryId, 100);
  const time = kind === 'DATE_CANCEL' ? readNoTime(value) : readTime(value);
  // Unlike kind, the parity must match exactly: 'odd' finds nothing, stays undefined and is
  // refused below.
  const weekParity = isBlank(value.weekParity) ? 'ALL' : weekParities.find((parity) => parity === value.weekParity);
  const color = isBlank(value.color) ? null : String(value.color).toUpperCase();
  const target = readTarget(value);

  const adjustsAnother = kind === 'DATE_REPLACE' || kind === 'DATE_CANCEL';
  // The {} of readNoTime is truthy and passes, so a read function has to report failure with null.
  if (!scope || !day || !time || !target || !weekParity) return null;
  // Each comparison ties a field to the kind in both directions: a title is needed except in a
  // cancellation, where it is refused, and a baseEntryId goes with the two adjusting kinds alone.
  // A weekly course with baseEntryId 'b' gives true !== false and is refused.
  if ((title === null) !== (kind === 'DATE_CANCEL') || (baseEntryId !== null) !== adjustsAnother) return null;
  // Parity has no bearing on a dated entry: personalOccurrencesOn picks it by its date alone.
  if (kind !== 'WEEKLY' && weekParity !== 'ALL') return null;
  if (color !== null && !/^#[\dA-F]{6}$/.test(color)) return null;

  // Built from named fields, so unknown keys cannot get through. title and baseEntryId are left
  // out when there is none, not set to null.
  return {
    id,
    kind,
    ...scope,
    ...(title && { title }),
    ...day,
    ...time,
    weekParity,
    ...(baseEntryId && { baseEntryId }),
    ...target,
    classNameSnapshot: textWithin(value.classNameSnapshot, 100),
    subject: textWithin(value.subject, personalEntryLimits.subject),
    location: textWithin(value.location, personalEntryLimits.location),
    remark: textWithin(value.remark, personalEntryLimits.remark),
    color,
    linkId: textWithin(value.linkId, 100),
  };
}

/** Those of a list that are in order. */
export function normalizePersonalTimetableEntries(values: readonly unknown[]): PersonalTimetableEntry[] {
  // flatMap removes the [] that stands in for a null. The rest keep their order, and a shorter
  // result is the only sign that some were dropped.
  return values.flatMap((value) => normalizePersonalTimetableEntry(value) ?? []);
}

function readScope({ scopeKind, organizationId, academicTermId }: Fields) {
  const kind = oneOf(['UNBOUND', 'ORGANIZATION_TERM'] as const, scopeKind);
  // A leftover id is refused, not stripped, and an empty string counts as a leftover.
  if (kind === 'UNBOUND' && isMissing(organizationId) && isMissing(academicTermId)) {
    return { scopeKind: kind, organizationId: null, academicTermId: null };
  }
  if (kind === 'ORGANIZATION_TERM' && isUuid(organizationId) && isUuid(academicTermId)) {
    return { scopeKind: kind, organizationId, academicTermId };
  }
  return null;
}

function readWeekday({ dayOfWeek, date, effectiveFrom, effectiveTo }: Fields) {
  const weekday = wholeNumber(dayOfWeek, 7);
  // An unreadable date is dropped here and leaves that side open, where readDate would reject the
  // entry. Equal dates pass and leave a validity of one day.
  const [from, to] = [dateOrNull(effectiveFrom), dateOrNull(effectiveTo)];
  if (!weekday || !isMissing(date) || (from && to && to < from)) return null;
  return { dayOfWeek: weekday, ...(from && { effectiveFrom: from }), ...(to && { effectiveTo: to }) };
}

function readDate({ dayOfWeek, date, effectiveFrom, effectiveTo }: Fields) {
  const day = dateOrNull(date);
  return day && [dayOfWeek, effectiveFrom, effectiveTo].every(isMissing) ? { date: day } : null;
}

function readNoTime({ periodNo, startTime, endTime }: Fields) {
  return [periodNo, startTime, endTime].every(isMissing) ? {} : null;
}

function readTime({ periodNo, startTime, endTime }: Fields) {
  const [start, end] = [timeOfDay(startTime), timeOfDay(endTime)];
  // An unreadable time counts as none: beside a period it is dropped, without a period it rejects
  // the entry. HH:MM:SS sorts as text, so equal times fail, and so does a lesson that runs past
  // midnight.
  if (isBlank(periodNo)) return start && end && start < end ? { periodNo: null, startTime: start, endTime: end } : null;
  const period = wholeNumber(periodNo, 30);
  return period && !start && !end ? { periodNo: period, startTime: null, endTime: null } : null;
}

function readTarget({ targetType, classGroupId, timetableClassId }: Fields) {
  const classId = isUuid(classGroupId) ? classGroupId : null;
  const ownClassId = isUuid(timetableClassId) ? timetableClassId : null;
  // An id that is there but is no UUID must not pass for 'no class', so it rejects the entry
  // before the two are weighed up.
  if (!(classId || isMissing(classGroupId)) || !(ownClassId || isMissing(timetableClassId))) return null;
  const ids = { classGroupId: classId, timetableClassId: ownClassId };
  if (isBlank(targetType) && !classId && !ownClassId) return { targetType: null, ...ids };

  // Without a targetType the id that is set decides. If both are set this gives TIMETABLE_CLASS,
  // classGroupId is then the other one, and the last line refuses the entry.
  const worked = ownClassId ? 'TIMETABLE_CLASS' : 'KELVO_CLASS';
  const type = isBlank(targetType) ? worked : oneOf(TARGETS, targetType);
  const [wanted, other] = type === 'KELVO_CLASS' ? [classId, ownClassId] : [ownClassId, classId];
  // type is undefined for an unknown targetType. KELVO_CLASS with only a timetableClassId leaves
  // wanted null and fails too.
  return type && wanted && !other ? { targetType: type, ...ids } : null;
}
