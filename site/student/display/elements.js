import { fitText } from './fitted-text.js';

export const byId = (id) => document.getElementById(id);

/** An element with its properties and what is in it. Texts stay texts, whoever wrote them. */
export function make(name, properties = {}, ...content) {
  const element = Object.assign(document.createElement(name), properties);
  element.append(...content.filter(Boolean));
  return element;
}

const shown = new WeakMap();

/** Draws a part of the screen anew only when what it shows has changed, so that running text runs on. */
export function show(element, what, draw) {
  const key = JSON.stringify(what ?? null);
  if (shown.get(element) === key) return;
  shown.set(element, key);
  element.hidden = !what;
  element.replaceChildren(...(what ? draw(what) : []));
  for (const text of element.querySelectorAll('.fitted')) fitText(text);
}
