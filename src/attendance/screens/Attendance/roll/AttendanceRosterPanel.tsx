/*
 * Shows the roll as a seating plan or as a table, with the switch between them, a button that
 * marks everyone present and a line on pending changes. The rows and the marking belong to the
 * roll; the panel holds the chosen view and gives both views the same cell props. The busy and
 * changed flags travel through RollStateProvider instead. On a phone the button moves out of the
 * header and into the view, in place of the line on changes.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { Yabao } from '#core/kit/Yabao.tsx';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { useSeatGrid } from '#seating/parts/use-seat-grid.ts';
import { SEATS_LABEL, TABLE_LABEL } from '#seating/parts/view-labels.tsx';
import { type AttendanceRow, isAway } from '../../../model/attendance-row.ts';
import { shortSessionLabel } from '../../../model/attendance-sessions.ts';
import type { RollCall } from '../use-roll-call.ts';
import { RollTable } from './RollTable.tsx';
import { RollStateProvider } from './roll-state.ts';
import { SeatingRollCall } from './SeatingRollCall.tsx';
import { useShownRows } from './use-shown-rows.ts';

/**
 * The const assertion keeps the values as literals, so that they fit the type of the view state.
 */
const attendanceViewOptions = [
  { value: 'seating', label: SEATS_LABEL },
  { value: 'table', label: TABLE_LABEL },
] as const;

/** The roll itself, as the room or as a list. */
export function AttendanceRosterPanel({
  roll,
  showClubBadges,
  openVoidDialog,
}: {
  roll: RollCall;
  showClubBadges: boolean;
  openVoidDialog: (row: AttendanceRow) => void;
}) {
  const { rows, changedCount, isHistory, isBusy, mayMark } = roll;
  const [view, setView] = useState<'seating' | 'table'>('seating');
  useSeatGrid(roll.classId); // asked for beside the students, not after them
  // Called here and not inside RollTable, so that whatever the hook keeps outlasts a switch to the
  // seating plan and back.
  const list = useShownRows(rows);
  // The object is kept through renders that touch neither value, such as a switch of view, so
  // these do not re-render the readers of the context.
  const state = useMemo(() => ({ hasChanges: changedCount > 0, isBusy }), [changedCount, isBusy]);
  const cell = { canEdit: mayMark, showClubBadges, mark: roll.mark, openVoidDialog };

  const isPhone = usePhone();
  const { currentClass } = usePageClass();
  const views = (
    <Segmented
      ariaLabel="点名视图"
      options={attendanceViewOptions}
      value={view}
      onChange={setView}
      className="max-md:w-full"
    />
  );
  // For a past session this is false, which React renders as nothing, so it can stand in either
  // slot unchecked. every() is true for an empty list, so the button is also disabled while there
  // are no rows.
  const allPresent = !isHistory && (
    <Button
      variant={isPhone ? 'ghost' : 'secondary'}
      disabled={!mayMark || isBusy || rows.every(isAway)}
      onClick={roll.markAllPresent}
    >
      全部设为正常
    </Button>
  );
  const title = isHistory ? '历史考勤记录' : '学生考勤记录';

  return (
    <Sheet>
      {isPhone ? (
        <header className="px-4 pt-2">
          <h2 className="sr-only">{title}</h2>
          {views}
        </header>
      ) : (
        <SheetHead
          kicker={
            <>
              {isHistory ? '历史场次' : '本场点名'}
              <span className="hidden print:inline">
                {` · ${currentClass?.name} · ${roll.date} ${shortSessionLabel(roll.sessionKey)}`}
              </span>
            </>
          }
          title={title}
        >
          {views}
          {allPresent}
        </SheetHead>
      )}
      <RollStateProvider value={state}>
        {rows.length === 0 ? (
          <NoRows roll={roll} />
        ) : view === 'seating' ? (
          <SeatingRollCall classId={roll.classId} rows={rows} {...cell}>
            {isPhone ? allPresent : <StateOfRoll roll={roll} />}
          </SeatingRollCall>
        ) : (
          <RollTable list={list} {...cell}>
            {isPhone ? allPresent : <StateOfRoll roll={roll} />}
          </RollTable>
        )}
      </RollStateProvider>
    </Sheet>
  );
}

/**
 * A past session returns before the count is looked at, as its roll cannot be changed here.
 */
function StateOfRoll({ roll: { isHistory, changedCount } }: { roll: RollCall }) {
  if (isHistory) return <p>显示该场次提交时的状态；历史场次不能在这里修改。</p>;
  return (
    <p>
      {changedCount > 0 ? (
        <strong className="font-semibold text-ink">有 {changedCount} 名学生待暂存。</strong>
      ) : (
        '当前没有未暂存修改。'
      )}
      <span className="text-ink-3"> · 打开页面或切换视图不会创建考勤记录。</span>
    </p>
  );
}

/**
 * Explains why there are no rows. The order matters: the closing text would claim a class without
 * students while the roll is still loading, not yet called or not yet chosen. A problem changes
 * only the mood and wording here; its cause is told by RollProblemPanel.
 */
function NoRows({ roll }: { roll: RollCall }) {
  if (roll.isLoading) {
    return (
      <div className="px-5 pb-4 max-md:px-4">
        <ListSkeleton rows={5} />
      </div>
    );
  }
  if (roll.isUncalled) return <Empty mood="sleep">本场还没有点名。</Empty>;
  // Here no roll has been asked for yet, so the text says what to fill in.
  if (!roll.isReady) return <Empty mood="look">填写场次名称并加载后，就可以点名。</Empty>;
  return (
    <Empty mood={roll.problem ? 'worry' : 'sleep'}>
      {roll.problem ? '暂时没有可显示的考勤数据。' : '当前班级暂无可记录的学生。'}
      <br />
      不会使用模拟学生或模拟考勤数据。
    </Empty>
  );
}

/**
 * The status role lets screen readers announce the text when one explanation gives way to another.
 */
function Empty({ mood, children }: { mood: 'look' | 'sleep' | 'worry'; children: ReactNode }) {
  return (
    <div role="status" className="flex flex-col items-center gap-2 px-5 pt-2 pb-8 text-center text-small">
      <Yabao mood={mood} />
      <p>{children}</p>
    </div>
  );
}
