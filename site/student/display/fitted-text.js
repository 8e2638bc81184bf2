/** In hundredths of a rem: what the last row of a long classroom still reads with ease. */
const SMALLEST = 56;

/** How long a text has to stand there, by its number of characters. */
export const readingMs = (length) => 8000 + length * 200;

/** When the page of a text that is shown now came, and how many it has. */
const pages = new WeakMap();

/** What a page takes, with the space before the next one. */
const stepOf = (text) => text.clientWidth + Number.parseFloat(getComputedStyle(text).columnGap);

function showPage(text, left) {
  text.scrollLeft = left;
  const step = stepOf(text);
  const count = Math.ceil(text.scrollWidth / step);
  pages.set(text, { since: Date.now(), count });
  text.parentElement.dataset.page = count > 1 ? `${Math.round(left / step) + 1}/${count}` : '';
}

/** What has no room goes to a column beside; only a single line may be too high. */
const isWhole = (text, lineHeight) =>
  text.scrollWidth <= text.clientWidth && text.scrollHeight < text.clientHeight + lineHeight / 5;

/**
 * As large as a text can be there whole, if possible with its lines ending after punctuation; many short lines may stand
 * in two columns. What is too long for that is divided into pages.
 */
export function fitText(text) {
  const look = getComputedStyle(text);
  const largest = Number(look.getPropertyValue('--largest')) || 152;
  const isList = text.textContent.split('\n').length > 4;

  function fits(smallest, columns) {
    for (let size = largest; size >= smallest; size -= 4) {
      text.style.fontSize = `${size / 100}rem`;
      for (const count of columns) {
        text.style.columnCount = count;
        if (isWhole(text, Number.parseFloat(look.lineHeight))) return true;
      }
    }
    return false;
  }
  text.classList.add('by-phrase');
  if (!fits(Math.max(SMALLEST, largest * 0.65), [1])) {
    text.classList.remove('by-phrase');
    if (!fits(SMALLEST, isList ? [1, 2] : [1])) text.style.columnCount = 1;
  }
  showPage(text, 0);
}

/** Shows the next page when this one has been read. True when that was the last: the text begins anew. */
export function turnPage(text, longestMs = Number.POSITIVE_INFINITY) {
  const { since, count } = pages.get(text);
  const time = Math.min(readingMs(text.textContent.length / count), longestMs / count);
  if (Date.now() - since < time) return false;
  const next = text.scrollLeft + stepOf(text);
  const isOver = next >= text.scrollWidth;
  showPage(text, isOver ? 0 : next);
  return isOver;
}
