/*
 * Draws the foldable timeline sheet of a student's page from the profile in the page context; it
 * requests nothing itself. While the profile isn't ready it renders nothing, and a timeline
 * section without usable data gives a status panel under the same heading. Otherwise the items are
 * listed in the order in which they came, each with its source, time, summary and a link to where
 * it stems from.
 */
import { Link } from 'react-router';
import { CollapsibleSection } from '#core/kit/CollapsibleSection.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { TimelineItem } from '../../../contract.ts';
import { describeSectionState } from '../../../model/profile-cards.ts';
import { formatProfileDateTime } from '../../../model/profile-texts.ts';
import { useStudentPage } from '../student-page.ts';

/**
 * Bounds only the number named in the summary line: with 3 items it says 3, with 12 it says 5. How
 * many are drawn depends on MOST_LISTED.
 */
const MOST_COUNTED = 5;
/**
 * Of 30 items the first 20 are drawn; the total in the summary line comes from the data and isn't
 * cut.
 */
const MOST_LISTED = 20;

/**
 * A source without an entry here is shown by its raw key.
 */
const TIMELINE_SOURCE_LABELS = new Map([
  ['grades', '成绩'],
  ['growth', '成长'],
  ['observations', '档案观察'],
  ['termComment', '期末评语'],
  ['followup', '事项跟进'],
]);

/** What happened lately, of all areas. Nothing stands there before it is known. */
export function Timeline({ className }: { className?: string }) {
  const { profile: load } = useStudentPage();
  if (load.kind !== 'ready') return null;
  const { studentId, timeline } = load.profile;
  // Both tests are needed, since a READY section may still come without data. Below this block the
  // data is certain to be there.
  if (timeline.state !== 'READY' || !timeline.data) {
    // The fallback covers a state for which no panel is described, so that there is still a tone
    // and a title to spread.
    const panel = describeSectionState(timeline.state, true) ?? { tone: 'error' as const, title: '时间线暂不可用' };
    return (
      <Sheet aria-label="学生档案时间线" className={className}>
        <SheetHead title="档案时间线" />
        <SheetPart>
          <StatusPanel compact mobileInline {...panel} />
        </SheetPart>
      </Sheet>
    );
  }
  const { items, total } = timeline.data;
  return (
    <Sheet aria-label="学生档案时间线" className={className}>
      <CollapsibleSection
        storageKey={`student-profile-timeline.${studentId}`}
        initiallyOpen={false}
        toggleLabel="展开或收起学生档案时间线"
        summary={
          <span className="flex flex-wrap items-baseline gap-x-3">
            <h2 className="font-semibold text-ink text-lead">档案时间线</h2>
            <span className="text-ink-3 text-note">
              最近 {Math.min(MOST_COUNTED, items.length)} 条来源事件 · 共 {total} 条
            </span>
          </span>
        }
      >
        <ol data-student-profile-timeline className="border-line border-t">
          {items.slice(0, MOST_LISTED).map((item) => (
            <Event key={item.id} item={item} />
          ))}
        </ol>
      </CollapsibleSection>
    </Sheet>
  );
}

function Event({ item: { source, title, summary, occurredAt, deepLink } }: { item: TimelineItem }) {
  return (
    <li className="flex items-start gap-4 border-line border-b px-5 py-2.5 last:border-b-0 max-md:px-4">
      <span className="w-16 shrink-0 pt-px">
        <StatusBadge>{TIMELINE_SOURCE_LABELS.get(source) ?? source}</StatusBadge>
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-baseline gap-x-3">
          <span className="text-ink">{title}</span>
          <span className="text-ink-3 text-note">{occurredAt ? formatProfileDateTime(occurredAt) : '时间待确认'}</span>
        </span>
        <span className="line-clamp-2 text-small">{summary}</span>
      </span>
      <Link to={deepLink} aria-label={`查看来源：${title}`} className="shrink-0 text-primary text-small">
        查看来源
      </Link>
    </li>
  );
}
