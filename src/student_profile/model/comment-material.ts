/*
 * Collects sentences about a student that a term comment may quote, and joins them to the text of
 * the comment. Each area is read through readyData, so one that isn't READY adds no line and
 * doesn't hold up the others. The order is fixed: attendance, latest score, growth, observations.
 * The lines have the form that withMaterial takes, which keeps to the limit on length.
 */
import { attendanceStatusLabels } from '#attendance/model/attendance-status.ts';
import { LONGEST_TERM_COMMENT } from '../contract/term-comments.ts';
import type { SourceSection, StudentProfile360 } from '../contract.ts';

/** What an area answered, once it has something to say. */
export const readyData = <Data>({ state, data }: SourceSection<Data>): Data | null => (state === 'READY' ? data : null);

/** Sentences that a comment may quote. Nothing private is among them. */
export function buildCommentMaterialLines(profile: StudentProfile360): string[] {
  const lines: string[] = [];
  const attendance = readyData(profile.attendance);
  if (attendance) {
    // Going through the labels fixes the order and leaves out codes that have none. A count of 0
    // is still quoted.
    const text = Object.entries(attendanceStatusLabels)
      .filter(([status]) => typeof attendance.counts[status] === 'number')
      .map(([status, label]) => `${label} ${attendance.counts[status]}`);
    lines.push(`考勤（近 ${attendance.windowDays} 天）：${text.join('，') || '暂无统计'}。`);
  }
  // The first item is quoted as the latest, so recent has to come newest first.
  const latest = readyData(profile.grades)?.recent[0];
  if (latest) {
    // undefined is tested too, though the type doesn't name it; otherwise the text would end in
    // /undefined.
    const full = latest.fullScore === null || latest.fullScore === undefined ? '' : `/${latest.fullScore}`;
    lines.push(`最近成绩：${latest.examTitle}（${latest.occurredOn}）${latest.rawScore ?? '—'}${full}。`);
  }
  const growth = readyData(profile.growth);
  if (growth) lines.push(`成长记录：成长值 ${growth.growthValueBalance}，星粒 ${growth.beanBalance}。`);

  // Filtered before any text is made, so not even the label of a private observation gets into the
  // line.
  const observations = readyData(profile.observations)?.items.filter(({ sensitivity }) => sensitivity !== 'PRIVATE');
  const observed = observations?.map(({ label, value }) => {
    const text = materialValueText(value);
    return text === null ? label : `${label}：${text}`;
  });
  if (observed?.length) lines.push(`档案观察：${observed.join('；')}。`);
  return lines;
}

/**
 * Gives null where there is nothing to say: blank text, NaN, infinity, objects, and lists with
 * nothing left in them.
 */
export function materialValueText(value: unknown): string | null {
  if (typeof value === 'string') return value.trim() || null;
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : null;
  if (typeof value === 'boolean') return value ? '是' : '否';
  if (!Array.isArray(value)) return null;
  // The empty list makes flatMap drop an item without words, so no stray 、 appears.
  return value.flatMap((one) => materialValueText(one) ?? []).join('、') || null;
}

/** The material below what is written. What does not fit is cut off it, never off what the teacher typed. */
export function withMaterial(body: string, lines: readonly string[]): string {
  const whole = (body.trim() ? `${body}\n\n` : body) + lines.join('\n');
  // Cuts at the limit or at the length of body, whichever is greater: a body of 1995 leaves 3
  // characters for material.
  return whole.slice(0, Math.max(LONGEST_TERM_COMMENT, body.length));
}
