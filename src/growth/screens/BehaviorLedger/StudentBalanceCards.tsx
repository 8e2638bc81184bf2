/*
 * Shows who the student is and what both balances are, with a dash for what isn't known.
 */
import { CountUp } from '#core/kit/CountUp.tsx';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import type { StudentRecordPage } from './use-student-record.ts';

/** The student's name and number, with the balances of 成长值 and 星粒. */
export function StudentBalanceCards({ record }: { record: StudentRecordPage }) {
  const { student, balance, problems } = record;
  return (
    <FigureGrid columns={3}>
      <Figure label="当前学生" value={student?.fullName ?? '—'}>
        学号 {student?.studentNo || '—'}
      </Figure>
      <Figure label="成长值" value={<BalanceValue record={record} value={balance?.growthValueBalance} />}>
        {problems.balances ? '暂时无法读取' : '班级账本'}
      </Figure>
      <Figure label="星粒" value={<BalanceValue record={record} value={balance?.beanBalance} />}>
        {problems.balances ? '暂时无法读取' : '可用于班级商城兑换'}
      </Figure>
    </FigureGrid>
  );
}

function BalanceValue({ record, value }: { record: StudentRecordPage; value: number | undefined }) {
  // Tested first, so a repeated read also shows the dots instead of the former number or error.
  if (record.isBalanceLoading) return '…';
  // Only undefined gives the dash, as 0 is a real balance. After a failed read, a number still
  // held from before is hidden too.
  return value === undefined || record.problems.balances ? '—' : <CountUp value={value} />;
}
