/*
 * Shows one check-in in full: key figures, a filter and search over the students, a card for each
 * match, and ways to copy, share or export the result. Rows and their loading state come from the
 * chain, while filter and search live here. Figures, export and the list of missing students use
 * all rows; the grid alone uses the filtered ones. A press on a card goes to chain.tick, and the
 * outcome returns as new rows.
 */
import { Check, Copy, Download, Share2, X } from 'lucide-react';
import { memo, useState } from 'react';
import { saveFile } from '#core/files/save-file.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { StateDot } from '#core/kit/Stamp.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { isAbortError } from '#core/request/errors.ts';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { padTwoDigits } from '#core/time/school-dates.ts';
import { useLatest } from '#core/use-latest.ts';
import type { CheckinTask, TaskSubmission } from '../../../contract/checkin.ts';
import {
  type ChainFilter,
  type ChainRow,
  chainCounts,
  chainFileName,
  chainModeLabels,
  chainStatusLabel,
  findChainRows,
  isChainOpen,
  takesTicks,
  whyNoTicks,
} from '../../../model/chain-rows.ts';
import { formatTaskTime } from '../../../model/task-labels.ts';
import { isSubmissionFilled } from '../../../model/task-submissions.ts';
import { StudentGrid, studentCell } from '../../../parts/StudentGrid.tsx';
import { useIsPast } from '../../../parts/use-is-past.ts';
import type { Say } from '../../../parts/use-message.ts';
import { chainFile, missingText, reminderText } from './chain-texts.ts';
import type { ChainCheckin } from './use-chain-checkin.ts';

const LEGEND = [
  { look: 'ring', label: '已完成' },
  { look: 'dotted', label: '待填写' },
  { look: 'half', label: '需修改' },
] as const;

