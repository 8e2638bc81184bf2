import type { Exam, ExamInput } from '../../../contract/exams.ts';
import type {
  ScoreImportMapping,
  ScoreImportPrecheck,
  ScoreImportRowResult,
  StagedScoreRow,
} from '../../../contract/score-import.ts';

/** How far the import of one subject has got. A retry goes on from there, with the same rows and keys. */
export interface ScoreImportExecution {
  /** The stem of every idempotency key. */
  key: string;
  /** The exam to create while `examId` is empty. */
  input: ExamInput;
  examId: string;
  batchId: string;
  /** How many of the rows the service has. */
  staged: number;
  sourceFilename: string;
  sourceFingerprint: string;
  mapping: ScoreImportMapping;
  rows: StagedScoreRow[];
  summary?: ScoreImportPrecheck;
  results?: ScoreImportRowResult[];
}

export interface ScoreImportOperations {
  createExam: (input: ExamInput) => Promise<string>;
  findExams: () => Promise<Exam[]>;
  createBatch: (
    examId: string,
    sourceFilename: string,
    sourceFingerprint: string,
    mapping: ScoreImportMapping,
    key: string,
  ) => Promise<string>;
  stage: (batchId: string, rows: readonly StagedScoreRow[], key: string) => Promise<void>;
  precheck: (batchId: string, key: string) => Promise<ScoreImportPrecheck>;
  readRows: (batchId: string) => Promise<ScoreImportRowResult[]>;
}

const ROWS_AT_ONCE = 200;

/** Takes the steps that are left, and notes each in the record. Fails with the error of the step that failed. */
export async function runScoreImport(record: ScoreImportExecution, operations: ScoreImportOperations): Promise<void> {
  const { key, rows } = record;
  record.examId ||= await createExamOnce(record.input, operations);
  record.batchId ||= await operations.createBatch(
    record.examId,
    record.sourceFilename,
    record.sourceFingerprint,
    record.mapping,
    `${key}:batch`,
  );
  while (record.staged < rows.length) {
    const next = rows.slice(record.staged, record.staged + ROWS_AT_ONCE);
    await operations.stage(record.batchId, next, `${key}:rows:${record.staged}`);
    record.staged += next.length;
  }
  record.summary ??= await operations.precheck(record.batchId, `${key}:precheck`);
  record.results ??= await operations.readRows(record.batchId);
}

/** The answer may have been lost after the exam was made: then it is found again by its code. */
async function createExamOnce(input: ExamInput, { createExam, findExams }: ScoreImportOperations): Promise<string> {
  try {
    return await createExam(input);
  } catch (error) {
    const exams = await findExams().catch(() => []);
    const made = exams.find((exam) => isMadeOf(exam, input));
    if (!made) throw error;
    return made.id;
  }
}

type Identity = Pick<ExamInput, 'code' | 'subjectCode' | 'fullScore'>;

const isMadeOf = (exam: Identity, input: Identity) =>
  exam.code === input.code && exam.subjectCode === input.subjectCode && exam.fullScore === input.fullScore;
