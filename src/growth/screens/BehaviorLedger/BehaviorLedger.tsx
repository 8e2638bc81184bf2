/*
 * Lays out the page on which one student's balances and growth entries are read and entries are
 * reversed. `useStudentRecord` is called once and its result is handed down whole, so the
 * selectors, the cards, the timeline and the error panel agree on the same class and student. A
 * choice in a selector goes back into that record, and the parts follow from it. When the linked
 * class or student isn't there, a panel takes the place of cards and timeline, while the selectors
 * stay usable.
 */
import { Link, useLocation } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { withClassId } from '#shell/navigation/route-links.ts';
import { GrowthTimeline } from './GrowthTimeline.tsx';
import { StudentBalanceCards } from './StudentBalanceCards.tsx';
import { type StudentRecordPage, useStudentRecord } from './use-student-record.ts';

/** A link to another student opens the page anew. */
export default function BehaviorRecordPage() {
  // The record copies class and student from the address into state only when it mounts. Without
  // the key, a link that changes just the query would leave the former student on the page.
  return <StudentRecord key={useLocation().search} />;
}

/**
 * Keyed by the values of `missing`, which is null when nothing is missing.
 */
const MISSING = {
  CLASS: { title: '没有找到这个班级', description: '班级可能已归档，或不在当前账号中。请在上方选择班级。' },
  STUDENT: { title: '这名学生不在本班在读名册', description: '可能已转班或归档。请在上方选择学生。' },
};

function StudentRecord() {
  const record = useStudentRecord();
  const { classes = [], student, problems, canManage, missing } = record;
  // Compared with false, because `canManage` is undefined until the rights are read and the hint
  // would otherwise appear during loading.
  const isReadOnly = canManage === false && !problems.classes;
  return (
    <PageShell
      header={
        <PageHeader
          kicker="成长"
          title="行为记录"
          description="按学生查看成长值与星粒记录；原记录不可修改，误操作通过冲正留痕。"
          actions={
            <>
              <PageClassSelect classes={classes} current={record.currentClass} onChange={record.chooseClass} />
              <StudentSelect record={record} />
            </>
          }
        />
      }
    >
      <Problems record={record} />
      {isReadOnly && (
        <p role="status" className="text-small max-md:px-4">
          当前账户没有成长管理权限，只能查看成长记录。
        </p>
      )}
      {missing && <StatusPanel {...MISSING[missing]} />}
      {!missing && <StudentBalanceCards record={record} />}
      <div className="grid items-start gap-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_320px]">
        {!missing && <GrowthTimeline key={student?.id} record={record} />}
        <Sheet className="text-small">
          <SheetPart className="border-t-0">
            <h2 className="font-semibold text-ink">规则由成长激励页维护</h2>
            <p>新增或停用评价规则请前往成长激励页；本页只查看与撤销登记。</p>
            <Link
              to={withClassId('/growth/rewards', record.currentClass?.id)}
              className={classNames(buttonLook('secondary', 'sm'), 'mt-3')}
            >
              前往成长激励
            </Link>
          </SheetPart>
          <SheetPart>
            <h2 className="font-semibold text-ink">按班级切换学生</h2>
            <p>上方选择器只显示该班级的在读学生；转班或归档后需要在名册页确认后再查看。</p>
          </SheetPart>
        </Sheet>
      </div>
    </PageShell>
  );
}

function StudentSelect({ record }: { record: StudentRecordPage }) {
  const { students, student, chooseStudent, problems } = record;
  const hasStudents = students !== undefined && students.length > 0;
  // Tells why no student is selected, and the order matters: a failed roster comes first, since
  // its list may be absent as well and would read as still loading. A missing class asks for a
  // choice, though there is no list to choose from yet.
  const unchosen = problems.students
    ? '学生名册加载失败，请重试'
    : hasStudents || record.missing === 'CLASS'
      ? '请选择学生'
      : students
        ? '暂无学生'
        : '正在加载学生…';
  return (
    <Select
      aria-label="选择学生"
      value={student?.id ?? ''}
      disabled={!hasStudents}
      onChange={(event) => chooseStudent(event.target.value)}
      className="min-w-32"
    >
      {!student && <option value="">{unchosen}</option>}
      {students?.map(({ id, fullName }) => (
        <option key={id} value={id}>
          {fullName}
        </option>
      ))}
    </Select>
  );
}

/** What could not be read, and a way to try again. */
function Problems({ record: { problems, isBalanceLoading, retry } }: { record: StudentRecordPage }) {
  // Several reads often fail with the same words, so the Set shows each text once; the filter
  // drops the empty strings of reads that did not fail.
  const text = [...new Set(Object.values(problems))].filter(Boolean).join(' ');
  if (!text) return null;
  return (
    <StatusPanel
      compact
      tone="error"
      title={text}
      action={
        <Button variant="secondary" size="sm" disabled={isBalanceLoading} onClick={retry}>
          重试
        </Button>
      }
    />
  );
}
