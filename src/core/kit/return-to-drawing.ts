/**
 * The `ref` of what floats: once it has closed, the focus returns to the part of a drawing that it was opened from. To
 * elements of the page it returns by itself.
 */
export function returnToDrawing(): () => void {
  const opener = document.activeElement;
  return () =>
    queueMicrotask(() => {
      if (opener instanceof SVGElement && document.activeElement === document.body)
        opener.focus({ preventScroll: true });
    });
}
