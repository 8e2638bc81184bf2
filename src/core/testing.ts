import { vi } from 'vitest';

/** One request that left the page and waits for its answer. */
class SentRequest {
  readonly url: URL;
  readonly method: string;
  readonly headers: Headers;
  readonly body: BodyInit | null | undefined;
  readonly keepalive: boolean;
  readonly response: Promise<Response>;
  #resolve: (response: Response) => void = () => {};
  #reject: (error: unknown) => void = () => {};

  constructor(target: RequestInfo | URL, init: RequestInit = {}) {
    this.url = new URL(target instanceof Request ? target.url : target, 'http://tab.test');
    this.method = init.method ?? 'GET';
    this.headers = new Headers(init.headers);
    this.body = init.body;
    this.keepalive = init.keepalive ?? false;
    this.response = new Promise((resolve, reject) => {
      this.#resolve = resolve;
      this.#reject = reject;
    });
    init.signal?.addEventListener('abort', () => this.#reject(init.signal?.reason));
  }

  answer(body: unknown, init: ResponseInit = {}): void {
    this.#resolve(Response.json(body, init));
  }

  succeed(data: unknown): void {
    this.answer({ ok: true, data });
  }

  refuse(status: number, code: string, message = ''): void {
    this.answer({ ok: false, error: { code, message } }, { status });
  }

  breakOff(): void {
    this.#reject(new TypeError('Failed to fetch'));
  }
}

class MemoryStorage implements Storage {
  readonly #items = new Map<string, string>();
  get length() {
    return this.#items.size;
  }
  clear() {
    this.#items.clear();
  }
  getItem(key: string) {
    return this.#items.get(key) ?? null;
  }
  key(index: number) {
    return [...this.#items.keys()][index] ?? null;
  }
  removeItem(key: string) {
    this.#items.delete(key);
  }
  setItem(key: string, value: string) {
    this.#items.set(key, String(value));
  }
}

/**
 * A browser tab inside Node, for rules about requests in flight, storage and events: each request waits until
 * the test answers it, so that any order of answers can be tried. `vi.unstubAllGlobals()` closes the tab.
 */
export function openTab(address = '/workbench/') {
  const sent: SentRequest[] = [];
  const events: string[] = [];
  const url = new URL(address, 'http://tab.test');
  const location = {
    origin: url.origin,
    hostname: url.hostname,
    href: url.href,
    pathname: url.pathname,
    search: url.search,
    hash: url.hash,
    replace: vi.fn<(address: string) => void>(),
    reload: vi.fn<() => void>(),
  };
  const window = Object.assign(new EventTarget(), {
    location,
    sessionStorage: new MemoryStorage(),
    localStorage: new MemoryStorage(),
  });
  const dispatch = window.dispatchEvent.bind(window);
  window.dispatchEvent = (event) => {
    events.push(event.type);
    return dispatch(event);
  };
  vi.stubGlobal('window', window);
  vi.stubGlobal('location', location);
  vi.stubGlobal('sessionStorage', window.sessionStorage);
  vi.stubGlobal('localStorage', window.localStorage);
  vi.stubGlobal('fetch', (target: RequestInfo | URL, init?: RequestInit) => {
    const request = new SentRequest(target, init);
    sent.push(request);
    return request.response;
  });

  return {
    window,
    location,
    /** The names of all events raised on the window, in order. */
    events,
    sent,
    /** The oldest request to this path that nobody has taken yet; waits until it is sent. */
    async request(path: string): Promise<SentRequest> {
      const find = () => {
        const index = sent.findIndex((request) => request.url.pathname === path);
        if (index < 0)
          throw new Error(`No request to ${path}; waiting: ${sent.map((request) => request.url.pathname)}`);
        return sent.splice(index, 1)[0] as SentRequest;
      };
      return vi.waitFor(find, { timeout: 10_000, interval: 5 }); // a module may have to load first
    },
  };
}
