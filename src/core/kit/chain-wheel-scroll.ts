/** `ref={chainWheel}` on an inner scrolling panel. React's own onWheel is passive and could not stop the event. */
export function chainWheel(panel: HTMLElement | null): (() => void) | undefined {
  panel?.addEventListener('wheel', chainWheelScroll, { passive: false });
  return () => panel?.removeEventListener('wheel', chainWheelScroll);
}

/** At the panel's end the wheel moves what lies around it. */
export function chainWheelScroll(event: WheelEvent): void {
  const panel = event.currentTarget as HTMLElement;
  const delta = event.deltaY;
  const panelMax = panel.scrollHeight - panel.clientHeight;
  if (delta === 0 || panelMax <= 0) return;
  const atEnd = delta < 0 ? panel.scrollTop <= 0 : panel.scrollTop >= panelMax - 1;
  if (!atEnd) return;

  const target = scrollableAround(panel);
  if (!target) return;
  const top = Math.min(Math.max(target.scrollTop + delta, 0), target.scrollHeight - target.clientHeight);
  if (top === target.scrollTop) return;
  event.preventDefault();
  target.scrollTop = top;
}

function scrollableAround(panel: HTMLElement): Element | null {
  for (let element = panel.parentElement; element && element !== document.body; element = element.parentElement) {
    const scrolls = /^(auto|scroll|overlay)$/.test(getComputedStyle(element).overflowY);
    if (scrolls && element.scrollHeight > element.clientHeight + 1) return element;
  }
  return document.scrollingElement;
}
