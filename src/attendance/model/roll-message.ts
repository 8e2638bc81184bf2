/*
 * Turns a called roll into the plain text that is sent to a group. All values that a line could
 * need are worked out first, from the counts and the names by status. The teacher's chosen fields
 * then pick among them and set the order of the lines.
 */
import { tellApart } from '#roster/model/student-names.ts';
import type { NotificationWebhookConfig } from '#shell/preferences/model/notifications.ts';
import { webhookAttendanceFieldLabels } from '#shell/preferences/model/notifications.ts';
import { type AttendanceRow, isLeftOut } from './attendance-row.ts';
import { attendanceSessionOptions } from './attendance-sessions.ts';
import type { MarkableStatus } from './attendance-status.ts';
import { countAttendanceStatuses } from './attendance-status.ts';

type Content = Pick<NotificationWebhookConfig, 'attendanceFields' | 'attendanceCustomText'>;

interface CalledRoll {
  className: string;
  date: string;
  sessionKey: string;
  rows: readonly Pick<AttendanceRow, 'status' | 'fullName' | 'studentNo' | 'enrollmentStatus'>[];
}

/** What a group reads of a roll: a line for each part that the teacher has chosen. */
export function rollMessage(
  { attendanceFields, attendanceCustomText }: Content,
  { className, date, sessionKey, rows }: CalledRoll,
): string {
  const counts = countAttendanceStatuses(rows);
  // The whole roll goes through `tellApart` before the filter, so a name can be told from that of
  // a student with another status. Where nobody has the wanted status, the line reads 无.
  const namesOf = (wanted: MarkableStatus) =>
    tellApart(rows, 'LAST_DIGITS')
      .filter(({ status }) => status === wanted)
      .map(({ fullName }) => fullName)
      .join('、') || '无';
  // A session that is not among the options is shown by its key.
  const session = attendanceSessionOptions.find(({ value }) => value === sessionKey)?.label ?? sessionKey;
  // The `satisfies` clause asks for a number under the lower-case name of each markable status, so
  // a new status fails the type check until it has its value here.
  const values = {
    customText: attendanceCustomText,
    date,
    session: `${className} ${session}`, // the group may hear of several classes
    total: rows.filter((row) => !isLeftOut(row)).length - counts.VOID,
    present: counts.PRESENT,
    late: counts.LATE,
    leave: counts.LEAVE,
    absent: counts.ABSENT,
    lateStudents: namesOf('LATE'),
    leaveStudents: namesOf('LEAVE'),
    absentStudents: namesOf('ABSENT'),
  } satisfies Record<string, unknown> & Record<Lowercase<MarkableStatus>, number>;
  // The teacher's own text stands without a label. Other fields read as label, colon and value,
  // and no chosen fields give an empty string.
  return attendanceFields
    .map((field) =>
      field === 'customText' ? values.customText : `${webhookAttendanceFieldLabels[field]}：${values[field]}`,
    )
    .join('\n');
}
