/*
 * Holds the state of a score import and what can be done with it. The choices are read into a
 * table, columns and exam; the precheck turns them into one plan per subject, runs the subjects
 * with scores one after another and keeps the answers in `checked`; the commit then writes the
 * batches found there that have ready rows. Each change of the choices empties `checked`, while
 * `sent` and the executions stay, so that a retry goes on where a subject stopped. Only a refusal
 * or a new start clears those.
 */
import { startTransition, useMemo, useRef, useState } from 'react';
import { useClasses } from '#core/classes/use-classes.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { localDateString } from '#core/kit/calendar-days.ts';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { hasStatus, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { trackUsage, trackUsageFailure } from '#core/telemetry/usage-events.ts';
import { readTabularFile } from '#roster/client/tabular-file.ts';
import { runInSlices } from '#roster/model/import/in-slices.ts';
import { sha256Steps } from '#roster/model/import/sha256.ts';
import { isOrdinaryClass } from '#roster/parts/use-page-class.ts';
import { createExam, listExams } from '../../../client/exams.ts';
import {
  commitScoreImport,
  createScoreImportBatch,
  listScoreImportRowResults,
  precheckScoreImport,
  stageScoreImportRows,
} from '../../../client/score-import.ts';
import type { Exam } from '../../../contract/exams.ts';
import type { ScoreImportCommit, ScoreImportPrecheck, ScoreImportRowResult } from '../../../contract/score-import.ts';
import { detectScoreColumns, NO_COLUMNS, pickScoreSheet } from '../../../model/score-sheet/score-columns.ts';
import { highestScores } from '../../../model/score-sheet/score-rows.ts';
import type { GradeCentre } from '../use-grade-centre.ts';
import {
  findSameExam,
  type ImportChoices,
  newChoices,
  readChoices,
  type ScoreImportForm,
  withTable,
  withTyped,
} from './import-choices.ts';
import { type ImportedSource, newExecution } from './new-execution.ts';
import { readRosters } from './read-rosters.ts';
import { hasScores, readSubjectPlans, type StudentMatching, type SubjectImportPlan } from './read-subject-plans.ts';
import { runScoreImport, type ScoreImportExecution, type ScoreImportOperations } from './run-score-import.ts';

/** What the service has of one subject. */
export interface SubjectImportResult {
  subjectName: string;
  examId: string;
  /**
   * Also the key in `sent.commits` and the stem of the commit's idempotency key.
   */
  batchId: string;
  precheck: ScoreImportPrecheck;
  serverRows: ScoreImportRowResult[];
}

const OPERATIONS: ScoreImportOperations = {
  createExam,
  findExams: listExams,
  createBatch: createScoreImportBatch,
  stage: stageScoreImportRows,
  precheck: precheckScoreImport,
  readRows: listScoreImportRowResults,
};

const READING = { isOfScores: true, maxRowsPerSheet: 10_001, maxCellLength: Number.POSITIVE_INFINITY };
/**
 * One array for all renders: the exams are a dependency of the memo that reads the choices, and a
 * fresh `[]` would have it run each time.
 */
const NO_EXAMS: Exam[] = [];
const NO_CLASSES: ClassRecord[] = [];

/**
 * Put back by each change of the choices and at the start of each precheck. The first of
 * `sheetRowNumbers` belongs to row 2, so `sheetRowOf` looks for row 5 at index 3.
 */
const NOTHING_CHECKED = {
  plans: [] as SubjectImportPlan[],
  matching: null as StudentMatching | null,
  sheetRowNumbers: [] as number[],
  results: [] as SubjectImportResult[],
  /** All subjects have been checked by the service. */
  isChecked: false,
  isConfirmed: false,
};
const NOTHING_SENT = {
  /** From now on the choices stay as they are. */
  isSent: false,
  /** By subject. */
  progress: {} as Readonly<Record<string, string>>,
  /** By batch. */
  commits: {} as Readonly<Record<string, ScoreImportCommit>>,
};

