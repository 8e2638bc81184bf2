/*
 * Shows one student's count for the behavior looked at, and offers to revoke or register one. The
 * dialog holds no data of its own: it is drawn from the page object, and each change goes through
 * persistBehaviorStats, after which the new state comes back down the same way. Counts, lateness
 * sources, follow-ups and history are separate parts that pick their student out of that shared
 * state. What rests on the saved records waits until they are read, so that an unread record
 * doesn't look like an empty one.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import type { BehaviorEvent } from '../../contract/behavior-stats.ts';
import { type BehaviorCountMap, countBehavior, LATENESS } from '../../model/behavior-counts.ts';
import { excludeRegistration, isExcluded, netBehaviorCount, revokeOneCount } from '../../model/behavior-stats.ts';
import { followUpLabels, nextTier, rulePeriodWords, viewPeriodWords } from './behavior-words.ts';
import { DialogMessage } from './DialogMessage.tsx';
import type { BehaviorPage } from './use-behavior-page.ts';

/**
 * Both limits only shorten what is drawn: with 7 follow-ups made as 1 to 7, the list shows 7, 6,
 * 5, 4, 3.
 */
const MOST_FOLLOWUPS = 5;
const MOST_EVENTS = 30;

/** They are kept in the order in which they were made. */
const newest = <Item,>(items: readonly Item[], most: number): Item[] => items.slice(-most).reverse();

/** One student: where the count comes from, what followed from it, and what was registered when. */
export function StudentDetailDialog({
  page,
  studentId,
  isOpen,
  onClose,
  onRegister,
}: {
  page: BehaviorPage;
  studentId: string;
  isOpen: boolean;
  onClose: () => void;
  onRegister: (studentId: string) => void;
}) {
  const { lines, view, behavior, behaviorIndex, state, lateMarks, document } = page;
  // The id may match no line, for instance before the roster is there. Then student and counts are
  // undefined, the title falls back to a general one and the count is null.
  const { student, counts } = lines.find((line) => line.student.id === studentId) ?? {};
  // Null means not read and shows as a dash, which also pauses the revoke button; 0 is a real
  // count. Each line's counts follow the order of the page's behaviors, so behaviorIndex fits
  // them.
  const count = counts?.[behaviorIndex] ?? null;
  const isLateness = behavior.id === LATENESS.id;
  const source = isLateness ? ' · 迟到统计包含考勤同步次数，原始考勤不由此处更改' : '';

  function revoke() {
    // Only the day view.date is asked, although the dialog shows the count of the whole period.
    // With 3 in the week but none on that date, this says so and saves nothing.
    if (netBehaviorCount(state, lateMarks, [view.date], studentId, behavior) === 0) {
      return document.say(`${behavior.name} · 当前没有可撤销的记录`);
    }
    const count = { studentId, behaviorId: behavior.id, date: view.date };
    // The change is a function because persistBehaviorStats applies it to the state it holds when
    // it begins to save, with what is typed in the follow-ups. It reports a failed save itself, so
    // the promise is not awaited.
    void document.persistBehaviorStats((latest) => revokeOneCount(latest, count));
  }

  return (
    <Dialog
      open={isOpen}
      onClose={onClose}
      title={student ? nameBesideNumber(student) : '学生详情'}
      description={`${student?.studentNo || '学生行为观察记录'} · ${viewPeriodWords[view.period]}累计${source}`}
      footer={
        <>
          <Button once variant="secondary" paused={!document.canWrite || count === null} onClick={revoke}>
            撤销统计中的一次
          </Button>
          <Button paused={!document.isRead} onClick={() => onRegister(studentId)}>
            登记一次
          </Button>
        </>
      }
    >
      <p className="font-semibold text-ink text-lead">
        {behavior.name}：{count ?? '—'} 次
      </p>
      {isLateness && <LatenessSources page={page} studentId={studentId} />}
      {document.isRead && (
        <>
          <StudentFollowUps page={page} studentId={studentId} />
          <StudentHistory page={page} studentId={studentId} />
        </>
      )}
      <DialogMessage document={document} />
    </Dialog>
  );
}

interface PartProps {
  page: BehaviorPage;
  studentId: string;
}

