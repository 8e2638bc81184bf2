/*
 * Runs the statistics of exams on small samples whose results can be worked out by hand. The
 * helpers `rows` and `exam` build the input, so a case reads as a list of scores or of dates. A
 * student is named by the place of the score in that list. Two lists of scores therefore stand for
 * the same students in two exams, and the comparisons of exams rest on that. The samples mix
 * absent, exempt and missing students with scored ones to show which figures count them.
 */
import { expect, test } from 'vitest';
import type { Exam } from '../../contract/exams.ts';
import type { ExamScore } from '../../contract/scores.ts';
import { filterOtherExam, filterScoreRows, studentsInClass } from '../score-filter.ts';
import { computeClassComparison, computeClassStandings } from './class-comparison.ts';
import { computeExamStatistics } from './exam-statistics.ts';
import { comparableEarlierExams, latestExamPerSubject } from './related-exams.ts';
import { computeScoreHistogram, computeScoreSegments, computeTScoreHistogram, computeTScores } from './score-bins.ts';
import {
  computeAttentionList,
  computeBandFlows,
  computeScoreProgress,
  flowKey,
  rankByScore,
} from './score-progress.ts';
import { type AbsenceStrategy, countedScores } from './score-rows.ts';
import { computeTrendPoints } from './score-trend.ts';
import { computeSubjectSnapshots, heatPercent, panoramaStudents } from './subject-snapshots.ts';
import { simulateTarget } from './target.ts';

/**
 * A number means that the student was present. A word becomes the status of a row without a raw
 * score.
 */
type Score = number | 'ABSENT' | 'EXEMPT' | 'MISSING';

/**
 * The name is also the student's id, so rows with the same name in two exams are matched as one
 * student. `studentNo` stays empty and plays no part in that.
 */
const row = (name: string, score: Score, className = '1班'): ExamScore => ({
  id: name,
  studentId: name,
  studentNo: '',
  fullName: name,
  gender: '',
  classGroupId: className,
  className,
  scoreStatus: typeof score === 'number' ? 'PRESENT' : score,
  rawScore: typeof score === 'number' ? score : null,
  objectiveScore: null,
  subjectiveScore: null,
  standardScore: null,
  cameLater: false,
  canEnter: false,
  canCorrect: true,
});
/** The students a, b, c … with these scores. */
const rows = (...scores: Score[]) => scores.map((score, index) => row(String.fromCharCode(97 + index), score));

/**
 * `more` is spread last, so it overrides the defaults, the full score of 100 among them.
 */
const exam = (id: string, occurredOn: string, more: Partial<Exam> = {}): Exam => ({
  id,
  code: id,
  title: id,
  academicYear: '2026-2027',
  termName: '第一学期',
  occurredOn,
  subjectCode: 'MATH',
  subjectName: '数学',
  fullScore: 100,
  status: 'READY',
  scoreCount: 1,
  classGroupIds: [],
  ...more,
});

/**
 * The sizes of the bins in their order, as one string to compare at a glance.
 */
const counts = (bins: { count: number }[]) => bins.map(({ count }) => count).join(' ');

// The strings name who is in 5班 now, the earlier classes of a, b, c … in turn, and who is to be
// shown. Where half of today's students were there before (a and b of abde), the class written in
// the earlier rows decides, so c and x appear. With one of three (a of ade), today's students are
// shown instead.
test.each([
  ['stays as it was', 'abcd', '5班5班5班4班', 'abcx'],
  ['has lost some to another', 'ab', '5班5班5班4班', 'abcx'],
  ['has as many from another', 'abde', '5班5班5班4班4班', 'abcx'],
  ['was filled anew', 'ade', '5班5班5班4班4班', 'ade'],
  ['was made anew', 'ab', '4班4班4班', 'ab'],
  ['did not sit the current exam', '', '5班4班', 'ax'],
])('in an earlier exam a class that %s shows its own students', (_, present, before, expected) => {
  const filter = { classId: '5班', search: '', status: '', withLaterOnes: false };
  const now = [
    ...Array.from(present, (name) => row(name, 80, '5班')),
    { ...row('z', 'MISSING', '5班'), cameLater: true },
  ];
  // Cuts the string into class names of two characters, so a name like 10班 wouldn't work here.
  // `match` gives null for an empty string, hence the fallback.
  const then = (before.match(/../g) ?? []).map((className, at) => row('abcdef'[at] ?? '', 70, className));
  const shown = filterOtherExam([...then, row('x', 60, '5班')], studentsInClass(now, '5班'), filter);
  expect(shown.map(({ fullName }) => fullName).join('')).toBe(expected);
  // z came later and counts only when the filter asks for such rows.
  expect(filterScoreRows(now, filter)).toHaveLength(present.length);
  expect(filterScoreRows(now, { ...filter, withLaterOnes: true })).toHaveLength(present.length + 1);
});

