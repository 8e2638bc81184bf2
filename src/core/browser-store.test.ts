/*
 * Checks the stores that keep lists in the browser: what two users of one key see of each other,
 * and what happens when a write is refused. Two stores on the same key stand in for two tabs. A
 * full browser is imitated by replacing `setItem` with a function that throws.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { browserStore, holdingStore } from './browser-store.ts';

afterEach(() => vi.unstubAllGlobals());

/**
 * Accepts whatever was stored, so broken or missing data becomes an empty list.
 */
const names = (stored: unknown) => (Array.isArray(stored) ? stored.filter((name) => typeof name === 'string') : []);

test('two tabs that add something keep both, and each hears of it', () => {
  const { window } = openTab();
  const [one, other] = [browserStore('kelvo.names.v1', names), browserStore('kelvo.names.v1', names)];
  const heard = vi.fn();
  const stop = other.subscribe(heard);
  expect(other.read()).toEqual([]);
  expect(one.change((stored) => [...stored, '陈思远'])).toBe(true);
  expect(other.change((stored) => [...stored, '孙逸'])).toBe(true);
  expect(one.read()).toEqual(['陈思远', '孙逸']);
  // The same array, not just an equal one: React's `useSyncExternalStore` would draw without end
  // if each read gave a new object.
  expect(one.read()).toBe(one.read());
  // One call for each change, the store's own included.
  expect(heard).toHaveBeenCalledTimes(2);
  stop();
  // Written past the store, so no change is announced; the next read still notices that the text
  // differs.
  window.localStorage.setItem('kelvo.names.v1', '{broken');
  expect(one.read()).toEqual([]);
});

test('what the browser has no room for is not called stored', () => {
  const { window } = openTab();
  const store = browserStore('kelvo.names.v1', names);
  store.change(() => ['陈思远']);
  window.localStorage.setItem = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  expect(store.change((stored) => [...stored, '孙逸'])).toBe(false);
  expect(store.read()).toEqual(['陈思远']);
});

test('a page can go on with what was refused; it is stored with the next change, on top of what others stored', () => {
  const { window } = openTab();
  const store = holdingStore(browserStore('kelvo.names.v1', names));
  const { localStorage } = window;
  const { setItem } = localStorage;
  localStorage.setItem = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  expect(store.change((stored) => [...stored, '孙逸'])).toBe(false);
  expect([store.read(), store.isHolding()]).toEqual([['孙逸'], true]);
  localStorage.setItem = setItem;
  // Stored by somebody else while 孙逸 is still held. The held change is a function, not a finished
  // list, so it is applied again to the new list and 陈思远 stays.
  localStorage.setItem('kelvo.names.v1', '["陈思远"]');
  expect(store.read()).toEqual(['陈思远', '孙逸']);
  expect(store.change((stored) => [...stored, '欧阳亦凡'])).toBe(true);
  expect([store.read(), store.isHolding()]).toEqual([['陈思远', '孙逸', '欧阳亦凡'], false]);
});