function LatenessSources({ page, studentId }: PartProps) {
  const { state, lateMarks, isRollRead, viewDays, lines, rule, document } = page;
  // Counts one source at a time over the days looked at. Roll calls and saved records are read
  // apart, so one figure can stand while another is still a dash.
  const countIn = (counts: BehaviorCountMap, isRead: boolean) =>
    isRead ? countBehavior(counts, viewDays, studentId, LATENESS) : '—';
  // This count covers the days of the rule, not the days looked at. With a monthly rule and the
  // view on a single day it can be higher than the sources above add up to. It is null until both
  // records and roll calls are read.
  const lateCount = lines.find(({ student }) => student.id === studentId)?.lateCount ?? null;
  return (
    <div className="mt-1 text-note">
      <p>
        来源拆分：考勤同步 {countIn(lateMarks, isRollRead)} 次 · 手工登记 {countIn(state.records, document.isRead)} 次 ·
        排除计数 {countIn(state.revoked, document.isRead)} 次；排除不删除原考勤。
      </p>
      {lateCount !== null && (
        <p>
          {rulePeriodWords[rule.period]}迟到 {lateCount} 次 · 预警第 {rule.warningAt} 次 · 下一档{' '}
          {nextTier(rule, lateCount)?.count ?? '暂无'}
        </p>
      )}
    </div>
  );
}

/**
 * Takes the student's follow-ups of every period and status, not only those of the days looked at.
 * Measures and review dates typed but not yet saved show here too, since state already contains
 * them.
 */
function StudentFollowUps({ page: { state }, studentId }: PartProps) {
  const items = state.followups.filter((item) => item.studentId === studentId);
  return (
    <section className="mt-4">
      <h3 className="font-semibold text-ink text-small">跟进状态</h3>
      {items.length === 0 && <p className="mt-1 text-ink-3 text-small">暂无跟进事项。</p>}
      <ul className="mt-1 text-small">
        {newest(items, MOST_FOLLOWUPS).map(({ id, periodKey, count, status, reviewDate, measure }) => (
          <li key={id} className="py-0.5">
            {periodKey} · 第 {count} 次 · {followUpLabels[status]}
            {reviewDate && ` · 复查 ${reviewDate}`}
            {measure && ` · ${measure}`}
          </li>
        ))}
      </ul>
    </section>
  );
}

function StudentHistory({ page, studentId }: PartProps) {
  const { state, behavior, viewDays } = page;
  const events = state.events.filter((event) => event.studentId === studentId);
  // The events listed are of all behaviors and dates, but this asks only about the behavior and
  // days looked at. It serves the empty list: a count without any event is explained as coming
  // from older totals.
  const hasOlderCounts = countBehavior(state.records, viewDays, studentId, behavior) > 0;
  return (
    <section className="mt-4">
      <h3 className="font-semibold text-ink text-small">记录历史</h3>
      {events.length === 0 && (
        <p className="mt-1 text-ink-3 text-small">
          {hasOlderCounts ? '该时间范围的数据来自历史汇总，没有逐条登记说明。' : '当前还没有逐条行为记录。'}
        </p>
      )}
      {events.length > 0 && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: so that it scrolls by keyboard
        <ul tabIndex={0} aria-label="记录历史" className="mt-1 max-h-64 divide-y divide-line overflow-y-auto">
          {newest(events, MOST_EVENTS).map((event) => (
            <HistoryEntry key={event.id} page={page} event={event} />
          ))}
        </ul>
      )}
    </section>
  );
}

function HistoryEntry({ page: { behaviors, state, document }, event }: { page: BehaviorPage; event: BehaviorEvent }) {
  // An excluded registration keeps its line, with the button paused. Events that have a kind are
  // shown as exclusions and get no button at all.
  const isOut = isExcluded(state, event.id);
  // Where the behavior is no longer among those of the class, its id stands in for the name.
  const name = behaviors.find(({ id }) => id === event.behaviorId)?.name ?? event.behaviorId;
  const remark = event.note || event.reason;
  return (
    <li className="flex items-center gap-3 py-2 text-small">
      <div className="min-w-0 flex-1">
        <p className="text-ink">
          {name} · {event.kind ? '已排除计数' : '手工登记'}
        </p>
        <p className="text-ink-3 text-note">
          {event.date} · {event.amount} 次
        </p>
        {remark && <p className="text-note">{remark}</p>}
      </div>
      {!event.kind && (
        <Button
          variant="ghost"
          size="sm"
          paused={isOut || !document.canWrite}
          onClick={() => document.persistBehaviorStats((latest) => excludeRegistration(latest, event.id))}
        >
          {isOut ? '已排除' : '排除此条计数'}
        </Button>
      )}
    </li>
  );
}
