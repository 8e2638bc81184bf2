const MARGIN = 6;

export interface DragPicture {
  element: HTMLElement;
  /** The middle of the seat that is held, in the picture. */
  x: number;
  y: number;
}

/** Several seats as they stand on the screen, as one picture that lies off it. Null for a single one. */
export function makeDragPicture(cards: readonly HTMLElement[], held: HTMLElement): DragPicture | null {
  if (cards.length < 2) return null;
  const boxes = cards.map((card) => card.getBoundingClientRect());
  const left = Math.min(...boxes.map((box) => box.left)) - MARGIN;
  const top = Math.min(...boxes.map((box) => box.top)) - MARGIN;
  const element = document.createElement('div');
  element.setAttribute('aria-hidden', 'true');
  Object.assign(element.style, {
    position: 'fixed',
    left: '-10000px',
    top: '0',
    zIndex: '90',
    width: `${Math.max(...boxes.map((box) => box.right)) - left + MARGIN}px`,
    height: `${Math.max(...boxes.map((box) => box.bottom)) - top + MARGIN}px`,
    pointerEvents: 'none',
  });
  cards.forEach((card, index) => {
    const box = boxes[index] as DOMRect;
    const copy = card.cloneNode(true) as HTMLElement;
    copy.removeAttribute('data-seat-id');
    // What lies below doesn't shine through.
    const plate = document.createElement('div');
    plate.append(copy);
    Object.assign(plate.style, {
      position: 'absolute',
      left: `${box.left - left}px`,
      top: `${box.top - top}px`,
      width: `${card.offsetWidth}px`,
      height: `${card.offsetHeight}px`,
      transform: `scale(${box.width / card.offsetWidth})`,
      transformOrigin: '0 0',
      borderRadius: '6px',
      background: 'var(--color-sheet)',
    });
    element.append(plate);
  });
  // In full screen nothing else is drawn.
  (document.fullscreenElement ?? document.body).append(element);
  const { left: heldLeft, top: heldTop, width, height } = held.getBoundingClientRect();
  return { element, x: heldLeft + width / 2 - left, y: heldTop + height / 2 - top };
}
