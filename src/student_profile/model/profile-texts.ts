import { isRecord } from '#core/is-record.ts';
import { momentText } from '#core/time/moment-text.ts';
import { padTwoDigits } from '#core/time/school-dates.ts';
import { ENROLLMENT_TYPE_LABELS, normalizeEnrollmentType } from '#roster/contract/enrollment-type.ts';
import { residencyLabel } from '#roster/model/student-labels.ts';

/** How the student's page writes what it is given. */

export const studentStatusLabel = (status: string) => (status === 'ARCHIVED' ? '已归档' : '在读');

const ENROLLMENT_STATUS_LABELS = new Map([
  ['ATTENDING', '在校'],
  ['LONG_LEAVE', '长期请假'],
  ['SUSPENDED', '休学'],
]);
export const enrollmentStatusText = (status: string | null) => ENROLLMENT_STATUS_LABELS.get(status ?? '') ?? '—';
export const enrollmentTypeText = (type: unknown) => ENROLLMENT_TYPE_LABELS[normalizeEnrollmentType(type)];
export const residencyTypeText = residencyLabel;

export function genderText(gender: string | null): string {
  if (gender === 'MALE') return '男';
  return gender === 'FEMALE' ? '女' : gender || '—';
}

/** 07/25 16:30, by this device's clock. */
export function formatShortDateTime(time: string): string {
  const moment = new Date(time);
  if (Number.isNaN(moment.getTime())) return time;
  const [month, day, hour, minute] = [
    moment.getMonth() + 1,
    moment.getDate(),
    moment.getHours(),
    moment.getMinutes(),
  ].map(padTwoDigits);
  return `${month}/${day} ${hour}:${minute}`;
}

/** 2026/07/20 */
export function formatProfileDate(date: string): string {
  const day = new Date(`${date}T00:00:00`);
  if (Number.isNaN(day.getTime())) return date;
  return [day.getFullYear(), padTwoDigits(day.getMonth() + 1), padTwoDigits(day.getDate())].join('/');
}

export const formatProfileDateTime = (time: string | null | undefined) => (time ? momentText(time) : '尚未记录');

export function scalarDisplayText(value: unknown): string | null {
  if (typeof value === 'boolean') return value ? '是' : '否';
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : null;
  return (typeof value === 'string' && value) || null;
}

/** What was observed, in one line; null when there is nothing to say. */
export function observationValueText(value: unknown, unit?: string | null): string | null {
  const text = plainValueText(value);
  return text && unit ? `${text} ${unit}` : text;
}

function plainValueText(value: unknown): string | null {
  if (Array.isArray(value)) return value.flatMap((one) => scalarDisplayText(one) ?? []).join('、') || null;
  if (!isRecord(value)) return scalarDisplayText(value);
  const entries = Object.entries(value).flatMap(([key, one]) => {
    const text = scalarDisplayText(one);
    return text === null ? [] : `${key}：${text}`;
  });
  return entries.join('，') || null;
}
