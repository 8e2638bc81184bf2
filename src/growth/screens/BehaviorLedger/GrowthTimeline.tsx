/*
 * Shows the ledger entries of one student and lets a permitted user reverse them. The entries come
 * from the record; `useReversal` holds which entry is asked about and the reason typed for it.
 * Pressing the button on an entry sets the target, which opens the dialog, and confirming sends
 * the reversal and has the ledger read again. The new reversal then arrives as an entry of its
 * own, and from it the original is marked as reversed.
 */
import { Minus, Plus, Undo2 } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { GrowthTransaction } from '../../contract/growth-ledger.ts';
import { GrowthReasonDialog } from '../../parts/GrowthReasonDialog.tsx';
import { useReversal } from './use-reversal.ts';
import type { StudentRecordPage } from './use-student-record.ts';

/** What a student was praised and reminded for, newest first. Nothing goes away: what was wrong is reversed. */
export function GrowthTimeline({ record }: { record: StudentRecordPage }) {
  const { entries, problems, canManage, student } = record;
  const reversal = useReversal(record);
  // The target alone decides whether the dialog is open. While it is, an error is shown inside it;
  // once it is cancelled, the same error appears in the head of the sheet.
  const isDialogOpen = reversal.target !== null;
  const missing = problems.entries || problems.students;
  // A read error silences the status line, so that it does not claim loading or success beside the
  // alert. The success of a reversal goes before the number of entries and stays until the next
  // one is prepared.
  const notice = missing ? '' : reversal.isDone ? '已撤销这条成长登记。' : noticeOf(record);
  // An entry doesn't know that it was reversed; the reversal points back at it. If a loaded entry
  // has `reversalOfId` 7, the entry with `evaluationId` 7 gets the badge and loses its button.
  const reversedIds = new Set(entries?.map(({ reversalOfId }) => reversalOfId));

  return (
    <Sheet aria-labelledby="growth-timeline">
      <SheetHead
        title={<span id="growth-timeline">行为时间线</span>}
        description={
          <>
            <span role="status">{notice}</span>
            {missing && <Alert>{missing}</Alert>}
            {!isDialogOpen && reversal.error && <Alert>{reversal.error}</Alert>}
          </>
        }
      />
      {!missing && student && !entries && (
        <SheetPart>
          <ListSkeleton rows={6} />
        </SheetPart>
      )}
      {entries?.length === 0 && !missing && (
        <SheetPart>
          <StatusPanel title="这名学生还没有行为记录。" compact />
        </SheetPart>
      )}
      <ol>
        {entries?.map((entry) => (
          <TimelineEntry
            key={entry.evaluationId}
            entry={entry}
            isReversed={reversedIds.has(entry.evaluationId)}
            isTarget={entry === reversal.target}
            onReverse={canManage ? () => reversal.prepare(entry) : undefined}
          />
        ))}
      </ol>
      <GrowthReasonDialog
        open={isDialogOpen}
        title="确认撤销成长登记"
        description="撤销不会删除原记录，而是追加一条反向记录。"
        submitLabel="确认撤销"
        reason={reversal.reason}
        busy={reversal.isBusy}
        error={reversal.error}
        onOpenChange={reversal.cancel}
        onReasonChange={reversal.setReason}
        onConfirm={reversal.confirm}
      />
    </Sheet>
  );
}

/**
 * Goes from the outside in: without a class or a student the entries are not requested at all, so
 * testing them first would leave the text at loading forever.
 */
function noticeOf({ classes, students, entries }: StudentRecordPage): string {
  if (classes?.length === 0) return '当前账号暂无可用班级。组织班级请联系管理员分配，个人班级可自行创建。';
  if (students?.length === 0) return '这个班级还没有学生。';
  if (!entries) return '正在读取行为记录…';
  return entries.length > 0 ? `已加载 ${entries.length} 条记录。` : '这名学生还没有成长记录。';
}

const Alert = ({ children }: { children: string }) => (
  <span role="alert" className="block text-bad">
    ⚠ {children}
  </span>
);

/**
 * A negative number brings its own sign, so 3 becomes +3, -2 stays -2 and 0 becomes +0.
 */
const signed = (delta: number) => (delta >= 0 ? `+${delta}` : String(delta));

function TimelineEntry({
  entry,
  isReversed,
  isTarget,
  onReverse,
}: {
  entry: GrowthTransaction;
  isReversed: boolean;
  /**
   * True while this entry is the one the dialog asks about, which disables its button.
   */
  isTarget: boolean;
  /**
   * Left out when the user may not manage points, and then the button column goes too. With it,
   * the column is kept even on entries that can't be reversed, so that the figures stay aligned.
   */
  onReverse?: () => void;
}) {
  const { growthValueDelta, beanDelta, occurredAt, reason } = entry;
  const isReversal = entry.type === 'REVERSAL';
  // One negative delta is enough to make it a loss: +2 with -1 is shown with a minus, while 0 with
  // 0 counts as a gain. Reversals ignore this and get a neutral look, whatever their signs.
  const isGain = growthValueDelta >= 0 && beanDelta >= 0;
  const tone = isReversal ? 'text-ink-3' : isGain ? 'text-good' : 'text-bad';
  const Mark = isReversal ? Undo2 : isGain ? Plus : Minus;
  return (
    <li className="flex min-h-14 items-center gap-3 border-line border-t px-5 py-2.5 max-md:px-4">
      <Mark aria-hidden="true" className={classNames('shrink-0', tone)} />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1 font-semibold text-ink">
          {isReversal ? '撤销登记' : entry.ruleName}
          {entry.targetMode === 'GROUP' && <StatusBadge>小组</StatusBadge>}
          {isReversed && <StatusBadge tone="warning">已撤销</StatusBadge>}
        </p>
        <p className="text-note">
          {occurredAt.slice(0, 16).replace('T', ' ') || '—'}
          {reason && ` · ${reason}`}
        </p>
      </div>
      <p className={classNames('shrink-0 text-right', tone)}>
        <span className="block font-semibold">{signed(growthValueDelta)} 成长值</span>
        <span className="block text-note">{signed(beanDelta)} 星粒</span>
      </p>
      {onReverse && (
        <span className="w-18 shrink-0 text-right max-md:w-auto">
          {!isReversal && !isReversed && (
            <Button variant="ghost" size="sm" disabled={isTarget} onClick={onReverse}>
              {isTarget ? '撤销中…' : '撤销'}
            </Button>
          )}
        </span>
      )}
    </li>
  );
}
