/*
 * Takes the roll from a press of the button to a stored batch. submit either saves the changed
 * marks at once or opens a question through ask, and confirming that question saves the marks of
 * all rows. Both ways end in save, which checks the notes, writes through the roll's own write,
 * and then either has the roll taken up again or shows a problem on it.
 */
import { useState } from 'react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { onceSignedIn } from '#core/request/once-signed-in.ts';
import { trackOutcome } from '#core/telemetry/track-outcome.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { tellApart } from '#roster/model/student-names.ts';
import { isAttendanceFailure } from '../../client/attendance-request.ts';
import { submitAttendanceBatch } from '../../client/attendance-session.ts';
import { type AttendanceMarkInput, LONGEST_ATTENDANCE_NOTE } from '../../contract.ts';
import { buildAllAttendanceMarks, buildChangedAttendanceMarks } from '../../model/attendance-row.ts';
import type { RollCall } from './use-roll-call.ts';

/** Others have saved the roll meanwhile, voided one of its records or taken a student out of the class. */
const isOutdated = (error: unknown) =>
  isAttendanceFailure(error) && ['VERSION_CONFLICT', 'RESOURCE_STATE_CONFLICT'].includes(error.code ?? '');

/** Saves the roll on screen. What is asked before, if anything, depends on whether it has been called already. */
export function useSubmitRoll(roll: RollCall) {
  const { classId, date, sessionKey, rows } = roll;
  const [question, setQuestion] = useState<'FIRST' | 'AGAIN'>('FIRST');
  const [isAsking, setAsking] = useState(false);
  const [isSubmitting, setSubmitting] = useState(false);
  const all = buildAllAttendanceMarks(rows);

  function ask(next: typeof question) {
    setQuestion(next);
    setAsking(true);
  }

  function submit() {
    // Guests come first: canSubmit lets them press without canEdit, so the next check would end
    // their press without a word.
    if (isGuestPreview()) return requestGuestLogin();
    if (!roll.canEdit || all.length === 0) return;
    if (roll.hasRecords) return ask('AGAIN');
    const changed = buildChangedAttendanceMarks(rows);
    // Only a touched roll with changed marks, and without records, is saved unasked. An untouched
    // one gets the question, and confirming it saves all rows.
    if (!roll.isTouched || changed.length === 0) return ask('FIRST');
    void save(changed);
  }

  async function save(marks: AttendanceMarkInput[]) {
    setAsking(false);
    if (!roll.canEdit || marks.length === 0) return; // a second press, while the question closes
    // A note of exactly the longest length passes. A single longer one stops the whole batch
    // before a request is made.
    const tooLong = marks.filter(({ note }) => (note?.length ?? 0) > LONGEST_ATTENDANCE_NOTE);
    if (tooLong.length > 0) {
      const ids = new Set(tooLong.map(({ studentId }) => studentId));
      const students = tellApart(rows).filter((row) => ids.has(row.studentId));
      roll.setProblem({ longNotesOf: students.map(({ fullName }) => fullName) });
      return;
    }
    setSubmitting(true);
    await roll
      .write(
        async () => {
          const batch = { classId, date, sessionKey, rows: marks };
          const answer = await trackOutcome('attendance_submitted', () => submitAttendanceBatch(batch, randomUuidV4()));
          return answer?.count ?? marks.length;
        },
        (count) => toastSuccess(`本次更新 ${count} 人 · 本场共 ${rows.length} 人`),
      )
      .catch((error: unknown) => {
        if (isOutdated(error)) return roll.takeUp(error);
        const problem = { error };
        roll.setProblem(problem);
        // The problem is compared by identity, so signing in clears this one but not a newer one
        // that has replaced it meanwhile.
        onceSignedIn(error, () => roll.setProblem((shown) => (shown === problem ? undefined : shown)));
      });
    setSubmitting(false);
  }

  return {
    isSubmitting,
    canSubmit: (roll.canEdit || isGuestPreview()) && all.length > 0,
    submit,
    question,
    isAsking,
    count: all.length,
    confirm: () => save(all),
    cancel: () => setAsking(false),
  };
}

export type SubmitRoll = ReturnType<typeof useSubmitRoll>;
