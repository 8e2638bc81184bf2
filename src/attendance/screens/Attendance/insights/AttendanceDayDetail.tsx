/*
 * Shows one past day: a ring with its health score, the counts of each exception, and below them
 * the students concerned. The figures come from the day handed in and appear at once, while the
 * names come from a query with its own failed, ready and waiting states. Once these are loaded,
 * RollsOfDay works out the session tabs and SessionExceptions prints the names by status. Choosing
 * a session tab also tells the parent through onOpenSession.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { ProgressRing } from '#core/kit/Progress.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { messageOf } from '#core/request/errors.ts';
import type { AttendanceException, AttendanceHealthDay } from '../../../contract/insights.ts';
import { groupAttendanceExceptions } from '../../../model/attendance-exceptions.ts';
import { attendanceHealthColor } from '../../../model/attendance-health.ts';
import { compareSessions, shortSessionLabel } from '../../../model/attendance-sessions.ts';
import { anyException, countedExceptions, exceptionTones, listedExceptions } from '../../../model/attendance-status.ts';
import { ExceptionLine, withRemark } from './ExceptionLine.tsx';

/**
 * What the query yields for the lower half. The sessions may be empty although there are
 * exceptions; RollsOfDay then takes its tabs from the exceptions.
 */
interface DayRolls {
  exceptions: AttendanceException[];
  sessions: string[];
}

/**
 * Tab value of the day's summary. It shares one list with the session keys, so it must differ from
 * each of them.
 */
const DAILY = 'daily';

/** One day of the past: how well the class came, and who did not, session by session. */
export function AttendanceDayDetail({
  day,
  load,
  onOpenSession,
}: {
  day: AttendanceHealthDay;
  /**
   * Its failure is tested before its data, so a failed reload shows the retry button even if
   * earlier names are still held.
   */
  load: UseQueryResult<DayRolls>;
  onOpenSession: (sessionKey: string) => void;
}) {
  const { date, healthScore, healthIndex, expectedCount } = day;
  return (
    <div className="mt-4 border-line border-t pt-4">
      <div className="flex items-center gap-4">
        <div role="img" aria-label={`${date} 健康指数 ${healthScore}`}>
          <ProgressRing percent={healthScore} label="健康指数" color={attendanceHealthColor(healthScore)}>
            <p className="font-semibold text-figure text-ink">{healthScore}</p>
            <p className="text-note">健康指数</p>
          </ProgressRing>
        </div>
        <div className="min-w-0">
          <h3 className="font-semibold text-ink">{date} 考勤健康</h3>
          <p className="text-note">
            应到 {expectedCount} 人 · 异常权重指数 {healthIndex.toFixed(2)}
          </p>
          <p className="mt-1.5 flex flex-wrap gap-1">
            {countedExceptions(day).map(({ status, label, count }) => (
              <StatusBadge key={status} tone={exceptionTones[status]}>
                {label} {count}
              </StatusBadge>
            ))}
          </p>
        </div>
      </div>
      <div className="mt-3">
        {load.isError ? (
          <div className="flex items-center justify-between gap-3">
            <p role="alert">{messageOf(load.error, '异常情况加载失败，请稍后重试。')}</p>
            <Button
              variant="secondary"
              size="sm"
              loading={load.isFetching}
              loadingText="重试中…"
              onClick={() => load.refetch()}
            >
              重试
            </Button>
          </div>
        ) : load.data ? (
          <RollsOfDay date={date} {...load.data} onOpenSession={onOpenSession} />
        ) : (
          <p role="status">正在加载 {date} 的异常情况…</p>
        )}
      </div>
    </div>
  );
}

function RollsOfDay({
  date,
  exceptions,
  sessions,
  onOpenSession,
}: DayRolls & { date: string; onOpenSession: (sessionKey: string) => void }) {
  const [tab, setTab] = useState(DAILY);
  // Distinct trimmed keys that carry an exception. A blank key stays in as an empty string, so
  // that its exceptions still appear in the summary.
  const marked = [...new Set(exceptions.map(({ sessionKey }) => sessionKey.trim()))];
  // Submitted sessions take precedence; only without them do the keys of the exceptions stand in,
  // less the blank one. With no sessions and exceptions under ' am ', 'am' and '', marked is
  // ['am', ''] and listed is ['am']. The spread copies the list because sort works in place and
  // the array belongs to the query's data.
  const listed = (sessions.length > 0 ? [...sessions] : marked.filter(Boolean)).sort(compareSessions);
  // A reload may drop the session that was picked; the summary is then shown without an effect to
  // reset the state.
  const shown = listed.includes(tab) ? tab : DAILY;
  // Trims the key just as marked does, so ' am ' is found under 'am', and an empty string finds
  // the exceptions without a session.
  const exceptionsOf = (session: string) => exceptions.filter(({ sessionKey }) => sessionKey.trim() === session);

  return (
    <>
      {listed.length > 0 && (
        <Tabs
          ariaLabel={`${date}考勤场次`}
          tabs={[DAILY, ...listed].map((value) => ({
            value,
            label: value === DAILY ? '当日汇总' : shortSessionLabel(value),
          }))}
          value={shown}
          onChange={(next) => {
            setTab(next);
            // The summary stands for no single session, so there is no roll to open for it.
            if (next !== DAILY) onOpenSession(next);
          }}
          className="mb-3"
        />
      )}
      {shown !== DAILY ? (
        <SessionExceptions
          label={`${shortSessionLabel(shown)}异常情况`}
          rows={exceptionsOf(shown)}
          empty={`该场次没有${anyException}记录。`}
        />
      ) : listed.length + marked.length === 0 ? (
        <p>当天没有已提交场次。</p>
      ) : (
        <ul aria-label="当日异常情况" className="flex flex-col gap-3">
          {[...new Set([...listed, ...marked])].sort(compareSessions).map((session) => {
            // The list joins listed and marked, so a session without a tab keeps its names here. A
            // blank key is falsy and is labelled by way of 'unknown'.
            const label = shortSessionLabel(session || 'unknown');
            return (
              <li key={session} aria-label={`${label}异常情况`}>
                <h4 className="font-semibold text-ink text-note">{label}</h4>
                <SessionExceptions rows={exceptionsOf(session)} empty="本场暂无异常情况。" />
              </li>
            );
          })}
        </ul>
      )}
    </>
  );
}

function SessionExceptions({
  rows,
  empty,
  label,
}: {
  rows: readonly AttendanceException[];
  empty: ReactNode;
  /**
   * Left out in the summary, where a heading and the list item already name the session.
   */
  label?: string;
}) {
  if (rows.length === 0) return <p className="text-ink-3">{empty}</p>;
  // Indexed by status, so that the order of the lines follows listedExceptions and not the
  // grouping.
  const groups = new Map(groupAttendanceExceptions(rows).map((group) => [group.status, group]));
  return (
    <ul aria-label={label} className="mt-1 flex flex-col gap-2">
      {listedExceptions.map((status) => {
        const group = groups.get(status);
        // Covers both a status missing from the groups and a group without rows; neither gets a
        // line.
        if (!group?.rows.length) return null;
        return (
          <ExceptionLine key={status} status={status} label={group.label}>
            {group.rows.map(({ fullName, note }) => withRemark(fullName, note.trim())).join('、')}
          </ExceptionLine>
        );
      })}
    </ul>
  );
}
