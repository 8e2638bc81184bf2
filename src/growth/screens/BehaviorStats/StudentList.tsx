/*
 * Lists the students of a class with their count for the behavior looked at, and lets the teacher
 * search, filter, choose and register. The page's lines are first put in ranking order, then cut
 * down by filter and search, and each one left becomes a row. Search and filter live in the page's
 * view and are changed through page.change; the selection belongs to the parent and comes back
 * through onSelect. Nothing is saved here: the buttons only call the parent with one student or
 * for the whole selection.
 */
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Loaded } from '#core/request/load.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { sortByCountDesc } from '../../model/behavior-stats.ts';
import { BehaviorCountDots } from './BehaviorCountDots.tsx';
import { nextTier, rulePeriodWords } from './behavior-words.ts';
import type { BehaviorPage, BehaviorView, StudentLine } from './use-behavior-page.ts';

const FILTERS: Record<BehaviorView['filter'], string> = {
  all: '全部学生',
  near: '迟到临近预警',
  followup: '待处理/复查',
  observing: '观察中',
};

/**
 * Decides from the rule and the follow-ups whether a line stays. The near filter has no upper end:
 * with a warning at 3, a student with 2 is left out, while those with 3 or 8 both pass. An unread
 * lateCount never passes.
 */
function passesFilter({ view: { filter }, rule, state }: BehaviorPage, { student, lateCount }: StudentLine): boolean {
  if (filter === 'all') return true;
  if (filter === 'near') return rule.active && lateCount !== null && lateCount >= rule.warningAt;
  // Completed follow-ups belong to neither group. One matching item is enough, so a student with
  // several follow-ups can appear under both filters.
  const statuses = filter === 'observing' ? ['observing'] : ['pending', 'confirmed', 'review'];
  return state.followups.some(({ studentId, status }) => studentId === student.id && statuses.includes(status));
}

interface StudentActions {
  onRegister: (studentId: string) => void;
  onShow: (studentId: string) => void;
}

