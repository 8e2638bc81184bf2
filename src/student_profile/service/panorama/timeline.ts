/*
 * Gives exams, growth entries, follow-ups and term comments one common form and merges them into a
 * single timeline. Each toldBy function turns what its source has read into items plus a total,
 * and newestFirst sorts and cuts them together. Ids carry a prefix for their kind, so that equal
 * ids from different tables don't clash in the merged list.
 */
import type { readStudentFollowups } from '#attendance/service/followups/student-followups.ts';
import { formatSignedDelta } from '#core/signed-delta.ts';
import type { GrowthAccount } from '#growth/service/ledger/balances.ts';
import type { TimelineItem } from '../../contract.ts';
import { scoreText } from '../../model/score-text.ts';
import type { readStudentComments } from '../term-comments/term-comments.ts';
import type { SatExam } from './grades.ts';
import type { readGrowth } from './growth.ts';

/** What one source has to tell: the newest of it, and how much there is. */
export interface Told {
  /**
   * May exceed the number of items, as some sources list only their newest.
   */
  total: number;
  items: TimelineItem[];
}

const timeOf = (moment: Date | null) => moment?.toISOString() ?? null;

/**
 * One item for each exam, with its subjects joined in the summary. The id and the link come from
 * the first score after sorting; readExams puts at least one score into each exam.
 */
export const toldByExams = (exams: SatExam[]): Told => ({
  total: exams.length,
  items: exams.map(({ title, publishedAt, scores }) => ({
    id: `grades-${scores[0]?.examId}`,
    source: 'grades',
    sourceId: scores[0]?.examId ?? '',
    title,
    summary: scores.map((score) => `${score.subjectName ?? ''} ${scoreText(score)}`.trim()).join('，'),
    occurredAt: timeOf(publishedAt),
    deepLink: `/data/grades?examId=${scores[0]?.examId}`,
  })),
});

/**
 * The title falls back from the rule to the reason and then to a fixed word.
 */
export const toldByGrowth = (
  { classId, studentId }: GrowthAccount,
  { summary, entryCount }: Awaited<ReturnType<typeof readGrowth>>,
): Told => ({
  total: entryCount,
  items: summary.recentTransactions.map((entry) => ({
    id: `growth-${entry.evaluationId}`,
    source: 'growth',
    sourceId: entry.evaluationId ?? '',
    title: entry.ruleName ?? entry.reason ?? '成长评价',
    summary: `成长值 ${formatSignedDelta(entry.growthValueDelta)}，星粒 ${formatSignedDelta(entry.beanDelta)}`,
    occurredAt: entry.occurredAt,
    deepLink: `/growth/behavior?classId=${classId}&studentId=${studentId}`,
  })),
});

/**
 * Beginnings and notes are separate items and both count towards the total. A note links to the
 * follow-up it belongs to, not to itself.
 */
export function toldByFollowups(
  classId: string,
  { begun, noted }: Awaited<ReturnType<typeof readStudentFollowups>>,
): Told {
  const linkTo = (followupId: string) => `/class/followups?classId=${classId}&focusId=${followupId}`;
  return {
    total: begun.total + noted.total,
    items: [
      ...begun.items.map(({ id, tag, description, createdAt }) => ({
        id: `followup-${id}`,
        source: 'followup',
        sourceId: id,
        title: tag ?? '开始跟进',
        summary: description,
        occurredAt: timeOf(createdAt),
        deepLink: linkTo(id),
      })),
      ...noted.items.map(({ id, followupId, tag, text, createdAt }) => ({
        id: `observation-${id}`,
        source: 'observations',
        sourceId: String(id),
        title: tag ?? '跟进记录',
        summary: text,
        occurredAt: timeOf(createdAt),
        deepLink: linkTo(followupId),
      })),
    ],
  };
}

export const toldByComments = (comments: Awaited<ReturnType<typeof readStudentComments>>): Told => ({
  total: comments.length,
  items: comments.map(({ id, classId, academicYear, termName, status, updatedAt }) => ({
    id: `comment-${id}`,
    source: 'termComment',
    sourceId: id,
    title: `${academicYear} ${termName}评语`,
    summary: status === 'PUBLISHED' ? '已定稿' : '草稿中',
    occurredAt: updatedAt,
    deepLink: `/growth/term-comments?${new URLSearchParams({ classId, academicYear, termName })}`,
  })),
});

export function newestFirst(told: Told[], most: number): Told {
  // A missing or unreadable time parses to NaN and becomes 0, which puts the item at the end; a
  // NaN in the comparison would upset the sorting.
  const momentOf = ({ occurredAt }: TimelineItem) => Date.parse(occurredAt ?? '') || 0;
  // The sort is stable, so items of the same moment keep the order in which the sources were
  // passed in.
  const items = told.flatMap((source) => source.items).sort((a, b) => momentOf(b) - momentOf(a));
  // Totals are added up before the cut: 35 growth entries and 4 comments give a total of 39,
  // though at most 20 items are listed when most is 20.
  return { total: told.reduce((sum, source) => sum + source.total, 0), items: items.slice(0, most) };
}
