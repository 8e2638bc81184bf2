import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { useClasses } from '#core/classes/use-classes.ts';
import { useLoad } from '#core/request/load.tsx';
import { getSelectedClassId, pickClassContext } from '#core/request/request-context.ts';
import { tellApart } from '#roster/model/student-names.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import { listGrowthBalances, listGrowthTransactions } from '../../client/growth-ledger.ts';
import { describeGrowthError } from '../../model/growth-errors.ts';
import { useMayGivePoints } from '../../parts/use-may-give-points.ts';

/** One student of one class: the balances, the ledger, and why something of it is missing. */
export function useStudentRecord() {
  const [query] = useSearchParams();
  const rights = useMayGivePoints();
  const classes = useClasses(query.get('classId'));

  // Kept here and not in the address, which would turn the whole workbench to the class.
  const [chosen, setChosen] = useState({ classId: query.get('classId'), studentId: query.get('studentId') });
  const listedIds = classes.data?.map(({ id }) => id) ?? [];
  const isClassMissing = classes.data !== undefined && chosen.classId !== null && !listedIds.includes(chosen.classId);
  const classId = (!isClassMissing && pickClassContext(listedIds, chosen.classId, getSelectedClassId())) || '';
  const students = useClassRoster(classId);
  const student = chosen.studentId ? students.data?.find(({ id }) => id === chosen.studentId) : students.data?.[0];
  const studentId = student?.id ?? '';
  /** The link that led here names a class or student who isn't there. The page says so, and shows no other instead. */
  const missing: 'CLASS' | 'STUDENT' | null = isClassMissing
    ? 'CLASS'
    : chosen.studentId && students.data && !student
      ? 'STUDENT'
      : null;

  const ledgerKey = ['growth', 'ledger', classId, studentId];
  const balances = useLoad(
    [...ledgerKey, 'balances'],
    (signal) => listGrowthBalances(classId, signal),
    student !== undefined,
  );
  const entries = useLoad(
    [...ledgerKey, 'entries'],
    (signal) => listGrowthTransactions(classId, studentId, signal),
    student !== undefined,
  );

  const queries = useQueryClient();
  /** The student whose ledger could not be read after something was reversed in it. */
  const [unreadId, setUnreadId] = useState('');
  const isUnread = unreadId !== '' && unreadId === studentId;

  type Failed = Pick<typeof balances, 'error' | 'isFetching'>;
  const errorOf = ({ error, isFetching }: Failed, fallback: string) =>
    error && !isFetching ? describeGrowthError(error, fallback) : '';
  const ledgerErrorOf = (load: Failed, fallback: string) => {
    const error = errorOf(load, isUnread ? '请稍后刷新。' : fallback);
    return error && isUnread ? `撤销已提交，但最新结果暂时无法读取。${error}` : error;
  };
  const problems = {
    rights: errorOf(rights, '成长授权信息暂时不可用。'),
    classes: errorOf(classes, '暂时无法读取班级信息。'),
    students: errorOf(students, '暂时无法读取学生名册。'),
    balances: ledgerErrorOf(balances, '暂时无法读取服务端余额。'),
    entries: ledgerErrorOf(entries, '暂时无法读取成长记录。'),
  };

  return {
    missing,
    classes: classes.data,
    currentClass: classes.data?.find(({ id }) => id === classId),
    chooseClass: (id: string) => setChosen({ classId: id, studentId: null }),
    /** As they are called in the list to choose from. */
    students: students.data && tellApart(students.data),
    student,
    chooseStudent: (id: string) => setChosen({ classId, studentId: id }),
    balance: balances.data?.find((row) => row.studentId === studentId),
    isBalanceLoading: balances.isFetching,
    entries: entries.data,
    problems,
    /** Not known, as long as the rights are not read. */
    canManage: rights.data,

    /** Reads the first thing that failed: what comes after it often failed for the same reason. */
    retry() {
      if (problems.rights || problems.classes) void Promise.all([rights.refetch(), classes.refetch()]);
      else if (problems.students) void students.refetch();
      else void Promise.all([problems.balances && balances.refetch(), problems.entries && entries.refetch()]);
    },
    /** Somebody else has changed it: what is shown stays until the answer. */
    refreshLedger: () => void queries.invalidateQueries({ queryKey: ledgerKey }),
    /** After a reversal nothing older is shown any more. True when the ledger could be read. */
    async readLedgerAgain() {
      setUnreadId(studentId);
      await queries.resetQueries({ queryKey: ledgerKey });
      const isRead = queries.getQueriesData({ queryKey: ledgerKey }).every(([, data]) => data !== undefined);
      if (isRead) setUnreadId('');
      return isRead;
    },
  };
}

export type StudentRecordPage = ReturnType<typeof useStudentRecord>;
