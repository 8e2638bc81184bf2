const delayMs = 300;
/** For `data-tooltip-soon`: bars and points that the pointer sweeps over. */
const soonMs = { first: 120, next: 80 };
const gap = 6;

/** Texts that end with dots where there is too little room. */
const shortened = '.kit-name, .truncate:not(select)';
const told = `[data-tooltip], ${shortened}`;

function textOf(element: Element): string | null {
  const text = element.getAttribute('data-tooltip');
  if (text || !element.matches(shortened)) return text;
  const isCut = element.scrollWidth > element.clientWidth || element.scrollHeight > 1.5 * element.clientHeight;
  return isCut ? element.textContent : null;
}

/**
 * Shows, at the element under the pointer or with keyboard focus, the text of its `data-tooltip`, or the whole of one that
 * ends with dots. Called once, at start-up.
 */
export function startTooltips(): void {
  const tip = document.createElement('div');
  // The name or text of the element itself already tells screen readers.
  tip.setAttribute('aria-hidden', 'true');
  tip.className = 'kit-tooltip';
  let owner: Element | null = null;
  let timer = 0;

  function hide() {
    window.clearTimeout(timer);
    owner = null;
    tip.remove();
  }

  function aim(event: Event) {
    const element = event.target instanceof Element ? event.target.closest(told) : null;
    if (element === owner) return;
    const soon = soonMs[tip.isConnected ? 'next' : 'first'];
    hide();
    if (!element) return;
    owner = element;
    timer = window.setTimeout(() => show(element), element.hasAttribute('data-tooltip-soon') ? soon : delayMs);
  }

  function show(element: Element) {
    const text = textOf(element);
    const around = element.parentElement?.closest(told);
    if (!text && around) return show(around);
    if (!text || !element.isConnected) return;
    tip.textContent = text;
    document.body.append(tip);
    const box = element.getBoundingClientRect();
    const room = document.documentElement.clientWidth - tip.offsetWidth - gap;
    const left = box.left + (box.width - tip.offsetWidth) / 2;
    const above = box.top - tip.offsetHeight - gap;
    tip.style.left = `${Math.max(gap, Math.min(left, room))}px`;
    tip.style.top = `${above >= gap ? above : box.bottom + gap}px`;
  }

  document.addEventListener('pointerover', (event) => event.pointerType !== 'touch' && aim(event));
  // Focus shows a tooltip only after a key has moved it: a dialog that opens focuses its first button by itself.
  let goesByKey = false;
  document.addEventListener('keydown', ({ key }) => (goesByKey = /^(Tab|Arrow.*|Home|End)$/.test(key)), true);
  document.addEventListener('pointerdown', () => (goesByKey = false), true);
  document.addEventListener('focusin', (event) => {
    if (goesByKey && event.target instanceof Element && event.target.matches(':focus-visible')) aim(event);
  });
  for (const type of ['focusout', 'pointerdown', 'keydown', 'scroll', 'wheel']) {
    document.addEventListener(type, hide, { capture: true, passive: true });
  }
  document.documentElement.addEventListener('pointerleave', hide);
}
