import { useSyncExternalStore } from 'react';

export interface BrowserStore<Value> {
  read(): Value;
  /**
   * Works on what is stored now, perhaps by another tab. False when the browser could not keep the result. Nothing is
   * written when `make` returns what it was given, and `undefined` leaves nothing stored.
   */
  change(make: (stored: Value) => Value | undefined): boolean;
  subscribe(listener: () => void): () => void;
}

const CHANGED = 'kelvo:browser-store-changed';

/**
 * What lives in this browser alone: no service has a copy, so a change is written into what stands there at that moment,
 * never over it, and says whether it was kept. `parse` makes a value of whatever was stored, `undefined` for nothing.
 */
export function browserStore<Value>(key: string, parse: (stored: unknown) => Value): BrowserStore<Value> {
  let known: { text: string | null; value: Value } | null = null;

  function read(): Value {
    let text: string | null = null;
    try {
      text = window.localStorage.getItem(key);
    } catch {
      // No storage: nothing stored.
    }
    if (known?.text !== text || !known) known = { text, value: parse(parseJson(text)) };
    return known.value;
  }

  return {
    read,
    change(make) {
      const stored = read();
      const next = make(stored);
      if (next === stored) return true;
      try {
        if (next === undefined) window.localStorage.removeItem(key);
        else window.localStorage.setItem(key, JSON.stringify(next));
      } catch {
        return false; // full or switched off
      }
      window.dispatchEvent(new CustomEvent(CHANGED, { detail: key }));
      return true;
    },
    subscribe(listener) {
      const onOwnPage = (event: Event) => (event as CustomEvent).detail === key && listener();
      // Without a key the whole storage was emptied.
      const onOtherTab = (event: StorageEvent) => (event.key === key || event.key === null) && listener();
      window.addEventListener(CHANGED, onOwnPage);
      window.addEventListener('storage', onOtherTab);
      return () => {
        window.removeEventListener(CHANGED, onOwnPage);
        window.removeEventListener('storage', onOtherTab);
      };
    },
  };
}

export interface HoldingStore<Value> extends Pick<BrowserStore<Value>, 'read' | 'subscribe'> {
  change(make: (value: Value) => Value): boolean;
  /** Something waits for room in the browser: a reload loses it. */
  isHolding(): boolean;
}

/**
 * Keeps in memory what the browser had no room for: the page goes on with it, and the next change tries to store it
 * again.
 */
export function holdingStore<Value>(stored: BrowserStore<Value>): HoldingStore<Value> {
  let held: ((value: Value) => Value)[] = [];
  let known: { stored: Value; value: Value } | null = null;
  const listeners = new Set<() => void>();
  const madeAgain = (changes: typeof held, value: Value) => changes.reduce((changed, make) => make(changed), value);

  return {
    read() {
      const value = stored.read();
      if (known?.stored !== value || !known) known = { stored: value, value: madeAgain(held, value) };
      return known.value;
    },
    change(make) {
      const changes = [...held, make];
      held = [];
      known = null;
      const isStored = stored.change((value) => madeAgain(changes, value));
      if (!isStored) held = changes;
      for (const listener of listeners) listener();
      return isStored;
    },
    isHolding: () => held.length > 0,
    subscribe(listener) {
      listeners.add(listener);
      const stop = stored.subscribe(listener);
      return () => {
        listeners.delete(listener);
        stop();
      };
    },
  };
}

function parseJson(text: string | null): unknown {
  try {
    return text === null ? undefined : JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The stored value; a change made here or in another tab shows at once. Make the store once, not at each drawing. */
export function useBrowserStore<Value>(store: Pick<BrowserStore<Value>, 'read' | 'subscribe'>): Value {
  return useSyncExternalStore(store.subscribe, store.read);
}
