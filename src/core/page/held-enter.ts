/**
 * Enter acts once, however long it is held: its repeats would answer the question that the first one has asked. In a text
 * of several lines each makes a new line. Called once, at start-up.
 */
export function ignoreHeldEnter(): void {
  window.addEventListener(
    'keydown',
    (event) => {
      const { key, repeat, target, ctrlKey, metaKey } = event;
      if (key !== 'Enter' || !repeat) return;
      const isText = target instanceof HTMLElement && (target.matches('textarea') || target.isContentEditable);
      if (isText && !ctrlKey && !metaKey) return;
      event.preventDefault();
      event.stopPropagation();
    },
    true,
  );
}
