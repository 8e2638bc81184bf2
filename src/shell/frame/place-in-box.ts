import { currentKey, places, scrollWhenLongEnough, shown } from './use-place-on-page.ts';

/** As `usePlaceOnPage`, for a box that scrolls by itself. To be called when it comes, and what it answers when it goes. */
export function keepPlaceInBox(box: HTMLElement, name: string): () => void {
  let place = 0;
  const noteBox = () => {
    place = box.scrollTop;
  };
  box.addEventListener('scroll', noteBox, { passive: true });
  const former = places.get(`${currentKey()} ${name}`);
  const content = box.firstElementChild;
  const stop = former && content ? scrollWhenLongEnough(box, content, former) : undefined;
  return () => {
    stop?.();
    box.removeEventListener('scroll', noteBox);
    places.set(`${shown.key} ${name}`, place); // of the page that is being left
  };
}