test('the figures of an exam come out as counted by hand', () => {
  // The mean is 390 / 5. The squares of the distances from it, 484 + 144 + 144 + 324 + 784, make
  // 1880, and a fifth of that is the 376 used below: the divisor is the number of scores, not one
  // less.
  expect(computeExamStatistics(rows(100, 90, 90, 60, 50, 'ABSENT', 'EXEMPT', 'MISSING'), 100)).toEqual({
    total: 8,
    present: 5,
    absent: 1,
    mean: 78,
    median: 90,
    mode: [90],
    min: 50,
    max: 100,
    range: 50,
    standardDeviation: 19.39, // √376
    passRate: 0.8,
    excellentRate: 0.6,
    difficulty: 0.78,
    discrimination: 0.5,
    skewness: -0.375, // −2736 / 376^1.5
    kurtosis: -1.592, // 199072 / 376² − 3
  });
  // The borders belong to the better side: 72 of 120 is exactly 60% and passes, 102 is exactly 85%
  // and is excellent. The median is halfway between 102 and 72. Where no score occurs twice there
  // is no mode.
  expect(computeExamStatistics(rows(120, 102, 72, 71.5), 120)).toMatchObject({
    ...{ median: 87, mode: [], passRate: 0.75, excellentRate: 0.5 },
  });
});

test.each<[string, ExamScore[], object]>([
  ['nobody', rows('ABSENT', 'MISSING'), { total: 2, absent: 1, mean: null, mode: [], passRate: null, range: null }],
  ['one', rows(80), { mean: 80, mode: [], standardDeviation: 0, skewness: null, discrimination: null }],
  // Their mean differs from each by a last digit.
  ['equal', rows(86.1, 86.1, 86.1), { mode: [86.1], standardDeviation: 0, skewness: null, kurtosis: null }],
])('a sample of %s has no figures that mean nothing', (_, sample, figures) => {
  expect(computeExamStatistics(sample, 100)).toMatchObject(figures);
});

// The means are 140 / 2, 140 / 3 and 170 / 3. Exempt and missing students are left out under each
// strategy.
test.each<[AbsenceStrategy, number[], number]>([
  ['exclude', [80, 60], 70],
  ['zero', [80, 0, 60], 46.67],
  ['custom', [80, 30, 60], 56.67],
])('absent students count as wished: %s', (strategy, counted, mean) => {
  const sample = rows(80, 'ABSENT', 'EXEMPT', 60, 'MISSING');
  expect(countedScores(sample, strategy, 30)).toEqual(counted);
  // The strategy changes the mean, but an absent student still isn't counted as present.
  expect(computeExamStatistics(sample, 100, strategy, 30)).toMatchObject({ mean, present: 2, absent: 1 });
  const [comparison] = computeClassComparison(sample, 100, strategy, 30);
  expect(comparison).toMatchObject({ total: 5, present: 2, mean });
  expect(computeTScores(sample)).toHaveLength(2);
});

// With a full score of 120 a part is 12 wide: 0 and 12 fall into the first, 12.5 and 24 into the
// second. 130 is above the full score and is kept in the last part.
test('a score on the border of two parts belongs to the lower one', () => {
  const sample = rows(0, 12, 12.5, 24, 120, 130);
  expect(counts(computeScoreHistogram(sample, 120))).toBe('2 2 0 0 0 0 0 0 0 2');
  expect(computeScoreHistogram(sample, 150).map(({ label }) => label)).toContain('135-150');
  expect(counts(computeScoreSegments(sample, 120))).toBe('4 0 0 0 2');
  // A full score of 0 gives the labels of a full score of 100 rather than parts without width.
  expect(computeScoreHistogram([], 0).at(-1)).toMatchObject({ label: '90-100', count: 0 });
});

