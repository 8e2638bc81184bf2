/*
 * Draws one student as a line of the roll, as a table row on wide screens and as a list item on
 * phones. Both are put together from the same status select, note field and void button, which
 * send their edits through the actions in the props. These controls read useRollState themselves,
 * so a change of that context redraws them without redrawing the memoized row around them. The
 * only state kept here is whether a phone row stands open.
 */
import { ChevronDown } from 'lucide-react';
import { memo, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { LimitedInput } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { LONGEST_ATTENDANCE_NOTE } from '../../../contract.ts';
import { type AttendanceRow, isAway, isNotablyChanged } from '../../../model/attendance-row.ts';
import {
  type AttendanceStatus,
  attendanceCellStatusLabel,
  attendanceStatusOptions,
  isException,
  isMarkable,
} from '../../../model/attendance-status.ts';
import { AttendanceStamp } from '../../../parts/AttendanceStamp.tsx';
import { ClubTagChips } from './ClubTagChips.tsx';
import { HAS_LEFT } from './MarkCard.tsx';
import { type RollActions, useRollState } from './roll-state.ts';

export interface RollRowProps extends RollActions {
  row: AttendanceRow;
  /** Where the index of letters leads. */
  anchorId: string | undefined;
  /**
   * Not enough by itself: the controls also ask useRollState, which can refuse a single row, such
   * as a closed one.
   */
  canEdit: boolean;
  showClubBadges: boolean;
}

export const TableRow = memo(function TableRow({ anchorId, showClubBadges, ...line }: RollRowProps) {
  const { studentId, fullName, gender, studentNo, status, version, clubTags } = line.row;
  const isVoid = status === 'VOID';
  // `data-changed` is left out rather than false, since React would print "false" and a selector
  // on the bare attribute would still match.
  return (
    <tr
      id={anchorId}
      data-changed={isNotablyChanged(line.row) || undefined}
      className={classNames('scroll-mt-[calc(var(--top-bar)+2.25rem)]', isVoid && 'opacity-60')}
    >
      <th scope="row">
        <span className="flex items-center gap-2">
          <StudentAvatar
            studentId={studentId}
            studentName={fullName}
            gender={gender}
            className="size-7 shrink-0 rounded-full"
          />
          <span className="kit-name">{fullName}</span>
          {line.row.hasLeft && <StatusBadge>{HAS_LEFT}</StatusBadge>}
          {showClubBadges && <ClubTagChips tags={clubTags} />}
        </span>
      </th>
      <td>{studentNo || '—'}</td>
      <td>
        <StatusSelect {...line} small />
      </td>
      <td>
        <NoteInput {...line} small />
      </td>
      <td data-number>{version}</td>
      <td data-number>
        <VoidButton {...line} />
      </td>
    </tr>
  );
});

export const PhoneRow = memo(function PhoneRow({ anchorId, showClubBadges, ...line }: RollRowProps) {
  const { studentId, fullName, gender, studentNo, status, version, note, clubTags } = line.row;
  const isVoid = status === 'VOID';
  // The field stays while its text is taken out to write another.
  const [isOpen, setOpen] = useState(false);
  // Setting state while drawing makes React start this row over at once, and `!isOpen` keeps that
  // from going round forever. A note "a" opens the row; when it is emptied, `isOpen` is still true
  // and the field keeps its place.
  if (note !== '' && !isOpen) setOpen(true);
  const hasDetails = isException(status) || isOpen;
  // The name is a toggle only where a press can change something. An exception shows its details
  // whatever `isOpen` says, and a row with a note would be opened again by the check above as soon
  // as it was closed. Once the note is emptied, the row can be folded up.
  const isToggle = line.canEdit && !isVoid && !isException(status) && note === '';
  return (
    <li
      id={anchorId}
      className={classNames(
        'grid scroll-mt-(--top-bar) grid-cols-[auto_1fr_auto] items-center gap-x-3 gap-y-2 border-line border-t px-4 py-2.5',
        isNotablyChanged(line.row) && 'bg-warn-soft',
        isVoid && 'opacity-60',
      )}
    >
      <StudentAvatar studentId={studentId} studentName={fullName} gender={gender} className="size-9 rounded-full" />
      <div className="min-w-0">
        <button
          type="button"
          aria-expanded={hasDetails}
          disabled={!isToggle}
          onClick={() => setOpen(!isOpen)}
          className="block max-w-full text-left"
        >
          <span className="kit-name font-semibold text-ink">{fullName}</span>
          {line.row.hasLeft && <StatusBadge className="ml-2">{HAS_LEFT}</StatusBadge>}
          <span className="flex items-center gap-1 text-note">
            <span className="truncate">
              学号 {studentNo || '未填写'} · 版本 {version}
            </span>
            {isToggle && <ChevronDown className={classNames('size-3 shrink-0 text-ink-3', isOpen && 'rotate-180')} />}
          </span>
        </button>
        {showClubBadges && <ClubTagChips tags={clubTags} />}
      </div>
      <StatusSelect {...line} />
      {hasDetails && (
        <div className="col-span-2 col-start-2 flex items-center gap-2">
          <NoteInput {...line} />
          <VoidButton {...line} />
        </div>
      )}
    </li>
  );
});

type LineProps = RollActions & Pick<RollRowProps, 'row' | 'canEdit'>;

function StatusSelect({ small, ...line }: LineProps & { small?: boolean }) {
  const { studentId, fullName, status, recordId } = line.row;
  const { canMark } = useRollState(line.row);
  // Who is away needs no mark: one made by mistake can be taken back.
  const unmarked = isAway(line.row) && recordId === null ? 'UNKNOWN' : status;
  // The extra option covers a status that is not among the markable ones; without it the select
  // would have no option for its own value. A row that is away, has no record and shows LEAVE gets
  // UNKNOWN as an extra choice, while LEAVE stays selected; with a record, `unmarked` is LEAVE and
  // nothing is added. A void row lists VOID alone.
  return (
    <span className="relative inline-flex items-center">
      <Select
        small={small}
        aria-label={`${fullName}考勤状态`}
        value={status}
        disabled={!line.canEdit || !canMark}
        onChange={(event) => line.mark(studentId, { status: event.target.value as AttendanceStatus })}
        className={classNames('w-29', status !== 'UNKNOWN' && '[&>select]:pl-9')}
      >
        {!isMarkable(unmarked) && <option value={unmarked}>{attendanceCellStatusLabel(unmarked)}</option>}
        {status !== 'VOID' &&
          attendanceStatusOptions.map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
      </Select>
      <AttendanceStamp status={status} quiet={small} className="pointer-events-none absolute left-2" />
    </span>
  );
}

/**
 * Holds no text of its own: the value is the row's note, and each change is handed to `mark` as a
 * patch without a status. It stays disabled while the status is UNKNOWN.
 */
function NoteInput({ small, ...line }: LineProps & { small?: boolean }) {
  const { studentId, fullName, note } = line.row;
  const { canNote } = useRollState(line.row);
  return (
    <LimitedInput
      quiet
      small={small}
      maxLength={LONGEST_ATTENDANCE_NOTE}
      value={note}
      onValueChange={(text) => line.mark(studentId, { note: text })}
      disabled={!line.canEdit || !canNote}
      placeholder="可选备注"
      aria-label={`${fullName}考勤备注`}
      className="min-w-24 flex-1"
    />
  );
}

/**
 * Disabled while the roll has unsaved changes, even for a row with a stored record: those have to
 * be saved or dropped first.
 */
function VoidButton({ row, canEdit, openVoidDialog }: LineProps) {
  const { canVoid } = useRollState(row);
  return (
    <Button variant="ghost" size="sm" disabled={!canEdit || !canVoid} onClick={() => openVoidDialog(row)}>
      作废
    </Button>
  );
}