/** Who has confirmed, who is missing, and what can be sent to the class. */
export function ChainDetail({
  chain,
  task,
  className,
  canManage,
  say,
}: {
  chain: ChainCheckin;
  task: CheckinTask;
  className: string;
  canManage: boolean;
  say: Say;
}) {
  // The rows are read by the shared hook, not here, so they can be empty while detail is still
  // loading or has failed; the render below tells these cases apart.
  const { rows, detail } = chain;
  const [filter, setFilter] = useState<ChainFilter>('ALL');
  const [search, setSearch] = useState('');
  const [, copy] = useCopied();
  // Counted over all rows before filtering, so the figures and tab counts don't move while the
  // teacher searches.
  const counts = chainCounts(rows);
  const isOpen = isChainOpen(task);
  // The hook stands left of && so that it runs on each render; behind allowLateSubmission it would
  // be called conditionally, which React forbids. A task past its due date that allows late
  // submissions is not too late.
  const isTooLate = useIsPast(task.dueAt) && !task.allowLateSubmission;
  // Both are needed: the right to manage the class and a task that takes ticks. Each card adds its
  // own condition on top, since approved submissions stay locked.
  const mayTick = canManage && takesTicks(task);
  // The cards are memoised, and a handler with a new identity on each render would redraw the
  // whole grid after a single tick.
  const onTick = useLatest(chain.tick);
  const shown = findChainRows(rows, filter, search);
  const modeLabel = chainModeLabels[task.mode]?.label ?? '打卡';

  async function copyMissing() {
    // Taken from all rows, so a search typed into the box doesn't shorten the list that goes to
    // the class.
    const missing = missingText(task, rows);
    if (!missing) return say('good', '当前没有待填写学生。');
    // Success is reported only after the copy has been confirmed, as the browser may refuse access
    // to the clipboard.
    if (await copy(missing.text)) say('good', `已复制 ${missing.count} 位未完成学生，可直接粘贴到班级群提醒。`);
    else say('bad', '复制失败，请检查浏览器剪贴板权限。');
  }

  async function share() {
    const text = reminderText(task);
    try {
      // Not every browser offers navigator.share, hence the check. Without it the text goes to the
      // clipboard, and a failed copy returns early so that the success message below isn't shown.
      if (typeof navigator.share === 'function') await navigator.share({ title: task.name, text });
      else if (!(await copy(text))) return say('bad', '复制失败，请检查浏览器剪贴板权限。');
      say('good', '打卡提醒已准备好，可直接发送到班级群。');
    } catch (error) {
      if (!isAbortError(error)) say('bad', '分享失败，请稍后重试。'); // an abort: the teacher thought better of it
    }
  }

  function exportRows() {
    // Writes all rows, whatever filter or search is active at the moment.
    saveFile(chainFile(rows), chainFileName(task.name));
    say('good', '打卡结果已导出，可用 Excel 或 WPS 打开。');
  }

  return (
    <Sheet aria-label="打卡详情">
      <header className="flex flex-wrap items-start gap-x-3 gap-y-2 px-5 py-3 max-md:px-4">
        <div className="min-w-60 flex-1">
          <p className="text-ink-3 text-note">
            {className} · {modeLabel}
          </p>
          <h3 className="flex flex-wrap items-center gap-x-2 font-semibold text-ink text-lead">
            <span className="min-w-0 break-words">{task.name}</span>
            <StatusBadge tone={isOpen ? 'success' : 'muted'}>{chainStatusLabel(task)}</StatusBadge>
          </h3>
          <p className="text-note">
            截止 {formatTaskTime(task.dueAt)} · {whatToDo(task, isTooLate)}
          </p>
        </div>
        <div className="flex flex-wrap gap-2 max-md:order-last">
          {counts.PENDING > 0 && (
            <Button variant="secondary" onClick={() => void copyMissing()}>
              <Copy />
              复制未完成名单
            </Button>
          )}
          <Button variant="secondary" disabled={rows.length === 0} onClick={exportRows}>
            <Download />
            导出
          </Button>
          {isOpen && !isTooLate && (
            <Button variant="secondary" onClick={() => void share()}>
              <Share2 />
              分享提醒
            </Button>
          )}
        </div>
        <IconButton label="关闭打卡详情" onClick={chain.close}>
          <X />
        </IconButton>
      </header>

      <div className="grid grid-cols-4 overflow-hidden border-line border-t max-md:grid-cols-2">
        <Figure label="已完成" value={counts.COMPLETED} />
        <Figure label="待填写" value={counts.PENDING} />
        <Figure label="需修改" value={counts.EXCEPTION} />
        <Figure label="完成率" value={counts.completionRate} unit="%" />
      </div>

      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 border-line border-t px-5 pt-1 max-md:px-4">
        <Tabs
          ariaLabel="打卡结果筛选"
          className="border-b-0"
          tabs={[
            { value: 'ALL', label: '全部', count: counts.ALL },
            { value: 'PENDING', label: '未完成', count: counts.PENDING },
            { value: 'COMPLETED', label: '已完成', count: counts.COMPLETED },
            { value: 'EXCEPTION', label: '需修改', count: counts.EXCEPTION },
          ]}
          value={filter}
          onChange={setFilter}
        />
        <SearchBox
          value={search}
          onChange={setSearch}
          aria-label="搜索学生"
          placeholder="搜索姓名、学号或序号"
          className="w-60 max-md:mb-2 max-md:w-full"
        />
      </div>

      {detail.isError ? (
        <SheetPart>
          <ServiceErrorPanel
            compact
            error={detail.error}
            fallbackMessage="暂时无法读取打卡名单"
            onRetry={detail.refetch}
          />
        </SheetPart>
      ) : shown.length === 0 ? (
        <SheetPart role="status" className="py-8 text-center text-ink-3">
          {detail.isLoading ? '正在读取学生名单…' : '没有匹配的学生记录。'}
        </SheetPart>
      ) : (
        <StudentGrid label="打卡名单">
          {shown.map((row) => (
            <ChainCard
              key={row.submission.studentId}
              number={row.number}
              submission={row.submission}
              mayTick={mayTick}
              onTick={onTick}
            />
          ))}
        </StudentGrid>
      )}
      <footer className="flex flex-wrap justify-between gap-x-4 border-line border-t px-5 py-2.5 text-note max-md:px-4">
        <span>{whyNoTicks(task)}</span>
        <span className="flex flex-wrap items-center gap-x-4">
          {LEGEND.map(({ look, label }) => (
            <span key={label} className="inline-flex items-center gap-1.5">
              <StateDot look={look} />
              {label}
            </span>
          ))}
          <span className="text-ink-3">共 {counts.ALL} 位有效学生 · 名册自动同步</span>
        </span>
      </footer>
    </Sheet>
  );
}