// The mean is 80 and the deviation √(800 / 3) ≈ 16.33, so 100 gets 50 + 10 × 20 / 16.33 ≈ 62.2.
// Equal scores have no deviation to divide by, hence the nulls at the end.
test('T scores tell the place in the sample', () => {
  const scores = computeTScores(rows(60, 80, 100, 'ABSENT'));
  expect(scores.map(({ fullName, t }) => [fullName, t])).toEqual([
    ['c', 62.2],
    ['b', 50],
    ['a', 37.8],
  ]);
  expect(counts(computeTScoreHistogram(scores))).toBe('0 1 0 0 0 1 0 0 1 0');
  expect(computeTScores(rows(86.1, 86.1, 86.1)).map(({ t }) => t)).toEqual([null, null, null]);
});

test('equal scores share a rank; who moved up stands first', () => {
  expect([...rankByScore(rows(90, 95, 'ABSENT', 100, 95)).values()]).toEqual([1, 2, 2, 4]);
  // d led the earlier exam and is absent now, e has no earlier row: neither is listed. d still
  // counts in the earlier ranks, so a rises from 4 to 1 and c falls from 2 to 3.
  const progress = computeScoreProgress(rows(90, 80, 70, 'ABSENT', 60), rows(60, 80, 90, 100), 100, 100);
  expect(progress.map(({ fullName, rankChange, scoreChange }) => [fullName, rankChange, scoreChange])).toEqual([
    ['a', 3, 30],
    ['b', 1, 0],
    ['c', -1, -20],
  ]);
  // The raw score fell by 9.9, yet the share rose from 66.6% to 90%.
  const [first] = computeScoreProgress(rows(90), rows(99.9), 100, 150);
  expect(first).toMatchObject({ scoreChange: -9.9, rateChange: 23.4 });
});

// The key puts the earlier band first. b had 135 of 150, which is 90%, and now has 59.9 of 100, so
// the flow runs from the top band to the lowest. The student absent now is in no flow.
test('each exam is banded by its own full score', () => {
  const flows = computeBandFlows(rows(60, 59.9, 95, 'ABSENT'), rows(90, 135, 120, 150), 100, 150);
  expect(flows.map((flow) => `${flowKey(flow)} ${flow.count}`)).toEqual([
    '60–69%|60–69% 1',
    '80–89%|90–100% 1',
    '90–100%|0–59% 1',
  ]);
  expect(computeBandFlows(rows(60), rows(60), 0, 100)).toEqual([]);
});

/**
 * One student in both exams; null for `before` means that there is no earlier exam at all.
 */
const attention = (now: Score, before: Score | null, full = 100, previousFull = full) => {
  const [item] = computeAttentionList(rows(now), before === null ? null : rows(before), full, previousFull);
  return item ? `${item.severity} ${item.reason}` : null;
};

// A fall is weighed as a share of the full score: 5 of 50 is reported, 7.5 of 100 is not. With
// different full scores the reason speaks of percentage points: 120 of 150 is 80%, so 72 of 100 is
// 8 points lower.
test.each<[Parameters<typeof attention>, string | null]>([
  [['ABSENT', 90], 'high 本次缺考'],
  [['MISSING', 90], 'medium 成绩未录入'],
  [['EXEMPT', 90], null],
  [[59.5, null], 'medium 低于及格线'],
  [[60, 'ABSENT'], null],
  [[82, 90], 'medium 分数下降 8 分'],
  [[82.5, 90], null],
  [[78, 90], 'high 分数下降 12 分'],
  [[40, 45, 50], 'medium 分数下降 5 分'],
  [[72, 120, 100, 150], 'medium 得分率下降 8 个百分点'],
  [[68, 120, 100, 150], 'high 得分率下降 12 个百分点'],
  [[50, 55], 'medium 低于及格线'],
])('%o needs attention: %s', (scores, expected) => {
  expect(attention(...scores)).toBe(expected);
});

// a was first with 99. With 88.5 it stands behind b to i, who have 98 to 91, and so is ninth: 8
// places down.
test('the most urgent come first, a fall in rank among them', () => {
  const before = rows(99, 98, 97, 96, 95, 94, 93, 92, 91, 90, 89);
  const now = rows(88.5, 98, 97, 96, 95, 94, 93, 92, 91, 'ABSENT', 'MISSING');
  expect(computeAttentionList(now, before, 100).map(({ fullName, reason }) => `${fullName} ${reason}`)).toEqual([
    'j 本次缺考',
    'a 分数下降 10.5 分 · 名次下降 8 名',
    'k 成绩未录入',
  ]);
});

