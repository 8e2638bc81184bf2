const CARD_FADE_MS = 1400;

type ElementKind<Kind> = new () => Kind;

export function element(id: string): HTMLElement;
export function element<Kind extends HTMLElement>(id: string, kind: ElementKind<Kind>): Kind;
export function element(id: string, kind: ElementKind<HTMLElement> = HTMLElement): HTMLElement {
  const found = document.getElementById(id);
  if (!(found instanceof kind)) throw new Error(`#${id} is missing`);
  return found;
}

/** Called every frame for most texts, so an unchanged one costs no layout. */
export function setText(target: HTMLElement, text: string): void {
  if (target.textContent !== text) target.textContent = text;
}

/** Shows a card, which then fades in. */
export function reveal(card: HTMLElement): void {
  card.hidden = false;
  // Laid out once unseen, or it would appear without its fade.
  card.getBoundingClientRect();
  card.classList.add('shown');
}

/** The card takes no input from now on, keys included. */
export function fade(card: HTMLElement): void {
  card.inert = true;
  card.classList.remove('shown');
  setTimeout(() => {
    card.hidden = true;
  }, CARD_FADE_MS);
}
