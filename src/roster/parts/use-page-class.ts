import { useEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';
import { useClasses } from '#core/classes/use-classes.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { chooseClassContext, isDemoId, pickFirstClass, setSelectedClassId } from '#core/request/request-context.ts';
import { FOREIGN_CLASS } from '#core/session/linked-class.ts';
import { toastError } from '#core/toasts.tsx';

const NO_CLASSES: ClassRecord[] = [];

/**
 * Of the classes with these ids the one that a page is about: the one its address names, else the one last used in this
 * tab, else the one last chosen, as after a club on pages without clubs. The address then names it too, so that a link or
 * a reload leads to the same class.
 */
export function useClassOfAddress(classIds: readonly string[] | undefined) {
  const [query, setQuery] = useSearchParams();
  const asked = query.get('classId');
  const isRead = classIds !== undefined;
  const classId = pickFirstClass(classIds ?? [], String(query));
  /** Chosen here, but the page may be asked to stay: then it was nothing. */
  const openedId = useRef<string | null>(null);

  useEffect(() => {
    if (!isRead) return;
    if (classId === openedId.current) chooseClassContext(classId);
    else setSelectedClassId(classId);
    openedId.current = null;
    if (!classId || classId === asked) return;
    const next = new URLSearchParams(query);
    next.set('classId', classId);
    setQuery(next, { replace: true });
  }, [isRead, classId, asked, query, setQuery]);

  /** Shows another class, without what the address says of the former one in `forgotten`. */
  function openClass(id: string, ...forgotten: string[]) {
    const next = new URLSearchParams(query);
    next.set('classId', id);
    for (const name of forgotten) next.delete(name);
    openedId.current = id;
    setQuery(next, { replace: true });
  }

  return { classId, openClass };
}

/** Clubs come together for a lesson: pages about a class's days leave them out. */
export const isOrdinaryClass = ({ status, type }: ClassRecord) => status === 'ACTIVE' && type === 'CLASS';

/** Says so when the page was opened for a class that is in none of hers: it shows another one. */
function useForeignClassNotice(askedId: string | null, load: ReturnType<typeof useClasses>) {
  const linkedId = useRef(isDemoId(askedId) ? null : askedId);
  const reached = load.isPlaceholderData || load.isFetching ? undefined : load.data;
  useEffect(() => {
    if (!reached) return;
    if (linkedId.current && !reached.some(({ id }) => id === linkedId.current)) toastError(FOREIGN_CLASS);
    linkedId.current = null; // if the class disappears while the page is open, the user has removed it herself
  }, [reached]);
}

/**
 * The class that a page is about, of all that the user reaches, or of those that the page lists. None is chosen as long as
 * the page doesn't know yet which it lists.
 */
export function usePageClass(isListed?: (record: ClassRecord) => boolean, isKnown = true) {
  const [query] = useSearchParams();
  const askedId = query.get('classId');
  const load = useClasses(askedId);
  useForeignClassNotice(askedId, load);
  const classes = (isListed ? load.data?.filter(isListed) : load.data) ?? NO_CLASSES;
  const { classId, openClass } = useClassOfAddress(isKnown && load.data ? classes.map(({ id }) => id) : undefined);
  return { load, classes, currentClass: classes.find(({ id }) => id === classId), openClass };
}
