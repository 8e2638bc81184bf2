/*
 * Draws one student's place in the seating view: avatar with a ring for the status, stamp, name,
 * and what else there is to tell. The same content stands either in a plain picture or in a button
 * that opens MarkCard, depending on `canEdit` and on whether the mark is void. The two roll
 * actions are only passed through to that card. `memo` compares props one by one, so the cell is
 * spared only while the row object and both actions stay the same objects.
 */
import { memo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Popover } from '#core/kit/Popover.tsx';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { type AttendanceRow, isNotablyChanged } from '../../../model/attendance-row.ts';
import { type AttendanceStatus, attendanceCellStatusLabel, isException } from '../../../model/attendance-status.ts';
import { AttendanceStamp } from '../../../parts/AttendanceStamp.tsx';
import { ClubTagChips } from './ClubTagChips.tsx';
import { HAS_LEFT, MarkCard } from './MarkCard.tsx';
import type { RollActions } from './roll-state.ts';

/**
 * Typed by AttendanceStatus, so a status added there does not compile until it has a ring here.
 */
const RINGS: Record<AttendanceStatus, string> = {
  UNKNOWN: 'outline-line-strong',
  PRESENT: 'outline-good/30',
  LATE: 'outline-warn',
  LEAVE: 'outline-info',
  ABSENT: 'outline-bad',
  VOID: 'opacity-50 outline-field',
};

interface StudentCellProps extends RollActions {
  row: AttendanceRow;
  canEdit: boolean;
  size?: 'md' | 'sm';
  showClubBadges?: boolean;
  /** Where the Tab key enters the room; inside it the arrow keys lead on. */
  isTabStop: boolean;
}

/** One student at the roll call. Drawn again only when something of their own has changed: a mark must not cost the room. */
export const AttendanceStudentCell = memo(function AttendanceStudentCell({
  row,
  canEdit,
  size = 'md',
  showClubBadges = false,
  isTabStop,
  ...actions
}: StudentCellProps) {
  const { studentId, fullName, gender, status, hasLeft } = row;
  const isVoid = status === 'VOID';
  const hasChanged = isNotablyChanged(row);
  // An `aria-label` takes the place of everything inside the element, so the dot for a change and
  // the note about leaving would go unheard unless they are named here too. For a changed row of a
  // student who has left, the parts run: name, status, change, departure.
  const spokenName = `${fullName}，${attendanceCellStatusLabel(status)}${hasChanged ? '，有未暂存修改' : ''}${hasLeft ? `，${HAS_LEFT}` : ''}`;
  const look = 'flex w-full min-w-0 flex-col items-center gap-2 rounded-control px-1 pt-2 pb-1.5 text-small';
  const content = (
    <>
      <span className={classNames('relative', size === 'md' ? 'size-11' : 'size-9')}>
        <StudentAvatar
          studentId={studentId}
          studentName={fullName}
          gender={gender}
          className={classNames('size-full rounded-full outline-2 outline-offset-2', RINGS[status])}
        />
        <AttendanceStamp status={status} quiet={status === 'PRESENT'} className="absolute -right-2 -bottom-1.5" />
      </span>
      <span className="relative max-w-full">
        <span
          className={classNames(
            'kit-name align-bottom',
            isVoid ? 'text-ink-3 line-through' : 'text-ink',
            isException(status) && 'font-semibold',
          )}
        >
          {fullName}
        </span>
        {hasChanged && (
          <span
            role="img"
            aria-label="有未暂存修改"
            className="absolute top-1/2 left-full ml-0.5 size-1.5 rounded-full bg-warn"
          />
        )}
      </span>
      {hasLeft && <span className="text-ink-3 text-note">{HAS_LEFT}</span>}
      {showClubBadges && <ClubTagChips tags={row.clubTags} compact />}
    </>
  );

  // A void mark, or a roll that may not be edited, gets no button: no focus, no
  // `data-student-cell`, and `isTabStop` has no effect. Should `canEdit` turn false while the card
  // is open, the popover is taken down together with its button.
  if (!canEdit || isVoid) {
    return (
      <div role="img" aria-label={spokenName} className={look}>
        {content}
      </div>
    );
  }
  return (
    <Popover
      label={`${fullName}的考勤`}
      align="center"
      keepsFocus
      className="w-66"
      trigger={
        <button
          type="button"
          data-student-cell={studentId}
          tabIndex={isTabStop ? 0 : -1}
          aria-label={spokenName}
          className={classNames(look, 'transition-colors hover:bg-sunken aria-expanded:bg-sunken')}
        >
          {content}
        </button>
      }
    >
      {(close) => <MarkCard row={row} onDone={close} {...actions} />}
    </Popover>
  );
});
