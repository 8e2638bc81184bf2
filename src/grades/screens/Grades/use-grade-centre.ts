import { type UseQueryResult, useQuery, useQueryClient } from '@tanstack/react-query';
import { useDeferredValue, useEffect, useMemo, useState } from 'react';
import { useSearchParams } from 'react-router';
import { lastReadClasses } from '#core/classes/workspace-classes.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { chooseClassContext, useSelectedAccountId, useSelectedClassId } from '#core/request/request-context.ts';
import { getGradesContext, listExams } from '../../client/exams.ts';
import { setGradeAccessToken } from '../../client/grade-access.ts';
import type { Exam } from '../../contract/exams.ts';
import { GRADE_ACCESS_QR_ENABLED } from '../../contract/grade-access.ts';
import type { ExamScore } from '../../contract/scores.ts';
import type { AnalysisViewMode } from '../../model/analysis-sections.ts';
import { filterScoreRows } from '../../model/score-filter.ts';
import { classesOf, scoresQuery } from './grade-queries.ts';
import { useAnalysisReads } from './use-analysis-reads.ts';

const GRADE_TABS = ['overview', 'analysis', 'scores', 'exams'] as const;
export type GradeTab = (typeof GRADE_TABS)[number];

/** An import that was given up leaves an exam in which everybody's score is missing. */
const firstOf = (exams: Exam[] = []) => exams.find(({ isLeftByImport }) => !isLeftByImport) ?? exams[0];

