/*
 * Checks the poster document's rules, and what dragging and scaling do to one of its layers.
 * Schema cases lay a single changed field over a layer that is otherwise valid, so a refusal can
 * only come from that field. Refused changes are compared with toBe, because the change functions
 * hand back the very poster they were given.
 */
import { expect, test } from 'vitest';
import { movedLayer, scaledLayer } from './layer-drag.ts';
import {
  addedLayer,
  changeLayer,
  changePoster,
  drawnLines,
  freshPoster,
  type PosterTextElement,
  readPoster,
} from './poster-document.ts';

/**
 * The random id is replaced by a fixed one; the tests below rely on the position 50, 75 and the
 * font size 36.
 */
const layer: PosterTextElement = { ...addedLayer(), id: 'a' };
/**
 * Ids run from '0', so a long list breaks only the limit on layers and not the rule of unique ids.
 */
const layers = (count: number) => Array.from({ length: count }, (_, index) => ({ ...layer, id: `${index}` }));

test('a fresh poster lies on its side, without a border, in the template asked for', () => {
  expect(freshPoster('reading')).toMatchObject({
    templateId: 'reading',
    orientation: 'landscape',
    borderStyle: 'none',
    elements: [{ id: 'title', text: '与好书相遇' }],
  });
  // 'toString' is inherited by every object, so a plain lookup in the templates would find
  // something for it.
  for (const unknown of [null, 'toString']) expect(freshPoster(unknown).templateId).toBe('culture');
});

test.each<[boolean, string, object]>([
  [true, 'at the edge', { x: 100, y: 0, fontSize: 140, strokeWidth: 18 }],
  [true, 'without text', { text: '' }],
  [true, 'with a weight as number', { fontWeight: 600 }],
  [true, 'in capitals', { fill: '#ABCDEF', stroke: 'transparent' }],
  [false, 'beyond the edge', { x: 100.5 }],
  [false, 'at a place written as text', { x: '50' }],
  [false, 'at no place', { x: Number.NaN }],
  [false, 'too small', { fontSize: 19.9 }],
  [false, 'in a short colour', { fill: '#abc' }],
  [false, 'without colour', { fill: 'transparent' }],
  [false, 'of 181 letters', { text: '字'.repeat(181) }],
  [false, 'without id', { id: '' }],
])('accepted %s: a layer %s', (isAccepted, _, change) => {
  expect(readPoster({ ...freshPoster('culture'), elements: [{ ...layer, ...change }] }) !== undefined).toBe(isAccepted);
});

test.each([
  ['nothing', null],
  ['a later version', { ...freshPoster('culture'), version: 2 }],
  ['an inherited name as template', { ...freshPoster('culture'), templateId: 'toString' }],
  ['31 layers', { ...freshPoster('culture'), elements: layers(31) }],
  ['two layers of one id', { ...freshPoster('culture'), elements: [layer, layer] }],
])('%s is no poster', (_, value) => expect(readPoster(value)).toBeUndefined());

test('a change that no draft could hold is not made', () => {
  const full = changePoster(freshPoster('culture'), { elements: layers(30) });
  expect(full.elements).toHaveLength(30);
  // The id 'a' is not among '0' to '29', so the count of 31 alone causes the refusal.
  expect(changePoster(full, { elements: [...full.elements, layer] })).toBe(full);
  expect(changeLayer(full, '3', { x: 101 })).toBe(full);
  expect(changeLayer(full, '3', { x: 99 }).elements[3]?.x).toBe(99);
});

test('what no picture can hold is not drawn', () => {
  // The vertical tab and the lone surrogate go, the emoji's surrogate pair stays whole, and \r\n
  // makes one break, not two.
  expect(drawnLines('高一\u000b3班\r\n😀\ud83d')).toEqual(['高一3班', '😀']);
});

test('a layer that is dragged stays on the page', () => {
  const page = { width: 800, height: 1132 };
  // 80 of 800 units are 10 percent, so 50 becomes 60; downwards 75 + 371 percent is held at 100.
  expect(movedLayer(layer, { x: 400, y: 800 }, { x: 480, y: 5000 }, page)).toEqual({ x: 60, y: 100 });
});

// From 36, 'nw' halves the box to 18, raised to the minimum 20; 'n' triples its height and ignores
// x; 'e' would give 3240 and stops at 140.
test.each([
  ['se', { x: 200, y: 100 }, 72],
  ['nw', { x: 50, y: 25 }, 20],
  ['n', { x: 999, y: -100 }, 108],
  ['w', { x: -100, y: 0 }, 72],
  ['e', { x: 9000, y: 0 }, 140],
] as const)('drawn at %s to %o the letters measure %s', (handle, to, fontSize) => {
  const box = { x: 0, y: 0, width: 100, height: 50 };
  const start = { ...layer, strokeWidth: 4 };
  const scaled = scaledLayer(start, box, handle, to);
  expect(scaled.fontSize).toBeCloseTo(fontSize, 5);
  // The stroke follows the size after clamping: 36 to 20 takes a stroke of 4 to about 2.2.
  expect(scaled.strokeWidth / 4).toBeCloseTo(scaled.fontSize / 36, 5);
});
