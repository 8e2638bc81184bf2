/*
 * Holds the class list for the shell and passes it on to the desktop app and to the selected
 * class. A list handed over with the session is used first; later changes of account, query or
 * class data fetch a new one. Setting the list then triggers the effects that remember names and
 * correct the selection, so the selection follows the list and not the other way round.
 */
import { useEffect, useRef, useState } from 'react';
import { type ClassRecord, listWorkspaceClasses, onClassesChanged } from '#core/classes/workspace-classes.ts';
import { rememberDesktopNames, updateDesktopWorkspaceClasses } from '#core/desktop/desktop.ts';
import { demoClasses } from '#core/guest/demo-class.ts';
import {
  getSelectedClassId,
  isRequestContextCurrent,
  pickFirstClass,
  readRequestContext,
  setSelectedClassId,
} from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';

/**
 * The classes of the account in use, read again as the teacher moves about; and the selected class, kept in step
 * with them and with the address.
 */
export function useWorkspaceClasses(accountId: string | undefined, search: string): readonly ClassRecord[] {
  const { session, availableAccounts, initialClasses } = useSession();
  const isGuest = !session && !isDemoBuild;
  const [classes, setClasses] = useState<readonly ClassRecord[]>(initialClasses ?? (isGuest ? demoClasses() : []));
  const startsWith = useRef(initialClasses);
  // The count itself means nothing; raising it makes the effect below run again.
  const [changes, setChanges] = useState(0);
  useEffect(() => onClassesChanged(() => setChanges((count) => count + 1)), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another query means another view, whose classes may have changed, and each change another list
  useEffect(() => {
    if (isGuest) return;
    const show = (listed: readonly ClassRecord[]) => {
      setClasses(listed);
      if (accountId) void updateDesktopWorkspaceClasses(accountId, idsOf(listed));
    };
    // Used up on the first run, so later runs do fetch. An empty list is truthy and also spares
    // the first request.
    if (startsWith.current) {
      show(startsWith.current);
      startsWith.current = undefined;
      return;
    }
    // Taken before the request starts, so that an answer arriving after the context has changed is
    // dropped instead of showing another context's classes.
    const context = readRequestContext();
    const leaving = new AbortController();
    listWorkspaceClasses(leaving.signal).then(
      (result) => {
        if (!isRequestContextCurrent(context)) return;
        if (result.kind === 'ready') show(result.classes);
        else setClasses([]);
      },
      () => {
        // An aborted request must not empty the list, because a newer run may already be filling
        // it.
        if (!leaving.signal.aborted && isRequestContextCurrent(context)) setClasses([]);
      },
    );
    return () => leaving.abort();
  }, [accountId, search, isGuest, changes]);

  useEffect(() => {
    if (session && accountId) {
      rememberDesktopNames(sessionOwnerId(session), availableAccounts, accountId, classes);
    }
  }, [session, accountId, availableAccounts, classes]);

  useEffect(() => {
    // An empty list may just mean that loading is not done or has failed, so the selection is left
    // alone.
    if (isGuest || classes.length === 0) return;
    const picked = pickFirstClass(idsOf(classes), search);
    if (picked !== getSelectedClassId()) setSelectedClassId(picked);
  }, [isGuest, classes, search]);

  return classes;
}

function idsOf(classes: readonly ClassRecord[]): string[] {
  return classes.map((record) => record.id);
}
