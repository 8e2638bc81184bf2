/*
 * Renders one chore as a row: its heading and status, its parts with their owners, and its latest
 * events beside them. It holds no state; verdicts on submitted parts go up through `onVerify`. The
 * chore and its parts draw their badges through the same `State`, and names are looked up in the
 * roster map passed in.
 */
import { Button } from '#core/kit/Button.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import type { ClassServiceTask, ServiceSubtask, SubtaskVerdict } from '../../contract/service-tasks.ts';
import { classmateName, describeServiceEvent, serviceStatusLabel } from '../../model/service-tasks.ts';

/**
 * Counted from the end of `events` and then reversed: of 8 events, those at indexes 7, 6, 5, 4 and
 * 3 are shown, in that order. The newest therefore comes first only if the caller passes them
 * oldest first.
 */
const SHOWN_EVENTS = 5;

/**
 * Built once for the module and shared by deadlines and event times. No time zone is given, so
 * instants appear in the browser's own. `format` throws on an invalid date, which is why a null
 * `dueAt` is sorted out before `timeText` is called.
 */
const time = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'short', timeStyle: 'short' });
const timeText = (instant: string) => time.format(new Date(instant));

/**
 * Serves chores and parts alike. A status missing here yields undefined, so its badge is still
 * drawn, but without a tone chosen by this table.
 */
const tones: Partial<Record<string, StatusBadgeTone>> = {
  PUBLISHED: 'info',
  COMPLETED: 'success',
  APPROVED: 'success',
  SUBMITTED: 'warning',
  REJECTED: 'danger',
};

/**
 * A status without a label shows nothing at all rather than its raw code.
 */
function State({ status }: { status: string }) {
  const label = serviceStatusLabel(status);
  return label ? <StatusBadge tone={tones[status]}>{label}</StatusBadge> : null;
}

/** A chore with its parts and what happened last. */
export function ServiceTaskRow({
  task,
  names,
  isVerifying,
  onVerify,
}: {
  task: ClassServiceTask;
  /** Of the roster, by id. */
  names: ReadonlyMap<string, string>;
  /**
   * Pauses the verdict buttons of all submitted parts in this row, not just those of the part
   * being judged.
   */
  isVerifying: boolean;
  /** Missing for whoever may only look. */
  onVerify?: (part: ServiceSubtask, verdict: SubtaskVerdict['status']) => void;
}) {
  const { title, description, dueAt, status, claimedByStudentId, subtasks, events } = task;
  // The roster lookup is made only when there is a claimer's id; without one the row says that
  // nobody has claimed the chore yet.
  const claimer = claimedByStudentId ? classmateName(names, claimedByStudentId) : '尚未认领';
  return (
    <SheetPart className="grid gap-x-8 gap-y-3 first:border-t-0 lg:grid-cols-[minmax(0,1fr)_20rem]">
      <article className="min-w-0">
        <div className="flex items-center gap-2">
          <h2 className="font-semibold text-ink text-lead wrap-anywhere">{title}</h2>
          <State status={status} />
        </div>
        {description && <p className="mt-0.5 whitespace-pre-line text-small wrap-anywhere">{description}</p>}
        <p className="mt-0.5 text-ink-3 text-note">
          {dueAt ? `截止 ${timeText(dueAt)}` : '未设置截止时间'} · 认领人：{claimer} · {subtasks.length} 个分包
        </p>
        {subtasks.length === 0 ? (
          <p className="mt-2 text-small">等待班干部拆分分包。</p>
        ) : (
          <ul className="mt-2">
            {subtasks.map((part) => (
              <li
                key={part.id}
                className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1 border-line border-t border-dashed py-1.5"
              >
                <div className="min-w-0 flex-1 basis-40">
                  <p className="text-ink wrap-anywhere">{part.title}</p>
                  <p className="text-ink-3 text-note">负责人：{ownerOf(part, names)}</p>
                </div>
                <State status={part.status} />
                {part.status === 'SUBMITTED' && onVerify && (
                  <div className="flex gap-2">
                    <Button
                      once
                      variant="secondary"
                      size="sm"
                      paused={isVerifying}
                      onClick={() => onVerify(part, 'APPROVED')}
                    >
                      通过
                    </Button>
                    <Button variant="ghost" size="sm" paused={isVerifying} onClick={() => onVerify(part, 'REJECTED')}>
                      退回
                    </Button>
                  </div>
                )}
              </li>
            ))}
          </ul>
        )}
      </article>
      {events.length > 0 && (
        <section className="min-w-0 lg:border-line-strong lg:border-l lg:border-dashed lg:pl-6">
          <h3 className="font-semibold text-small">操作记录</h3>
          <ol className="mt-1 flex flex-col gap-1.5 text-note">
            {events
              .slice(-SHOWN_EVENTS)
              .reverse()
              .map((event) => (
                <li key={event.id} className="wrap-anywhere">
                  {describeServiceEvent(event, subtasks, names)}{' '}
                  <time className="whitespace-nowrap text-ink-3">{timeText(event.createdAt)}</time>
                </li>
              ))}
          </ol>
        </section>
      )}
    </SheetPart>
  );
}

/**
 * The roster's name wins over the one carried by the part, and `||` also passes over empty names:
 * a roster name "A" beats an `ownerName` "B", and with neither the fallback text appears. Being a
 * const below the component is fine, because it is first called on rendering, after the module has
 * been evaluated.
 */
const ownerOf = ({ ownerName, ownerStudentId }: ServiceSubtask, names: ReadonlyMap<string, string>) =>
  names.get(ownerStudentId ?? '') || ownerName || '未找到';
