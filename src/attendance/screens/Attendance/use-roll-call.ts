import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { useUnsavedWork, useUnsentReminder } from '#core/page/unsaved-work.ts';
import { hasStatus } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSilentRefresh } from '#core/request/use-silent-refresh.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { useLatest } from '#core/use-latest.ts';
import {
  type AttendancePatch,
  type AttendanceRow,
  buildChangedAttendanceMarks,
  isAway,
  isClosed,
  updateAttendanceRow,
} from '../../model/attendance-row.ts';
import { keepOwnMarks, type OwnMarks } from '../../model/own-marks.ts';
import { readRollCall } from './read-roll-call.ts';
import type { AttendanceSettings } from './use-attendance-settings.ts';
import { useHeld } from './use-held.ts';
import { useRollPlace } from './use-roll-place.ts';

type Touched = ReadonlyMap<string, AttendanceRow>;
const NOTHING_TOUCHED: Touched = new Map();
const NO_ROWS: AttendanceRow[] = [];
const LEAVING = '当前有未提交的考勤修改，离开页面后将丢失。是否继续？';

/**
 * What stands in the way: a failure, students with too long a note, a roll that others have saved meanwhile, or a save that
 * could not be read back.
 */
export type RollProblem = { error: unknown } | { longNotesOf: string[] } | { ownMarks: OwnMarks } | 'NOT_SYNCED';

/** One roll on screen: what the service has, and over it the rows that the teacher has touched since it was read. */
export function useRollCall(classId: string, settings: AttendanceSettings) {
  const queries = useQueryClient();
  const [touched, setTouched] = useState(NOTHING_TOUCHED);
  const [problem, setProblem] = useState<RollProblem>();
  const [isWriting, setWriting] = useState(false);
  const isTouched = touched.size > 0;

  const place = useRollPlace(settings.timeZone, isTouched);
  const { date, sessionKey } = place;
  const defaultMode = useHeld(settings.defaultModeOf(sessionKey), isTouched);
  const address = { classId, date, sessionKey, defaultMode };
  const key = ['attendance', 'roll', address];
  const isReady = sessionKey !== '';
  const load = useLoad(key, (signal) => readRollCall(address, signal), isReady);

  const isRefused = hasStatus(load.error, 403);
  const mayCall = Boolean(load.data?.canManage || isGuestPreview()) && !isRefused;
  const listed = (!isRefused && load.data?.rows) || NO_ROWS;
  const hasRecords = listed.some(({ recordId }) => recordId);
  /** Who may only look sees no roll that nobody has called. */
  const isUncalled = listed.length > 0 && !hasRecords && !mayCall;
  const stored = isUncalled ? NO_ROWS : listed;
  const rows = useMemo(
    () => (touched.size > 0 ? stored.map((row) => touched.get(row.studentId) ?? row) : stored),
    [stored, touched],
  );
  const changedCount = useMemo(() => buildChangedAttendanceMarks(rows).length, [rows]);
  const isHistory = date < place.today && hasRecords;
  const isBusy = load.isFetching || isWriting;
  /** Whether marks can be made here at all; not while something is read or saved. */
  const mayMark = mayCall && isReady && !isHistory;
  const canEdit = mayMark && !isBusy;

  /** What she has marked, or tried to save: not what the roll merely begins with. */
  const hasMarks = changedCount > 0 && (isTouched || problem !== undefined);
  useUnsavedWork(hasMarks, LEAVING);
  useUnsentReminder(!hasMarks && changedCount > 0, LEAVING);
  useSilentRefresh(
    async (signal) => {
      const fresh = await readRollCall(address, signal);
      // Rows that are the same stay the same objects: nothing is drawn again for them.
      if (signal.aborted) return;
      queries.setQueryData(key, fresh);
      setProblem(undefined);
    },
    isReady && !isBusy && !isTouched && changedCount === 0,
  );

  const touch = (isMeant: (row: AttendanceRow) => boolean, patch: AttendancePatch, isByHand: boolean) => {
    if (!canEdit) return;
    setTouched((before) => {
      const after = new Map(before);
      for (const shown of rows) {
        if (isClosed(shown) || !isMeant(shown)) continue;
        const row = before.get(shown.studentId) ?? shown;
        const { status: _, ...note } = row.byHand ?? {};
        const byHand = isByHand ? { ...row.byHand, ...patch } : note;
        after.set(row.studentId, { ...updateAttendanceRow(row, patch), byHand });
      }
      return after;
    });
  };

  function forget() {
    setTouched(NOTHING_TOUCHED);
    setProblem(undefined);
  }

  /** Goes on with `step`, unless that would lose marks which the teacher has made and wants to keep. */
  function leaveMarks(step: () => void) {
    if (hasMarks && !window.confirm('当前有未提交的考勤修改，切换后将丢失。是否继续？')) return;
    forget();
    step();
  }

  /** The marks on screen stay when it fails. */
  async function readAgain(): Promise<'READ' | 'FAILED' | 'LEFT'> {
    setProblem(undefined);
    await queries.refetchQueries({ queryKey: key, exact: true, type: 'active' });
    const state = queries.getQueryState(key);
    if (!state) return 'LEFT';
    if (state.status === 'error') return 'FAILED';
    forget();
    return 'READ';
  }

  /** After a save that was refused because the roll has changed: shows it as it is, with the teacher's own marks on it. */
  async function takeUp(refusal: unknown) {
    const own = [...touched.values()];
    void queries.invalidateQueries({ queryKey: ['attendance', 'trend', classId] });
    await queries.refetchQueries({ queryKey: key, exact: true, type: 'active' });
    const state = queries.getQueryState<Awaited<ReturnType<typeof readRollCall>>>(key);
    if (state?.status !== 'success' || !state.data) return setProblem({ error: refusal });
    const ownMarks = keepOwnMarks(listed, own, state.data.rows);
    setTouched(new Map(ownMarks.rows.map((row) => [row.studentId, row])));
    setProblem({ ownMarks });
  }

  /** Writes, then shows what the service has now. Fails only when the write did; `onShown` is for the good news. */
  async function write<Answer>(send: () => Promise<Answer>, onShown: (answer: Answer) => void) {
    setWriting(true);
    setProblem(undefined);
    try {
      const answer = await send();
      void queries.invalidateQueries({ queryKey: ['attendance', 'trend', classId] });
      const outcome = await readAgain();
      if (outcome === 'READ') onShown(answer);
      if (outcome === 'FAILED') setProblem('NOT_SYNCED');
    } finally {
      setWriting(false);
    }
  }

  return {
    ...place,
    classId,
    rows,
    changedCount,
    hasRecords,
    isUncalled,
    isReadOnly: load.data !== undefined && !mayCall,
    isHistory,
    isTouched,
    isReady,
    isBusy,
    mayMark,
    canEdit,
    isLoading: load.isLoading,
    problem: problem ?? (load.error && !load.isFetching ? { error: load.error } : undefined),
    setProblem,
    leaveMarks,
    readAgain,
    takeUp,
    write,
    mark: useLatest((studentId: string, patch: AttendancePatch) =>
      touch((row) => row.studentId === studentId, patch, true),
    ),
    markAllPresent() {
      touch((row) => !isAway(row), { status: 'PRESENT' }, false);
      setProblem(undefined);
      toastSuccess('已标记为正常，请核对后提交');
    },
  };
}

export type RollCall = ReturnType<typeof useRollCall>;