export function StudentList({
  page,
  selectedIds,
  onSelect,
  onRegisterSelected,
  ...actions
}: StudentActions & {
  page: BehaviorPage;
  /** In the order in which they were chosen. */
  selectedIds: readonly string[];
  /**
   * Receives the whole new selection, not the one id that changed. Searching or filtering doesn't
   * call it, so a chosen student whose row disappears still counts in the batch button.
   */
  onSelect: (studentIds: string[]) => void;
  onRegisterSelected: () => void;
}) {
  const { roster, view, change, lines, behaviors, rankingId, document } = page;
  // Without a ranking, or with one whose behavior is gone, this is -1 and the lines keep the order
  // of the roster.
  const rankingIndex = behaviors.findIndex(({ id }) => id === rankingId);
  const ordered = rankingIndex < 0 ? lines : sortByCountDesc(lines, ({ counts }) => counts[rankingIndex]);
  const shown = ordered.filter((line) => passesFilter(page, line) && matchesStudentQuery(line.student, view.search));
  /** Every filter asks for what lies in the records, the first of them for the roll calls too. */
  const isUnknown = view.filter !== 'all' && !(document.isRead && (view.filter !== 'near' || page.isRollRead));
  // Takes the place of "no match" when the filter's data was not read. For the near filter without
  // roll calls, every lateCount is null and the list comes out empty, which must not read as
  // nobody being late.
  const unknown = page.isReading ? '正在读取行为记录…' : '行为记录没有读到。';
  // Adding goes to the end and removing leaves the rest in place, which keeps the order of choice:
  // from a, b, tapping c gives a, b, c, and tapping a gives b.
  const toggle = (id: string) =>
    onSelect(selectedIds.includes(id) ? selectedIds.filter((other) => other !== id) : [...selectedIds, id]);

  return (
    <>
      <SheetPart className="@container flex flex-wrap items-center gap-2 py-2.5">
        <SearchBox
          aria-label="搜索学生"
          placeholder="搜索姓名或学号"
          value={view.search}
          onChange={(search) => change({ search })}
          className="w-50 max-md:grow"
        />
        <Select
          aria-label="筛选学生"
          value={view.filter}
          onChange={(event) => change({ filter: event.target.value as BehaviorView['filter'] })}
          className="w-36 max-md:order-1"
        >
          {Object.entries(FILTERS).map(([value, label]) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Select>
        <span className="text-ink-3 text-note">
          {isUnknown || !roster.data ? '—' : shown.length} / {roster.data ? lines.length : '—'} 名学生
        </span>
        <span className="ml-auto text-ink-3 text-note @max-[50rem]:hidden">姓名查看 · 勾选后批量登记</span>
        <Button
          variant={selectedIds.length > 0 ? 'primary' : 'secondary'}
          disabled={selectedIds.length === 0 || !document.canWrite}
          onClick={onRegisterSelected}
          className="@max-[50rem]:ml-auto max-md:order-1"
        >
          批量登记{selectedIds.length > 0 && ` · ${selectedIds.length}人`}
        </Button>
      </SheetPart>
      <Loaded
        load={roster}
        name="学生名册"
        skeleton={
          <SheetPart>
            <ListSkeleton rows={8} />
          </SheetPart>
        }
        empty={<Nobody>当前班级暂无学生。</Nobody>}
      >
        {() =>
          shown.length === 0 ? (
            <Nobody>{isUnknown ? unknown : '没有匹配的学生。'}</Nobody>
          ) : (
            <ul className="kit-rows">
              {shown.map((line, index) => (
                <StudentRow
                  key={line.student.id}
                  page={page}
                  line={line}
                  position={index + 1}
                  isSelected={selectedIds.includes(line.student.id)}
                  onToggle={() => toggle(line.student.id)}
                  {...actions}
                />
              ))}
            </ul>
          )
        }
      </Loaded>
    </>
  );
}

const Nobody = ({ children }: { children: string }) => (
  <SheetPart>
    <StatusPanel compact title={children} />
  </SheetPart>
);

/**
 * Draws one student. The name opens the details and the button registers, both by student id, so a
 * row needs to know nothing of the dialogs behind them.
 */
function StudentRow({
  page,
  line: { student, counts, lateCount },
  position,
  isSelected,
  onToggle,
  onRegister,
  onShow,
}: StudentActions & {
  page: BehaviorPage;
  line: StudentLine;
  /**
   * Place among the rows shown, counted from 1 after filter and search. Students with equal counts
   * still get different numbers.
   */
  position: number;
  isSelected: boolean;
  onToggle: () => void;
}) {
  const { id, fullName, studentNo, gender } = student;
  // A count of 0 is printed as 0 but gets a dash instead of a position; null gets a dash for both
  // and leaves out the dots as well.
  const count = counts[page.behaviorIndex] ?? null;
  const hint = latenessHint(page, lateCount);
  return (
    <li
      data-selected={isSelected || undefined}
      className="flex min-h-14 items-center gap-3 border-line border-t px-5 py-2 hover:bg-sunken data-selected:bg-primary-soft max-md:px-4"
    >
      {page.rankingId && <span className="w-6 shrink-0 text-center text-ink-3">{count ? position : '—'}</span>}
      <Checkbox aria-label={`选择${fullName}`} checked={isSelected} onChange={onToggle} />
      <StudentAvatar studentId={id} studentName={fullName} gender={gender} className="size-9 shrink-0" />
      <div className="min-w-0 flex-1">
        <button type="button" onClick={() => onShow(id)} className="block max-w-full text-left hover:text-primary">
          <span className="kit-name font-semibold text-ink">{nameBesideNumber({ fullName, studentNo })}</span>
          <span className="block truncate text-ink-3 text-note">{studentNo || '暂无学号'} · 查看详情</span>
        </button>
        {hint && <p className="text-note text-warn">{hint}</p>}
      </div>
      <span className="w-28 shrink-0 max-md:hidden">{count !== null && <BehaviorCountDots count={count} />}</span>
      <span className="w-7 shrink-0 text-right font-semibold text-ink text-lead">{count ?? '—'}</span>
      <Button variant="secondary" size="sm" disabled={!page.document.canWrite} onClick={() => onRegister(id)}>
        登记
      </Button>
    </li>
  );
}

/** How far it is to the next tier, where the list shows the period that the rule counts. */
function latenessHint({ rule, view }: BehaviorPage, lateCount: number | null): string {
  // Unread lateness gives no hint. The empty string makes the row leave out its paragraph.
  if (lateCount === null) return '';
  const tier = nextTier(rule, lateCount);
  // With a warning at 3 and tiers at 5 and 8, a count of 2 gives nothing, 3 names the 5th time, 5
  // already names the 8th, and 8 gives nothing because no tier is left. A view of a single day
  // never matches, as no rule has that period.
  if (!rule.active || rule.period !== view.period || lateCount < rule.warningAt || !tier) return '';
  return `${rulePeriodWords[rule.period]}迟到 ${lateCount} 次 · 第 ${tier.count} 次进入跟进`;
}
