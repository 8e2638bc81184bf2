import { Stamp } from '#core/kit/Stamp.tsx';
import type { AttendanceStatus } from '../model/attendance-status.ts';

const STAMPS = {
  PRESENT: { tone: 'good', text: '正' },
  LATE: { tone: 'warn', text: '迟' },
  LEAVE: { tone: 'info', text: '假' },
  ABSENT: { tone: 'bad', text: '缺' },
  VOID: { tone: 'void', text: '废' },
} as const satisfies Record<Exclude<AttendanceStatus, 'UNKNOWN'>, object>;

/** A mark in one character, beside words that say the same; nothing as long as there is none. */
export function AttendanceStamp({
  status,
  quiet,
  className,
}: {
  status: AttendanceStatus;
  quiet?: boolean;
  className?: string;
}) {
  if (status === 'UNKNOWN') return null;
  const { tone, text } = STAMPS[status];
  return (
    <span aria-hidden="true" className="contents">
      <Stamp tone={tone} quiet={quiet} className={className}>
        {text}
      </Stamp>
    </span>
  );
}