/** `isTooLate`: the students can't hand in any more; the teacher goes on entering who has confirmed. */
function whatToDo(task: CheckinTask, isTooLate: boolean): string {
  if (isChainOpen(task)) {
    // Checked before isTooLate, because here the teacher does the recording. An open ONE_CLICK
    // task past its due date still asks for ticks, while one the students fill in themselves reads
    // as closed.
    if (task.mode === 'ONE_CLICK') return '点击卡片登记或撤销';
    return isTooLate ? '已截止，不再接收提交。' : '等待学生提交，老师可查看实时进度';
  }
  // Reached when the task isn't open. Anything other than NOT_STARTED is described as ended.
  return task.status === 'NOT_STARTED' ? '打卡尚未开始，暂不能登记。' : '打卡已结束，名单仅供查看';
}

/**
 * Takes number and submission as separate props, so memo compares these two directly and a rebuilt
 * row object around them doesn't cause a redraw.
 */
const ChainCard = memo(function ChainCard({
  number,
  submission,
  mayTick,
  onTick,
}: ChainRow & { mayTick: boolean; onTick: (row: TaskSubmission) => void }) {
  const isFilled = isSubmissionFilled(submission);
  // Kept apart from isFilled, which decides the tick mark and the pressed state; this one adds the
  // exclamation mark and the warning colours.
  const mustCorrect = submission.status === 'REVISION_REQUIRED';
  // Locks the card even for a teacher who may tick, so an approved submission can't be withdrawn
  // by a press.
  const isApproved = submission.status === 'APPROVED';
  // Uses || rather than ??, so a name that is blank after trimming also falls back to the
  // placeholder.
  const name = submission.student?.name?.trim() || '待匹配';
  // The first match wins, so the more specific states come first: a submission that is filled but
  // has status REVISION_REQUIRED reads as needing correction, not as filled. Screen readers get
  // the full wording for an approved one, while the card itself shows a shorter label.
  const state = isApproved ? '已审核，不可撤销' : mustCorrect ? '需修改' : isFilled ? '已填写' : '待填写';
  return (
    <button
      type="button"
      disabled={!mayTick || isApproved}
      aria-pressed={isFilled}
      aria-label={`${number}号，${name}，${state}`}
      onClick={() => onTick(submission)}
      className={classNames(
        studentCell,
        'py-1.5 text-left enabled:hover:bg-sunken focus-visible:-outline-offset-2',
        isFilled && 'bg-good-soft/50',
        mustCorrect && 'bg-warn-soft',
      )}
    >
      <span className="flex items-center justify-between text-dialog text-ink-2">
        {padTwoDigits(number)}
        {isFilled && <Check className="size-4 text-good" />}
        {mustCorrect && <span className="font-semibold text-warn">!</span>}
      </span>
      <span className="kit-name self-start text-ink text-small">{name}</span>
      {/* Cut at its beginning, which the whole class shares. */}
      <span className="truncate text-left text-ink-3 text-note [direction:rtl]">
        <bdi>{submission.student?.studentNo?.trim() || '—'}</bdi>
      </span>
      <span className={classNames('text-note', mustCorrect ? 'text-warn' : isFilled ? 'text-good' : 'text-ink-3')}>
        {isApproved ? '已审核' : state}
      </span>
    </button>
  );
});
