import { useEffect } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';

const QUESTION = '有未保存的修改，离开页面后将丢失。是否继续？';

interface UnsavedWork {
  question: string;
  /** The page puts it back when it is opened again: only a reload loses it. */
  isRemembered?: boolean;
  /** She has made nothing yet, only something to send may be forgotten. */
  isReminder?: boolean;
}

/** All unsaved work on the page, one entry for each component that has some. */
const unsaved = new Set<UnsavedWork>();

/**
 * While `isNeeded`, the browser asks in its own words when the tab is closed or loads another document. Make one for each
 * thing that would be lost: what has ended must not silence the others.
 */
export function createClosingQuestion(): (isNeeded: boolean) => void {
  function ask(event: BeforeUnloadEvent) {
    event.preventDefault();
    event.returnValue = true; // for Chromium before 119
  }
  return (isNeeded) =>
    isNeeded ? window.addEventListener('beforeunload', ask) : window.removeEventListener('beforeunload', ask);
}

const askAtClosing = createClosingQuestion();

function keep(work: UnsavedWork) {
  if (isGuestPreview()) return;
  unsaved.add(work);
  askAtClosing(true);
  return () => forget(work);
}

function forget(work: UnsavedWork) {
  unsaved.delete(work);
  askAtClosing(unsaved.size > 0);
}

/**
 * While there is unsaved work, every way out of the page asks first: links, the back button, the feature search, the
 * assistant, another class in the top bar, closing. Changes within a page ask for themselves. `isRemembered` is for a page
 * that keeps the work in its memory: then a link asks nothing. A guest has only tried something with the demo class, and is
 * not to be asked when the page loads anew for her own.
 */
export function useUnsavedWork(isUnsaved: boolean, question: string = QUESTION, isRemembered = false): void {
  useEffect(() => (isUnsaved ? keep({ question, isRemembered }) : undefined), [isUnsaved, question, isRemembered]);
}

/** The same for what the page proposes to send, before she has changed anything: another class asks nothing. */
export function useUnsentReminder(isNeeded: boolean, question: string): void {
  useEffect(() => (isNeeded ? keep({ question, isReminder: true }) : undefined), [isNeeded, question]);
}

/** Asks before something unsaved is replaced within the page, as when another entry of a list is chosen. */
export const mayDrop = (isUnsaved: boolean): boolean =>
  !isUnsaved || window.confirm('有未保存的修改，继续会丢失。是否继续？');

const TYPED = 'data-typed';

/**
 * From the start on, long texts and the forms of dialogs are marked when something is typed into them: nobody knows whether
 * it was saved since. A field that `useUnsavedWork` speaks for says so with `data-unwatched`, on itself or around it.
 */
export function watchTyping(): void {
  document.addEventListener('input', ({ target }) => {
    if (!(target instanceof Element) || target.closest('[data-unwatched]')) return;
    target.closest('textarea, [role=dialog] form')?.setAttribute(TYPED, '');
  });
}

const hasTypedText = () =>
  [...document.querySelectorAll(`[${TYPED}]`)].some((one) => !(one instanceof HTMLTextAreaElement) || one.value !== '');

/** Whether a page that loads anew would lose something, also what no page has named with `useUnsavedWork`. */
export const hasUnsavedWork = (): boolean => unsaved.size > 0 || hasTypedText();

/** For ways out of the page that must not ask. */
export function forgetUnsavedWork(): void {
  for (const left of unsaved) forget(left);
}

/** Whether the page may be left: nothing is lost, or the teacher said so. She is asked once. */
export function mayLeavePage({ byReload = false, forOtherClass = false } = {}): boolean {
  const work = [...unsaved].find((one) => (byReload || !one.isRemembered) && !(forOtherClass && one.isReminder));
  const question = work?.question ?? (byReload && hasTypedText() && QUESTION);
  if (question && !window.confirm(question)) return false;
  if (question || forOtherClass) forgetUnsavedWork(); // or the browser would ask, too
  return true;
}