/** For who teaches one of the subjects in the sheet. */
const ONLY_OWN_SUBJECT = '请把导入方式改为“单学科导入”，只导入你任教的学科。';

/** A repeated request would be refused like this one. */
const isRefusal = (error: unknown) => hasStatus(error, 400, 403, 404, 409, 413, 422);

const sumOf = <Key extends string>(records: readonly Record<Key, number>[], key: Key) =>
  records.reduce((sum, record) => sum + record[key], 0);

/** The import's state and what can be done in it. It lives as long as the page, not the dialog. */
export function useScoreImport({ open, centre }: { open: boolean; centre: GradeCentre }) {
  const exams = centre.exams ?? NO_EXAMS;
  const begin = (importMode: ImportChoices['importMode']) =>
    newChoices(importMode, centre.currentExam?.id ?? exams[0]?.id ?? '');
  // The view mode counts for the first render only; switching the view later leaves the choices
  // alone.
  const [choices, setChoices] = useState(() => begin(centre.viewMode === 'class' ? 'multi' : 'single'));
  const [checked, setChecked] = useState(NOTHING_CHECKED);
  const [sent, setSent] = useState(NOTHING_SENT);
  const [isReadingFile, setReadingFile] = useState(false);
  // By subject name. The run changes these records in place, so they are kept outside the state.
  // Each holds the rows and keys of its first try and has to be cleared before other choices are
  // imported.
  const executions = useRef(new Map<string, ScoreImportExecution>());
  const { isSaving: isBusy, message, setMessage, save } = useSaving();

  const reached = useClasses(null, open);
  // Placeholder data counts as not read yet, which keeps the precheck blocked until the real list
  // is there.
  const listed = reached.isPlaceholderData ? undefined : reached.data;
  /** Undefined until they are read: names are found in the whole list. */
  const classes = useMemo(() => listed?.filter(isOrdinaryClass), [listed]);
  const read = useMemo(() => readChoices(choices, exams, classes ?? NO_CLASSES), [choices, exams, classes]);
  const { isMulti, targetExam, table } = read;
  const isFromRoster = read.matchMode === 'student';
  const classIds = classes?.map(({ id }) => id);
  // The whole roster is read ahead only when students are matched without their class. Otherwise
  // the precheck reads just the classes that the sheet names.
  const students = useLoad(
    ['score-import', 'students', classIds],
    (signal) => readRosters(classes ?? NO_CLASSES, signal),
    open && isFromRoster && classes !== undefined,
  );
  const { workbook, sheetName, pastedText } = choices;
  const highest = useLoad(
    ['score-import', 'highest', workbook?.fingerprint, sheetName, table?.headers, pastedText.length],
    () => highestScores(table?.headers ?? [], table?.records ?? []),
    table !== undefined,
  );

  const { plans, results } = checked;
  const commits = Object.values(sent.commits);
  // A batch without a ready row is neither committed nor waited for.
  const toCommit = results.filter(({ precheck }) => precheck.ready > 0);
  const prechecks = results.map(({ precheck }) => precheck);
  // Null until the last subject is checked, so that part of a sum is not taken for the whole. Two
  // subjects with 45 and 43 ready rows give 88.
  const summary = checked.isChecked
    ? {
        total: sumOf(prechecks, 'total'),
        ready: sumOf(prechecks, 'ready'),
        conflicts: sumOf(prechecks, 'conflicts'),
        create: sumOf(prechecks, 'create'),
        update: sumOf(prechecks, 'update'),
      }
    : null;
  // `every` is true for an empty list: without the test of the length, an import with nothing to
  // commit would count as written.
  const isCommitted = toCommit.length > 0 && toCommit.every(({ batchId }) => batchId in sent.commits);

  // While the summary is null the second half is false, so a check that broke off still warns on
  // leaving.
  const isNothingLeft = isCommitted || summary?.ready === 0;
  useUnsavedWork(sent.isSent && !isNothingLeft, '成绩导入尚未完成，离开页面后不能从这里继续。是否离开？');

  /** Whatever is chosen anew has to be checked anew. A file that was just read may still be on its way into the choices. */
  function update(next: (before: ImportChoices) => ImportChoices) {
    setChoices(next);
    setChecked(NOTHING_CHECKED);
    setMessage('');
  }
  const change = (part: Partial<ImportChoices>) => update((before) => ({ ...before, ...part }));
  const tell = (subjectName: string, text: string) =>
    setSent((before) => ({ ...before, progress: { ...before.progress, [subjectName]: text } }));

  /** Another subject, exam or sheet: the scores are in another column. */
  function withColumns(next: ImportChoices): ImportChoices {
    // Reads `next` itself, because `read` still belongs to the choices of the last render. With
    // several subjects no single name can guide the search for columns, so it is left empty.
    const { isMulti, sheet, targetExam } = readChoices(next, exams, classes ?? NO_CLASSES);
    const subjectName = isMulti ? '' : targetExam?.subjectName;
    return { ...next, mapping: detectScoreColumns(sheet?.headers ?? [], subjectName, sheet?.records) };
  }
  const changeTable = (part: Parameters<typeof withTable>[1]) =>
    update((before) => withColumns(withTable(before, part)));

  function readFile(file: File) {
    // Alters no choice, but drops the earlier check and message before the file is read.
    change({});
    setReadingFile(true);
    return save(async () => {
      try {
        const workbook = await readTabularFile(file, READING);
        const sheet = pickScoreSheet(workbook.sheets, isMulti ? '' : targetExam?.subjectName);
        // A field for each column and subject: they are drawn while the page answers.
        startTransition(() => changeTable({ workbook, sheetName: sheet?.name ?? '' }));
      } catch (error) {
        // The earlier workbook goes as well, so that its table can't be imported after another
        // file failed to open.
        change({ workbook: null, sheetName: '', mapping: NO_COLUMNS });
        throw error;
      } finally {
        setReadingFile(false);
      }
    }, '成绩文件解析失败');
  }

  /** The name and the digest of what is imported. */
  async function describeSource(): Promise<ImportedSource> {
    const { source, workbook, form, pastedText } = choices;
    if (source === 'file' && workbook) return workbook;
    // Pasted text brings no digest of its own. The title is part of it, so the same text under
    // another title counts as another source.
    const fingerprint = await runInSlices(sha256Steps(`${form.title}\n${pastedText}`));
    return { fileName: `粘贴导入-${localDateString()}.csv`, fingerprint };
  }

  /** Remembers how far a subject has got. A retry finds the same rows and keys. */
  function executionOf(plan: SubjectImportPlan, source: ImportedSource, exams: readonly Exam[]): ScoreImportExecution {
    // A known execution is returned as it is, without regard to the plan and source given now.
    const known = executions.current.get(plan.subjectName);
    if (known) return known;
    // A new exam is first looked for among the existing ones: once the executions are cleared,
    // this is what finds the exams of an earlier try. If none fits, `undefined` becomes the empty
    // id in `newExecution`, and the run creates the exam.
    const examId = choices.target === 'existing' ? choices.existingExamId : findSameExam(exams, choices.form, plan)?.id;
    const execution = newExecution(choices, plan, source, examId);
    executions.current.set(plan.subjectName, execution);
    return execution;
  }

  async function checkSubject(
    { subjectName }: SubjectImportPlan,
    execution: ScoreImportExecution,
  ): Promise<SubjectImportResult> {
    // Set before the first call, since a call that fails may still have left something with the
    // service.
    setSent((before) => ({ ...before, isSent: true }));
    tell(subjectName, '正在预检');
    try {
      await runScoreImport(execution, OPERATIONS);
    } catch (error) {
      tell(subjectName, '预检失败，可重试');
      throw error;
    }
    // The run has set both by the time it resolves; the default and the test below are for their
    // optional types.
    const { examId, batchId, summary: precheck, results: serverRows = [] } = execution;
    if (!precheck) throw new Error('服务器预检失败');
    tell(subjectName, `预检完成，可导入 ${precheck.ready} 条`);
    return { subjectName, examId, batchId, precheck, serverRows };
  }

  const precheck = () =>
    save(async () => {
      setChecked(NOTHING_CHECKED);
      // The roster read ahead is used if it is there. Otherwise the wanted classes are read now,
      // under a signal that nothing aborts.
      const { plans, sheetRowNumbers, ...matching } = await readSubjectPlans(
        choices,
        read,
        classes ?? NO_CLASSES,
        async (wanted) => (isFromRoster && students.data) || readRosters(wanted, new AbortController().signal),
      );
      const sheet = { ...NOTHING_CHECKED, plans, matching, sheetRowNumbers };
      // Set before anything is sent, so the plans can be seen even if the service then fails.
      setChecked(sheet);
      const importable = plans.filter(hasScores);
      if (importable.length === 0) throw new Error('没有可导入的有效行，请检查导入内容。');

      const source = await describeSource();
      // Those of earlier tries are found, too, and what a colleague has made since the page was opened.
      const known = choices.target === 'new' ? await listExams() : [];
      // A retry goes through all subjects again. If the third of three failed, the first two are
      // answered from their executions without a call, and the third goes on at its open step.
      const results: SubjectImportResult[] = [];
      try {
        for (const plan of importable) {
          results.push(await checkSubject(plan, executionOf(plan, source, known)));
          // A copy, because `results` goes on growing and the state needs a new array to show the
          // change.
          setChecked({ ...sheet, results: [...results] });
        }
      } catch (error) {
        // What was refused has to be corrected. The exams made so far are found again.
        if (isRefusal(error)) {
          // Other failures skip this and keep the executions, so the next try repeats the same
          // keys. The results go too, since their batches belong to the executions just dropped;
          // the plans stay in view.
          executions.current.clear();
          setChecked(sheet);
          setSent(NOTHING_SENT);
        }
        throw isMulti && hasStatus(error, 403)
          ? new Error(`${error.message}。${ONLY_OWN_SUBJECT}`, { cause: error })
          : error;
      } finally {
        // Exams may have been made even if a later subject failed. The reading is not awaited, so
        // the precheck doesn't end later for it.
        void centre.readNewExams();
      }
      // Reached only when no subject failed; this is what makes the summary appear.
      setChecked({ ...sheet, results, isChecked: true });
    }, '服务器预检失败');

  async function commitSubject({ subjectName, batchId }: SubjectImportResult) {
    tell(subjectName, '正在提交');
    try {
      // The key depends on the batch alone, so a commit repeated after a lost answer carries the
      // same one.
      const commit = await commitScoreImport(batchId, `${batchId}:commit`);
      // Noted at once for each batch, so that a failure in a later subject doesn't have this one
      // sent again.
      setSent((before) => ({ ...before, commits: { ...before.commits, [batchId]: commit } }));
      tell(subjectName, `写入完成 ${commit.applied} 条`);
      // A batch that was committed before, or that wrote no row, is not counted as an import.
      if (!commit.alreadyCommitted && commit.applied > 0) trackUsage('grade_imported');
    } catch (error) {
      tell(subjectName, '提交失败，可重试；已成功科目不会重复提交');
      trackUsageFailure('grade_imported');
      throw error;
    }
  }

  const commit = () =>
    save(async () => {
      // Stays false when the first commit of this run fails, and then the page is not asked to
      // show anything.
      let hasWritten = false;
      try {
        for (const result of toCommit) {
          // Written in an earlier try. `sent` is that of the render this was called from, which is
          // enough because the loop meets each result once.
          if (result.batchId in sent.commits) continue;
          await commitSubject(result);
          hasWritten = true;
        }
      } finally {
        // The page shows what has been written, also when a later subject failed.
        const isShown = !hasWritten || (await centre.showImported(toCommit[0]?.examId ?? ''));
        if (!isShown) setMessage('成绩写入已完成，页面尚未同步，请关闭窗口后重新读取。');
      }
    }, '成绩导入提交失败');

  function startAnew() {
    const question = '开始新导入将清除本页恢复进度。服务器已创建的考试、批次及已写入成绩仍会保留，是否继续？';
    if (sent.isSent && !window.confirm(question)) return;
    // The next precheck then draws new keys and opens new batches, instead of going on with the
    // old ones.
    executions.current.clear();
    setChoices(begin(choices.importMode));
    setChecked(NOTHING_CHECKED);
    setSent(NOTHING_SENT);
    setMessage('');
  }

  // The first reason wins: a problem in the choices, then missing classes, then the roster, which
  // counts only when students are matched without their class. An empty text lets the precheck
  // start.
  const blockedBy =
    read.problem ||
    (classes ? '' : messageOf(reached.error, '班级数据仍在加载，请稍后再预检。')) ||
    (!isFromRoster || students.data ? '' : messageOf(students.error, '学生名册仍在加载，请稍后再预检。'));

  // A column whose highest score is not known counts as 0, so `isFullScoreTooLow` is false until
  // they are read. With several subjects one column is enough, such as a highest of 118 against a
  // full score of 100; a single subject is judged only when its exam is new.
  return {
    choices,
    ...read,
    /** By column: what the full score has to reach. */
    highest: highest.data ?? {},
    isFullScoreTooLow: isMulti
      ? read.imported.some(({ scoreColumn, fullScore }) => (highest.data?.[scoreColumn] ?? 0) > fullScore)
      : choices.target === 'new' && (highest.data?.[read.columns.score] ?? 0) > (targetExam?.fullScore ?? 0),
    exams,
    classes,
    classesError: reached.error,
    students,
    isBusy,
    isReadingFile,
    message,

    change,
    changeForm: (part: Partial<ScoreImportForm>) => update((before) => withTyped(before, part)),
    changeSubject: (subjectName: string) => update((before) => withColumns(withTyped(before, { subjectName }))),
    changeTarget: (part: Partial<ImportChoices>) =>
      update((before) => withColumns({ ...before, scoreColumn: null, ...part })),
    changeTable,
    /** With each letter: the columns of a text are found when they are read. */
    changeText: (pastedText: string) => update((before) => withTable(before, { pastedText })),
    readFile,

    isSent: sent.isSent,
    progress: Object.entries(sent.progress),
    plans,
    /** How the rows found their students, once they have. */
    matching: checked.matching,
    /** The number that the sheet itself gives a row. */
    sheetRowOf: (rowNumber: number) => checked.sheetRowNumbers[rowNumber - 2] ?? rowNumber,
    results,
    summary,
    isConfirmed: checked.isConfirmed,
    // Goes past `update`, which would throw away the very check that is being confirmed.
    confirm: (isConfirmed: boolean) => setChecked((before) => ({ ...before, isConfirmed })),
    canPrecheck: commits.length === 0 && !blockedBy,
    /** Why nothing can be checked yet, in words. */
    blockedBy,
    precheck,
    hasCommits: commits.length > 0,
    /** What has been written, once all of it has. */
    written: isCommitted
      ? {
          applied: sumOf(commits, 'applied'),
          createdStudents: sumOf(commits, 'createdStudents'),
          alreadyCommitted: commits.every(({ alreadyCommitted }) => alreadyCommitted),
        }
      : null,
    commit,
    startAnew,
  };
}

export type ScoreImport = ReturnType<typeof useScoreImport>;
