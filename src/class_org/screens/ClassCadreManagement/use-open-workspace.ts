/*
 * Builds the state of one class's chart for the whole page: the desk with its stored chart, the
 * students, the right to edit, the selection and the dialogs. On mounting it asks for the
 * permission, opens the desk with it, and reads the students, whose positions are then given to
 * the desk. Locks, layout and valid selection are derived at each render from these parts. Leaving
 * aborts the requests and closes the desk.
 */
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { toastError } from '#core/toasts.tsx';
import { getClassSpaceContext } from '#roster/client/class-context.ts';
import { listClassStudents } from '#roster/client/students.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { namesById } from '#roster/model/student-names.ts';
import { rolesOf } from '../../model/cadre/cadre-store.ts';
import { layoutCadreChart } from '../../model/cadre/chart-layout.ts';
import { createCadreDesk } from './desk/cadre-desk.ts';
import { type CadreDialogStates, type CadreWorkspace, UNCONFIRMED } from './workspace.ts';

/**
 * A failed request counts as no permission, so the chart can then be read but not changed.
 */
async function readMayEdit(classId: string, signal: AbortSignal): Promise<boolean> {
  if (isGuestPreview()) return true; // the chart of the demo class lives in this browser
  try {
    const { space } = await getClassSpaceContext(classId, signal, () => {});
    return space.authorization.allowedActions.includes('MEMBER_MANAGE');
  } catch {
    return false;
  }
}

/** Opens the chart of a class with its students, until the component goes. */
export function useOpenWorkspace(currentClass: ClassRecord, refresh: () => void): Omit<CadreWorkspace, 'appointments'> {
  const { id: classId, name: className } = currentClass;
  // Made once per mount, for the class of the first render; another class needs a new mount.
  const [desk] = useState(() => createCadreDesk(classId, className));
  const chart = useSyncExternalStore(desk.subscribe, desk.getState);
  // The function itself is the initial value's source: the guest preview can be edited from the
  // first render, others once the permission has arrived.
  const [mayEdit, setMayEdit] = useState(isGuestPreview);
  const [students, setStudents] = useState<readonly RosterStudent[]>([]);
  const [isRosterLoading, setRosterLoading] = useState(true);
  const [pageError, setPageError] = useState('');
  const [message, setMessage] = useState('');
  const [chosenNode, setChosenNode] = useState<string | null>();
  const [chosenRole, setChosenRole] = useState<string | null>(null);
  const [dialogs, setDialogs] = useState<CadreDialogStates>({});

  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    // One promise serves both the desk and the state here, so the right is asked for only once.
    const permission = readMayEdit(classId, signal);
    permission.then((may) => !signal.aborted && setMayEdit(may));
    const closeDesk = desk.open(permission);
    readRoster().catch((error) => !isAbortError(error) && setPageError(messageOf(error, '暂时无法读取学生名册')));

    async function readRoster() {
      const read = await listClassStudents(classId, signal).finally(() => signal.aborted || setRosterLoading(false));
      // Set before the check below, so the students can be shown even when their positions are
      // incomplete.
      setStudents(read);
      if (isGuestPreview()) return;
      const holders = read.flatMap(({ id, classPositions }) => (classPositions ? { id, classPositions } : []));
      // One gap withholds all positions: with 40 students read and 39 positions known, the desk
      // gets none. The error becomes the page error, which makes the workspace busy.
      if (holders.length < read.length) throw new Error('部分学生职务读取失败，请刷新后再任命');
      desk.takeRoster(holders);
    }
    return () => {
      // The roster request then ends with an abort error, which is not shown, and a late
      // permission is ignored.
      leaving.abort();
      closeDesk();
    };
  }, [classId, desk]);

  const { store, sync, autosave } = chart;
  useUnsavedWork(autosave === 'error'); // everything else is saved on the way out
  const studentNames = useMemo(() => namesById(students, 'LAST_DIGITS'), [students]);
  const roles = rolesOf(store);
  // A chosen node that has since been removed is no longer known, and the selection falls back to
  // the initial node, as it does for null.
  const isKnownNode = [store.initialNode, ...store.groups].some((node) => node?.id === chosenNode);
  // In these states it is not certain which chart is the valid one, so even a user with the right
  // to edit has to wait.
  const isLocked = !mayEdit || ['opening', 'loading', 'conflict', 'unread'].includes(sync);

  return {
    currentClass,
    desk,
    chart,
    layout: useMemo(() => layoutCadreChart(store, studentNames), [store, studentNames]),
    drawing: useRef<SVGSVGElement>(null),
    students,
    studentNames,
    isRosterLoading,
    mayEdit,
    pageError,
    failPage: setPageError,
    refresh,
    message: message === UNCONFIRMED && sync === 'synced' ? '' : message,
    say: setMessage,
    isLocked,
    isBusy: isLocked || isRosterLoading || pageError !== '',
    change(edit) {
      if (isLocked) return false;
      try {
        // Only an error thrown at once counts as a refusal. True means that the desk has taken the
        // edit, not that the service has it.
        void desk.edit(edit);
        return true;
      } catch (error) {
        const refusal = messageOf(error, '保存失败，请重试');
        desk.refuse(refusal);
        toastError(refusal);
        return false;
      }
    },
    selectedNodeId: isKnownNode ? (chosenNode ?? null) : (store.initialNode?.id ?? null),
    selectNode: setChosenNode,
    selectedRole: chosenRole !== null && roles.includes(chosenRole) ? chosenRole : (roles[0] ?? null),
    selectRole: setChosenRole,
    dialogs,
    open(name, about) {
      // Clears the last refusal, which would otherwise stand in the newly opened dialog.
      desk.refuse('');
      setDialogs((all) => {
        // The first opening counts 1, a second press while open leaves it at 1, and opening again
        // after closing makes it 2.
        const { isOpen = false, opening = 0 } = all[name] ?? {};
        // Pressed twice while the first dialog of all is still loading, it is one dialog.
        return { ...all, [name]: { about, isOpen: true, opening: isOpen ? opening : opening + 1 } };
      });
    },
    // Keeps what the dialog was about, so it can still draw itself while it goes; one that was
    // never opened stays undefined.
    close: (name) => setDialogs((all) => ({ ...all, [name]: all[name] && { ...all[name], isOpen: false } })),
  };
}
