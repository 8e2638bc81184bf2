/** An exam as it was when a settlement was drafted. */
export interface FrozenExam {
  id: string;
  subjectId: string;
  subjectName: string;
  fullScore: number;
}

export type FrozenScore = number | 'ABSENT' | 'EXEMPT';

/** All students of a grade, each with a score for every exam. */
export type Cohort = Record<string, { classId: string; scores: FrozenScore[] }>;

export interface FrozenExams {
  exams: FrozenExam[];
  cohort: Cohort;
}

/** One subject, or with several of them also their sum. */
export interface Paper {
  subjectId: string | null;
  subjectName: string;
  fullScore: number;
  scores: Map<string, FrozenScore>;
  places: Map<string, number>;
}

/** Sums and averages of decimals are equal when people would call them equal. */
const rounded = (value: number) => Math.round(value * 1e6) / 1e6;

export const shareOf = (points: number, fullScore: number) => rounded(points / fullScore);
export const averageOf = (values: readonly number[]) =>
  rounded(values.reduce((sum, value) => sum + value, 0) / values.length);

/** From the highest; equal points share a place, and the next one counts them all. */
export function placesOf(points: ReadonlyMap<string, number>): Map<string, number> {
  const placeOf = new Map<number, number>();
  for (const [index, value] of [...points.values()].sort((a, b) => b - a).entries()) {
    if (!placeOf.has(value)) placeOf.set(value, index + 1);
  }
  return new Map([...points].map(([id, value]) => [id, placeOf.get(value) as number]));
}

/** Only who sat every exam has a sum. */
function sumOf(scores: readonly FrozenScore[]): FrozenScore {
  if (scores.includes('ABSENT')) return 'ABSENT';
  if (scores.includes('EXEMPT')) return 'EXEMPT';
  return rounded((scores as number[]).reduce((sum, score) => sum + score, 0));
}

export function papersOf({ exams, cohort }: FrozenExams): Paper[] {
  const paperOf = (head: Omit<Paper, 'scores' | 'places'>, pick: (scores: FrozenScore[]) => FrozenScore): Paper => {
    const scores = new Map(Object.entries(cohort).map(([id, student]) => [id, pick(student.scores)]));
    const points = new Map([...scores].filter((entry): entry is [string, number] => typeof entry[1] === 'number'));
    return { ...head, scores, places: placesOf(points) };
  };
  const subjects = exams.map(({ id: _, ...subject }, index) =>
    paperOf(subject, (scores) => scores[index] as FrozenScore),
  );
  if (exams.length < 2) return subjects;
  const fullScore = exams.reduce((sum, exam) => sum + exam.fullScore, 0);
  return [...subjects, paperOf({ subjectId: null, subjectName: '总分', fullScore }, sumOf)];
}

/** How much of the grade a student has overtaken since: 0.1 for a tenth of it. */
export function riseOf(studentId: string, now: Paper, before: Paper | undefined): number | null {
  const [place, earlier] = [now.places.get(studentId), before?.places.get(studentId)];
  if (place === undefined || earlier === undefined || !before) return null;
  return rounded((earlier - 1) / before.places.size - (place - 1) / now.places.size);
}
