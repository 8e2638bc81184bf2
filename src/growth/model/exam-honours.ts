/*
 * Decides what a class and its students are honoured for in a set of exams, and turns settled
 * honours into badges. decideHonours splits the exams into papers, measures each student and then
 * the class on each paper, and hands the result to addHonours, which files the subject names under
 * badge ids. examBadges reads such records back by the same ids. The order of examHonourRules
 * matters to both: it decides which honour of a family wins and how the badges are lined up.
 */
import { type BadgeRecord, type BadgeScope, type BadgeTier, badgeTiers } from '../contract/achievements.ts';
import { badgeId } from './badge-book.ts';
import { type ExamResult, examHonourFamilies, examHonourRules, type HonourRule } from './exam-honour-rules.ts';
import { averageOf, type FrozenExams, type Paper, papersOf, placesOf, riseOf, shareOf } from './exam-results.ts';

/** What somebody is honoured for, by badge: the names of the subjects. */
export type Honours = Record<string, string[]>;

/**
 * Shares of the full score, such as 0.6 and 0.85; reaching a line exactly is enough.
 */
export interface HonourLines {
  passing: number;
  excellent: number;
}

/**
 * Writing and reading have to share this id, or examBadge would not find what addHonours stored.
 */
const idOf = ({ family, tier }: { family: string; tier: BadgeTier }) => badgeId(family, tier);

function addHonours(honours: Honours, scope: BadgeScope, { subjectId, subjectName }: Paper, result: ExamResult) {
  const of = subjectId === null ? 'TOTAL' : 'SUBJECT';
  // Made anew for each paper: the first place in 数学 gives GOLD without SILVER and BRONZE on top,
  // but leaves the same family open in 语文.
  const honoured = new Set<string>();
  for (const rule of examHonourRules) {
    if (rule.scope !== scope || rule.of !== of || honoured.has(rule.family) || !rule.holds(result)) continue;
    honoured.add(rule.family);
    honours[idOf(rule)] = [...(honours[idOf(rule)] ?? []), subjectName];
  }
}

/** The honours of one class and its students among their grade; `before`: the exams with which they are compared. */
export function decideHonours(
  classId: string,
  exams: FrozenExams,
  lines: HonourLines,
  before: FrozenExams | null,
): Record<string, Honours> {
  const { cohort } = exams;
  const papers = papersOf(exams);
  const earlier = before ? papersOf(before) : [];
  const ofClass = Object.keys(cohort).filter((id) => cohort[id]?.classId === classId);
  // Each of them gets a record, even if no honour follows; the casts below count on it. Class and
  // student ids share these keys, so they must not coincide.
  const decided: Record<string, Honours> = Object.fromEntries([classId, ...ofClass].map((id) => [id, {}]));

  for (const paper of papers) {
    const { fullScore, scores, places } = paper;
    // The sum has null as its subjectId and so meets the earlier sum; without a counterpart rise
    // is null and no progress rule holds.
    const baseline = earlier.find(({ subjectId }) => subjectId === paper.subjectId);
    const rises: number[] = [];
    for (const id of ofClass) {
      const points = scores.get(id);
      // Passes over who was absent or exempt, and for the sum whoever did not sit every exam. That
      // is why lowestShare may take each score for a number.
      if (typeof points !== 'number') continue;
      const rise = riseOf(id, paper, baseline);
      if (rise !== null) rises.push(rise);
      const share = shareOf(points, fullScore);
      const lowest = paper.subjectId === null ? lowestShare(exams, id) : share;
      const result = { place: places.get(id) ?? null, share, lowest, rise, ...lines };
      addHonours(decided[id] as Honours, 'PERSONAL', paper, result);
    }

    const averages = averagesOf(cohort, paper);
    const average = averages.get(classId);
    if (average === undefined) continue;
    // Who is exempt leaves the reckoning, but an absent student stays in and pulls the lowest
    // share down to 0.
    const expected = ofClass.map((id) => scores.get(id)).filter((score) => score !== 'EXEMPT');
    addHonours(decided[classId] as Honours, 'CLASS', paper, {
      place: averages.size > 1 ? (placesOf(averages).get(classId) ?? null) : null,
      share: shareOf(average, fullScore),
      lowest: Math.min(...expected.map((score) => (typeof score === 'number' ? shareOf(score, fullScore) : 0))),
      rise: rises.length > 0 ? averageOf(rises) : null,
      ...lines,
    });
  }
  return decided;
}

/** In the weakest subject of a student who sat them all. */
const lowestShare = ({ exams, cohort }: FrozenExams, studentId: string) =>
  Math.min(...exams.map(({ fullScore }, index) => shareOf(cohort[studentId]?.scores[index] as number, fullScore)));

/** The average of each class, over those who were there. */
function averagesOf(cohort: FrozenExams['cohort'], { scores }: Paper): Map<string, number> {
  const points = new Map<string, number[]>();
  for (const [id, score] of scores) {
    const { classId } = cohort[id] as FrozenExams['cohort'][string];
    // Absent and exempt students are left out of the divisor too: 102 and an absence average 102,
    // not 51.
    if (typeof score === 'number') points.set(classId, [...(points.get(classId) ?? []), score]);
  }
  return new Map([...points].map(([id, values]) => [id, averageOf(values)]));
}

/** What a settlement says of the class or of one of its students. */
export interface SettledHonours {
  title: string;
  /** Whether its scores are still those by which it was decided. */
  isValid: boolean;
  finalizedAt: string;
  honours: Honours;
}

/** One badge for each honour that was won, however often, from settlements with the newest first. */
export function examBadges(scope: BadgeScope, settled: readonly SettledHonours[]): BadgeRecord[] {
  return examHonourRules.filter((rule) => rule.scope === scope).flatMap((rule) => examBadge(rule, settled) ?? []);
}

function examBadge(rule: HonourRule, settled: readonly SettledHonours[]): BadgeRecord | null {
  const id = idOf(rule);
  const won = settled.filter(({ honours }) => honours[id]);
  const valid = won.filter(({ isValid }) => isValid);
  // A valid settlement goes before a newer one that no longer holds; only if none is valid does
  // the badge show as UNAVAILABLE, with no date and a count of 0.
  const [latest] = valid.length > 0 ? valid : won;
  if (!latest) return null;
  // The key alone will not do: 'exam-all' stands in the table twice, with icons from 72 for a
  // student and from 20 for a class.
  const family = examHonourFamilies.find(({ key, scope }) => key === rule.family && scope === rule.scope);
  // earnedCount adds up subjects and not settlements: 语文 and 数学 in one and 语文 in another make 3.
  return {
    status: valid.length > 0 ? 'EARNED' : 'UNAVAILABLE',
    iconIndex: family ? family.firstIcon + badgeTiers.indexOf(rule.tier) : null,
    id,
    family: rule.family,
    familyLabel: family?.label ?? rule.family,
    tier: rule.tier,
    name: rule.name,
    description: `${latest.title}：${latest.honours[id]?.join('、')}`,
    condition: rule.condition,
    progress: valid.length > 0 ? 1 : null,
    target: 1,
    unit: '次',
    earnedAt: valid.length > 0 ? latest.finalizedAt : null,
    earnedCount: valid.reduce((sum, { honours }) => sum + (honours[id]?.length ?? 0), 0),
    unavailableReason: valid.length > 0 ? null : `「${latest.title}」中有成绩被更正或撤回，重新结算后恢复。`,
  };
}
