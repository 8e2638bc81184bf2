/*
 * Loads the events of one follow-up and draws the first ten as a timeline. Nothing is sorted here:
 * both the cut and the highlighted dot rely on the events arriving with the latest first.
 */
import { classNames } from '#core/kit/class-names.ts';
import { SidePanelPart } from '#core/kit/SidePanel.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { useLoad } from '#core/request/load.tsx';
import { listFollowupEvents } from '../../client/followups.ts';
import type { FollowupEvent } from '../../contract/followups.ts';
import { eventText, eventTime, eventTitle } from '../../model/followups.ts';

/**
 * Limits the drawing only. With 14 events the note in the heading says 14 while ten are listed.
 */
const MOST_SHOWN = 10;

/** What was done about it, the latest first. */
export function FollowupTimeline({ classId, followupId }: { classId: string | undefined; followupId: string }) {
  // The follow-up's id is part of the key, so the events of one item are not taken for those of
  // another.
  const load = useLoad(['followups', classId, 'events', followupId], (signal) =>
    listFollowupEvents(followupId, signal),
  );
  // The empty default lets the length be read while there is no data. The heading checks load.data
  // itself, so it does not claim 0 events before the answer is there.
  const { data: events = [], isError, isPending } = load;
  // Runs on each render, also without an error; its result is used only in the error branch, where
  // the title steps in for an empty description.
  const { description, title } = describeServiceError(load.error, '事件账本暂时不可用。');
  return (
    <SidePanelPart title="跟进记录" note={load.data && `${events.length} 条 · 按最近更新`}>
      {isError ? (
        <p role="alert" className="text-bad text-small">
          ⚠ {description || title}
        </p>
      ) : isPending ? (
        <p className="text-ink-3 text-small">正在读取事件账本…</p>
      ) : events.length === 0 ? (
        <p className="text-ink-3 text-small">暂无事件历史。</p>
      ) : (
        <ol className="ml-1 border-line-strong border-l border-dashed">
          {events.slice(0, MOST_SHOWN).map((event, index) => (
            <TimelineEvent key={event.id} event={event} isLatest={index === 0} />
          ))}
        </ol>
      )}
    </SidePanelPart>
  );
}

function TimelineEvent({ event, isLatest }: { event: FollowupEvent; isLatest: boolean }) {
  // An event without text keeps its title, tag and time but gets no empty paragraph.
  const text = eventText(event);
  return (
    <li className="relative py-2 pl-4">
      <span
        aria-hidden="true"
        className={classNames(
          'absolute top-4 -left-[5px] size-[9px] rounded-full border-2',
          isLatest ? 'border-primary bg-primary' : 'border-line-strong bg-sheet',
        )}
      />
      <p className="flex flex-wrap items-center gap-x-2">
        <span className="font-semibold text-ink">{eventTitle(event)}</span>
        <Tag>{event.eventType === 'NOTE' ? '进展记录' : '状态变化'}</Tag>
      </p>
      {text && <p className="whitespace-pre-wrap break-words text-ink">{text}</p>}
      <p className="text-ink-3 text-note">
        {eventTime(event)} · 操作人：{event.actorDisplayName}
      </p>
    </li>
  );
}