/** What the grade centre shows: which exam and students are chosen, and what the service says of them. */
export function useGradeCentre() {
  const queryClient = useQueryClient();
  const accountId = useSelectedAccountId();
  const selectedClassId = useSelectedClassId();
  const [query, setQuery] = useSearchParams();
  function change(parameters: Record<string, string>) {
    setQuery((present) => {
      const next = new URLSearchParams(present);
      for (const [name, value] of Object.entries(parameters)) next.set(name, value);
      return next;
    });
  }
  const tab = GRADE_TABS.find((known) => known === query.get('tab')) ?? 'overview';
  const classId = query.get('classId') ?? selectedClassId ?? '';
  const asked = query.get('examId') ?? '';
  const [followed, setFollowed] = useState(asked);
  /** undefined: nobody chose, so the first one of the class is shown. */
  const [chosenExamId, setChosenExamId] = useState(asked || undefined);
  if (asked !== followed) {
    setFollowed(asked);
    if (asked) setChosenExamId(asked);
  }

  /** Was shown when another class was picked: it stays if that one sat it, too. */
  const [keptExamId, setKeptExamId] = useState('');

  const [viewMode, setViewMode] = useState<AnalysisViewMode>('class');
  const [typedSearch, setSearch] = useState('');
  const search = useDeferredValue(typedSearch);
  const [status, setStatus] = useState('');
  const [writtenAt, setWrittenAt] = useState(0);

  const [token, setToken] = useState('');
  const isLocked = GRADE_ACCESS_QR_ENABLED && !token;
  useEffect(() => {
    setGradeAccessToken();
    return () => setGradeAccessToken(); // it never outlives the page
  }, []);

  const root = ['grades', accountId, token];
  const context = useQuery({
    queryKey: [...root, 'context'],
    queryFn: ({ signal }) => getGradesContext(signal),
    enabled: !isLocked,
  });
  const examList = useQuery({
    queryKey: [...root, 'exams'],
    queryFn: ({ signal }) => listExams(signal),
    enabled: !isLocked,
  });
  const readingScores = (examId: string, enabled: boolean) => scoresQuery(root, examId, enabled && !isLocked);

  const exams = examList.data;
  // Of a school's exams the newest one may be of another grade.
  const ofClass = exams?.filter(({ classGroupIds }) => !classId || classGroupIds.includes(classId));
  const firstExam = ofClass?.find(({ id }) => id === keptExamId) ?? firstOf(ofClass) ?? firstOf(exams);
  const currentExam = chosenExamId === '' ? undefined : (exams?.find(({ id }) => id === chosenExamId) ?? firstExam);
  // The list comes with the page: an exam of the address that is no longer there is not asked for.
  const currentScores = useQuery(readingScores(currentExam?.id ?? '', true));

  const withLaterOnes = tab === 'scores';
  const filter = useMemo(() => ({ classId, search, status, withLaterOnes }), [classId, search, status, withLaterOnes]);
  const scores = useMemo(
    () => (currentScores.data ? filterScoreRows(currentScores.data, filter) : null),
    [currentScores.data, filter],
  );
  const { forgetComparisons, ...analysis } = useAnalysisReads({
    ...{ exams, currentExam, currentScores: currentScores.data },
    ...{ tab, filter, readingScores },
  });

  const classes = new Map<string, string>();
  for (const [, rows = []] of queryClient.getQueriesData<ExamScore[]>({ queryKey: [...root, 'scores'] })) {
    for (const [id, name] of classesOf(rows)) classes.set(id, name);
  }
  const isKnown = currentScores.data !== undefined;
  const ownName = lastReadClasses(null)?.find(({ id }) => id === classId)?.name ?? '所选班级';
  const classLabel = classId
    ? (classes.get(classId) ?? (isKnown ? '所选班级（当前考试无可见记录）' : ownName))
    : '全部授权班级';

  // To guests the context is refused: they see an empty page.
  const error = (isGuestPreview() ? null : context.error) ?? examList.error ?? currentScores.error;
  const isBehind = ({ isError, dataUpdatedAt }: UseQueryResult) => isError && dataUpdatedAt < writtenAt;

  /** Also when the address has named this exam all along and another one is shown. */
  function selectExam(examId: string, elsewhere: { tab?: GradeTab } = {}) {
    setChosenExamId(examId);
    change({ examId, ...elsewhere });
  }

  /** After every write. Says whether the exams could be read again. */
  async function readAgain(): Promise<boolean> {
    setWrittenAt(Date.now());
    await queryClient.invalidateQueries({ queryKey: root });
    return queryClient.getQueryState([...root, 'exams'])?.status === 'success';
  }

  return {
    tab,
    openTab: (next: GradeTab) => change({ tab: next }),

    isLocked,
    /** An empty token locks the page again, which then forgets what it has read. */
    unlock(next: string) {
      setGradeAccessToken(next);
      setToken(next);
      if (next) return;
      queryClient.removeQueries({ queryKey: root });
      setChosenExamId(undefined);
      forgetComparisons();
    },

    /** She has nothing to do with any exam, whether there are some or not. */
    isForbidden: !isGuestPreview() && context.data?.some((capability) => capability.canView) === false,
    canImport: context.data?.some((capability) => capability.canImport) ?? false,
    exams,
    currentExam,
    selectExam,
    /** Without a word in the address. Nothing given: the first one. */
    showExam: setChosenExamId,
    openScores: (examId: string) => selectExam(examId, { tab: 'scores' }),

    viewMode,
    setViewMode,
    classId,
    /** While it is not among `classes`. */
    className: isKnown ? '所选班级（无可见记录）' : ownName,
    /** Names by id, of those with students in what has been read. */
    classes,
    classLabel,
    selectClass(next: string) {
      setKeptExamId(currentExam?.id ?? '');
      // In a class that is there only in old scores nothing else can be done.
      const isFormer = next && lastReadClasses(null)?.every(({ id }) => id !== next);
      if (!isFormer) chooseClassContext(next || null);
      change({ classId: next });
    },
    search: typedSearch,
    setSearch,
    status,
    setStatus,
    filterDescription: `${classLabel}；学生：${search.trim() || '全部'}；状态：${status || '全部'}`,

    currentScores,
    /** Those of the current exam that the filters leave; null until they are read. */
    scores,

    analysis,

    error,
    /** Something was written that the page could not read again since. */
    isUnsynced: [examList, currentScores].some(isBehind),
    reload: () => queryClient.invalidateQueries({ queryKey: root }),
    readAgain,
    /** Lists what an import has made. Until it has scores, the exam that is shown stays. */
    readNewExams() {
      setKeptExamId(currentExam?.id ?? '');
      return queryClient.invalidateQueries({ queryKey: [...root, 'exams'] });
    },
    /** Says whether the page could read what was imported. */
    async showImported(examId: string): Promise<boolean> {
      const isRead = await readAgain();
      if (isRead) selectExam(examId);
      return isRead;
    },
  };
}

export type GradeCentre = ReturnType<typeof useGradeCentre>;
