/*
 * Frames the roster: title and count, search, the switch of views, and below them the list for
 * phones, the table for wider screens, or a word on why nobody is shown. Search, view and column
 * filters all go through cockpit.filter, and the students come back through cockpit.students. A
 * class with nobody in it and no filter set gets its own sheet that offers ways to add students. A
 * failed press on a homework dot is reported at the foot.
 */
import { FileInput, UserPlus } from 'lucide-react';
import { Link } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { Yabao } from '#core/kit/Yabao.tsx';
import type { RosterOverview } from '../../../contract/roster-overview.ts';
import { useStudentAvatars } from '../../../parts/student-avatar/use-student-avatar.ts';
import { ATTENDANCE_FILTER, ColumnFilterMenu, HOMEWORK_FILTER } from './ColumnFilterMenu.tsx';
import { useHomeworkOfClass } from './RecentHomework.tsx';
import { HomeworkLegend } from './RecentHomeworkDots.tsx';
import { RosterList } from './RosterList.tsx';
import { RosterTable } from './RosterTable.tsx';
import type { StudentActions } from './RowActions.tsx';
import type { Cockpit } from './use-cockpit.ts';

/**
 * The values go into the query as its view. 'ARCHIVED' also widens the table's last column and
 * changes the words for an empty result.
 */
const VIEWS = [
  { value: 'ALL', label: '全部' },
  { value: 'ATTENTION', label: '待关注' },
  { value: 'ARCHIVED', label: '已归档' },
] as const;

/** What a class without students offers. The ways to add some are absent for who may not change its members. */
export interface EmptyClassProps {
  /** Somebody was archived here, and can be found. */
  hasArchived: boolean;
  /**
   * Without this handler the empty class shows no import button.
   */
  onRequestImport?: () => void;
  onRequestManualAdd?: () => void;
}

export function RosterSheet({
  cockpit,
  overview,
  actions,
  hasArchived,
  ...waysToAdd
}: EmptyClassProps & { cockpit: Cockpit; overview: RosterOverview; actions: StudentActions }) {
  const { filter, students } = cockpit;
  // Given the loaded students and not those left by the search, so typing does not change what is
  // asked for. It stands above the early return because hooks must run in the same order on each
  // render.
  useStudentAvatars(overview.students);
  const { search, query } = filter;
  const isPhone = usePhone();
  const { total } = overview.pagination;
  // While a search is typed the count is that of the students shown, otherwise the total of the
  // query. With a total of 48 and three matches it reads 3; a search of spaces alone counts as
  // none and leaves 48.
  const count = `${search.trim() ? students.length : total} 名学生`;

  // Built once for both sheets below; the one for an empty class shows it only if somebody is
  // archived.
  const views = (
    <Segmented
      ariaLabel="名册视图"
      options={VIEWS}
      value={query.view}
      onChange={(view) => filter.change({ view })}
      className="max-md:w-full"
    />
  );

  // A total of 0 means an empty class only when no filter is set. With one set, the full sheet
  // stays, so that the search and the filters remain within reach to be undone.
  if (total === 0 && !filter.isFiltered) {
    return (
      <Sheet>
        <SheetHead title="学生名册" count={count}>
          {hasArchived && views}
        </SheetHead>
        <EmptyClass classId={cockpit.classId} {...waysToAdd} />
      </Sheet>
    );
  }
  // The note on missing roll calls asks for at least one student first, since every() is true for
  // an empty list and the note would then stand above an empty result. The two filter menus appear
  // here only on phones; on wider screens they are heads of the table's columns.
  return (
    <Sheet>
      <SheetHead
        kicker={<span className="hidden print:inline">{overview.className}</span>}
        title="学生名册"
        count={count}
      >
        <SearchBox
          value={search}
          onChange={filter.setSearch}
          placeholder="搜索姓名、学号或首字母"
          className="w-60 max-md:w-full md:@max-xl:w-28"
        />
        {views}
      </SheetHead>
      <div className="flex flex-wrap items-center justify-end gap-x-4 px-5 pb-2 text-note max-md:justify-start max-md:px-4">
        {students.length > 0 && students.every(({ attendanceState }) => attendanceState === 'EMPTY') && (
          <p className="mr-auto max-md:w-full">最近 7 天没有点名，暂无出勤记录。</p>
        )}
        {isPhone && (
          <>
            <span>筛选</span>
            <ColumnFilterMenu
              label="出勤"
              value={query.attendance}
              options={ATTENDANCE_FILTER}
              onChange={(attendance) => filter.change({ attendance })}
            />
            <ColumnFilterMenu
              label="作业完成率"
              value={query.homework}
              options={HOMEWORK_FILTER}
              onChange={(homework) => filter.change({ homework })}
            />
          </>
        )}
        <span>近5次作业状态</span>
        <HomeworkLegend />
      </div>
      {students.length === 0 ? (
        <NobodyFound filter={filter} />
      ) : isPhone ? (
        <RosterList cockpit={cockpit} actions={actions} />
      ) : (
        <RosterTable cockpit={cockpit} actions={actions} />
      )}
      <HomeworkMessage />
    </Sheet>
  );
}

/** What a press on a dot led to, when it failed. */
function HomeworkMessage() {
  // Rendered only while there is a message, and as an alert, so that a screen reader speaks it
  // when it appears. As a part of its own it can follow the homework context without drawing the
  // list again.
  const { message } = useHomeworkOfClass();
  if (!message) return null;
  return (
    <p role="alert" className="border-line border-t px-5 py-2 text-bad text-small max-md:px-4">
      {message}
    </p>
  );
}

function EmptyClass({
  classId,
  onRequestImport,
  onRequestManualAdd,
}: Omit<EmptyClassProps, 'hasArchived'> & { classId: string }) {
  // Shared by the button and the link below, so both forms of adding by hand look alike.
  const addByHand = (
    <>
      <UserPlus />
      手动添加
    </>
  );
  return (
    <div className="flex flex-col items-center px-5 pt-6 pb-10 text-center">
      <Yabao mood="sleep" />
      <p className="mt-3 font-semibold text-ink text-lead">还没有学生，快来添加吧！</p>
      <p className="text-small">导入学生名单，即刻开始考勤、作业与成长管理。</p>
      <div className="mt-4 flex flex-wrap justify-center gap-2">
        {onRequestImport && (
          <Button onClick={onRequestImport}>
            <FileInput />
            导入名册
          </Button>
        )}
        {onRequestManualAdd ? (
          <Button variant="secondary" onClick={onRequestManualAdd}>
            {addByHand}
          </Button>
        ) : (
          <Link to={`/onboarding?classId=${classId}&step=roster`} className={buttonLook('secondary')}>
            {addByHand}
          </Link>
        )}
      </div>
    </div>
  );
}

function NobodyFound({ filter }: { filter: Cockpit['filter'] }) {
  // Spaces alone do not count as a search. With the archive in view and nothing typed, the words
  // speak of an empty archive; once a name is typed there, they speak of no match. The button to
  // clear is offered only while something is filtered.
  const isArchiveEmpty = filter.query.view === 'ARCHIVED' && filter.search.trim() === '';
  return (
    <StatusPanel
      compact
      mobileInline
      title={isArchiveEmpty ? '没有已归档学生' : '没有符合条件的学生'}
      description={isArchiveEmpty ? '归档的学生会显示在这里。' : '请调整搜索词或筛选条件。'}
      className="m-5 mt-0 max-md:m-4"
      action={
        filter.isFiltered && (
          <Button variant="secondary" size="sm" onClick={filter.clearFilters}>
            清除筛选
          </Button>
        )
      }
    />
  );
}
