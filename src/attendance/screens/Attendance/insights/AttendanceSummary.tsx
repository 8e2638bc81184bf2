/*
 * Draws the figures of the roll being marked, in two frames around one card. WideSummary shows the
 * card outright, while NarrowSummary folds it behind a line with the rate and the counts. Both
 * receive a finished RollSummary, so nothing is counted anew here; only the exceptions are grouped
 * by status to list the names. Status counts take their colour from COUNT_TONES, the ring takes
 * its own from rateColor.
 */
import { CollapsibleSection } from '#core/kit/CollapsibleSection.tsx';
import { CountUp } from '#core/kit/CountUp.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { ProgressRing } from '#core/kit/Progress.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { groupAttendanceExceptions } from '../../../model/attendance-exceptions.ts';
import { type AttendanceRow, attendanceNoteOrEnrollmentLabel } from '../../../model/attendance-row.ts';
import { attendanceStatusOptions, listedExceptions, type MarkableStatus } from '../../../model/attendance-status.ts';
import type { RollSummary } from '../../../model/roll-summary.ts';
import { ExceptionLine, withRemark } from './ExceptionLine.tsx';

/**
 * Keyed by the whole of MarkableStatus, so a status added to that type does not compile until it
 * has a tone here. The class names are written out because Tailwind finds them by scanning the
 * source text.
 */
const COUNT_TONES: Record<MarkableStatus, string> = {
  PRESENT: 'text-ink',
  LATE: 'text-warn',
  LEAVE: 'text-info',
  ABSENT: 'text-bad',
};

/**
 * Takes a percentage. Each bound belongs to the better band: 79 is bad, 80 and 89 are a warning,
 * 90 is primary.
 */
function rateColor(rate: number): string {
  if (rate < 80) return 'var(--color-bad)';
  return rate < 90 ? 'var(--color-warn)' : 'var(--color-primary)';
}

/** The roll on screen in figures, while it is being marked. */
export function WideSummary({ summary, className }: { summary: RollSummary; className: string }) {
  return (
    <Sheet className={className}>
      <SheetHead title="本场实时">
        <StatusBadge>实时汇总</StatusBadge>
      </SheetHead>
      <AttendanceSummaryCard summary={summary} />
    </Sheet>
  );
}

/** The same in one line, where there is no room beside the roll; it opens to the whole. */
export function NarrowSummary({
  summary,
  changedCount,
  accountId,
  className,
}: {
  summary: RollSummary;
  /**
   * Left out of the line at zero. On narrow screens the text is hidden from sight but stays
   * readable to screen readers.
   */
  changedCount: number;
  /**
   * Becomes part of the storage key, so that accounts using one browser do not share it; null
   * falls under 'attendance-summary.unknown'.
   */
  accountId: string | null;
  className: string;
}) {
  // The line lists each status option, even at zero, but tones only those above zero: with 28
  // present and 0 late, the late figure keeps the colour of the text around it.
  const { rate, counts } = summary;
  return (
    <Sheet className={className}>
      <CollapsibleSection
        storageKey={`attendance-summary.${accountId ?? 'unknown'}`}
        initiallyOpen={false}
        toggleLabel="展开或收起考勤汇总"
        summary={
          <p className="flex flex-wrap items-baseline gap-x-4 text-small">
            <span>
              出勤率 <CountUp value={rate} suffix="%" className="font-semibold text-ink text-lead" />
            </span>
            <span>
              {attendanceStatusOptions.map(({ value, label }, index) => (
                <span key={value}>
                  {index > 0 && ' · '}
                  <span className={counts[value] > 0 ? COUNT_TONES[value] : undefined}>
                    {label} {counts[value]}
                  </span>
                </span>
              ))}
            </span>
            {changedCount > 0 && <span className="text-warn max-md:sr-only">待暂存 {changedCount}</span>}
          </p>
        }
      >
        <AttendanceSummaryCard summary={summary} />
      </CollapsibleSection>
    </Sheet>
  );
}

/**
 * The body common to both frames: the ring, the head counts, a grid of statuses and the names. The
 * dashed lines of the grid are worked out from the index for two columns: even cells get a right
 * border and the first two a bottom border. With four options, cells 0 and 2 border right and
 * cells 0 and 1 border below; a third row would need the second rule widened.
 */
function AttendanceSummaryCard({ summary }: { summary: RollSummary }) {
  const { rate, present, expected, total, counts, exceptions } = summary;
  return (
    <>
      <div className="flex items-center gap-4 px-5 pb-4 max-md:px-4">
        <ProgressRing percent={rate} label="出勤率" color={rateColor(rate)}>
          <p className="font-semibold text-figure text-ink">
            <CountUp value={rate} />
            <span className="font-normal text-ink-3 text-note">%</span>
          </p>
          <p className="text-note">出勤率</p>
        </ProgressRing>
        <p className="text-small">
          <span className="block">
            实到 <CountUp value={present} className="font-semibold text-figure text-ink" />
          </span>
          / 应到 <CountUp value={expected} /> / 共 <CountUp value={total} /> 人
        </p>
      </div>
      <dl className="grid grid-cols-2 border-line border-t">
        {attendanceStatusOptions.map(({ value, label }, index) => (
          <div
            key={value}
            className={classNames(
              'flex justify-between border-line-strong border-dashed px-5 py-2.5 max-md:px-4',
              index % 2 === 0 && 'border-r',
              index < 2 && 'border-b',
            )}
          >
            <dt>{label}</dt>
            <dd className={classNames('font-semibold text-lead', counts[value] > 0 && COUNT_TONES[value])}>
              <CountUp value={counts[value]} />
            </dd>
          </div>
        ))}
      </dl>
      <ExceptionStudents rows={exceptions} />
    </>
  );
}

/**
 * The number beside the heading counts the rows as handed in, while the list shows one line for
 * each status that has students. Each name carries the remark chosen from its note and enrolment
 * status.
 */
function ExceptionStudents({ rows }: { rows: readonly AttendanceRow[] }) {
  // Empty groups are dropped before the length is tested, so a result of only empty groups leads
  // to the placeholder text and not to an empty list.
  const groups = groupAttendanceExceptions(rows, listedExceptions).filter((group) => group.rows.length > 0);
  return (
    <SheetPart className="py-3">
      <h3 className="flex items-baseline justify-between font-semibold text-ink text-small">
        异常情况
        <span className="font-normal text-ink-3 text-note">{rows.length} 人</span>
      </h3>
      {groups.length === 0 ? (
        <p className="mt-1 text-ink-3 text-small">本场暂无异常情况。</p>
      ) : (
        <ul aria-label="本场异常情况" className="mt-2 flex max-h-60 flex-col gap-2 overflow-y-auto">
          {groups.map((group) => (
            <ExceptionLine key={group.status} status={group.status} label={group.label}>
              {group.rows
                .map(({ fullName, note, enrollmentStatus }) =>
                  withRemark(fullName, attendanceNoteOrEnrollmentLabel(note, enrollmentStatus)),
                )
                .join('、')}
            </ExceptionLine>
          ))}
        </ul>
      )}
    </SheetPart>
  );
}
