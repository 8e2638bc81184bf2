/** Whether a key belongs to a field: there Ctrl+Z takes back what was typed. */
export function isEditableTarget(target: EventTarget | null): boolean {
  const field = target instanceof Element ? target.closest('input, textarea, select, [contenteditable]') : null;
  return field !== null && field.getAttribute('contenteditable') !== 'false';
}