// Equal means don't share a place here, unlike equal scores in `rankByScore`: 1班 is second and the
// students without a class are third.
test('classes are compared by their means; one without a mean stands last, without a place', () => {
  const sample = [row('a', 80, '1班'), row('b', 90, '2班'), row('c', 80, ''), row('d', 'ABSENT', '4班')];
  expect(computeClassStandings(sample, 100)).toEqual([
    { className: '2班', mean: 90, rank: 1, total: 4 },
    { className: '1班', mean: 80, rank: 2, total: 4 },
    { className: '未分班', mean: 80, rank: 3, total: 4 },
    { className: '4班', mean: null, rank: null, total: 4 },
  ]);
});

test('an exam is compared with earlier ones of its subject, and shown beside the latest of every other', () => {
  const art = { subjectCode: 'CUSTOM', subjectName: '美术' };
  const current = exam('current', '2026-11-10');
  const exams = [
    exam('old', '2026-09-01'),
    exam('same day', '2026-11-10'),
    exam('last', '2026-10-01'),
    exam('archived', '2026-11-01', { status: 'ARCHIVED' }),
    current,
    exam('later', '2026-12-01'),
    exam('art', '2026-10-02', art),
    exam('music', '2026-10-03', { ...art, subjectName: '音乐' }),
    exam('old art', '2026-09-02', art),
  ];
  const ids = (list: Exam[]) => list.map(({ id }) => id);
  // An exam of the same day is not earlier, and an archived one is left out. The latest comes
  // first.
  expect(ids(comparableEarlierExams(exams, current))).toEqual(['last', 'old']);
  // Art and music share the code CUSTOM, so the name has to tell them apart.
  expect(ids(comparableEarlierExams(exams, exams[6]))).toEqual(['old art']);
  expect(comparableEarlierExams(exams, null)).toEqual([]);
  // The current exam stands for its own subject although a later one exists.
  expect(ids(latestExamPerSubject(exams, current))).toEqual(['current', 'music', 'art']);

  const scoreSets = new Map([
    ['current', rows(80, 130)],
    ['art', [row('c', 45), row('a', 'ABSENT')]],
  ]);
  // Music has no rows and so no snapshot. The mean share may exceed 100, while `heatPercent` below
  // cuts 130 of 120 down to 100.
  const snapshots = computeSubjectSnapshots(exams, current, scoreSets);
  expect(snapshots.map(({ label, normalizedMean }) => [label, normalizedMean])).toEqual([
    ['数学', 105],
    ['美术', 45],
  ]);
  expect(panoramaStudents(snapshots).map(({ name }) => name)).toEqual(['a', 'b', 'c']);
  expect(rows(130, 'ABSENT').map((one) => heatPercent(one, 120))).toEqual([100, null]);
});

test('a trend of exams with different full scores is one of shares', () => {
  const statistics = computeExamStatistics(rows(80), 100);
  const current = exam('current', '2026-11-10');
  const previous = exam('初二上学期第一次月考数学卷', '2026-10-01', { fullScore: 150 });
  expect(computeTrendPoints(statistics, current, previous, rows(100))).toEqual([
    { label: '初二上学期第一次月考…', mean: 66.67, passRate: 100, excellentRate: 0 },
    { label: '本次考试', mean: 80, passRate: 100, excellentRate: 0 },
  ]);
  // Without the earlier exam its full score is unknown; the current one is taken, and the mean
  // stays a plain score.
  expect(computeTrendPoints(statistics, current, undefined, rows(100))[0]).toMatchObject({
    label: '上次考试',
    mean: 100,
  });
  expect(computeTrendPoints(statistics, current, previous, null)).toHaveLength(1);
});

test('a target tells who is close to it', () => {
  // The target is 120 × 0.8 = 96, which a reaches exactly. The mean of the four scores is 92.725,
  // so the gap of 3.275 is rounded to 3.
  const { closest, ...figures } = simulateTarget(rows(96, 95.9, 60, 'ABSENT', 119), 120, 0.8);
  expect(figures).toEqual({ target: 96, scored: 4, reached: 2, meanGap: 3 });
  expect(closest.map(({ row: { fullName }, gap }) => [fullName, gap])).toEqual([
    ['b', 0.1],
    ['c', 36],
  ]);
  expect(simulateTarget([], 100, 0.8)).toMatchObject({ meanGap: null, closest: [] });
});
