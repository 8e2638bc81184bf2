// Notes how a visitor found the workbench, until they sign in and the workbench hands it over. The service sends this
// file as /assets/channel-attribution. It is a plain script: it runs before the workbench's own modules.
(() => {
  const KEY = 'kelvo.channel-attribution.v1';

  /** @returns {{ first?: object, latest?: object, isPending?: boolean }} */
  function read() {
    try {
      return JSON.parse(localStorage.getItem(KEY) ?? '{}') ?? {};
    } catch {
      return {};
    }
  }

  /** @param {object} record */
  function write(record) {
    try {
      localStorage.setItem(KEY, JSON.stringify(record));
    } catch {
      // A browser that keeps nothing tells nothing.
    }
  }

  /** What the address and the linking page say; nothing of who the visitor is. */
  function arrival() {
    const query = new URLSearchParams(location.search);
    const mark = (/** @type {string} */ name) => query.get(name)?.trim().slice(0, 100) || undefined;
    const linkedFrom = URL.canParse(document.referrer) ? new URL(document.referrer).hostname : '';
    return {
      source: mark('utm_source'),
      medium: mark('utm_medium'),
      campaign: mark('utm_campaign'),
      referrer: linkedFrom && linkedFrom !== location.hostname ? linkedFrom : undefined,
      referred: query.has('ref') || query.has('referralCode') || undefined,
    };
  }

  Object.assign(window, {
    KelvoChannelAttribution: {
      capture() {
        const { first, latest } = read();
        const current = arrival();
        const isMarked = Object.values(current).some((value) => value !== undefined);
        if (!first) write({ first: current, isPending: true });
        else if (isMarked && JSON.stringify(current) !== JSON.stringify(latest ?? first)) {
          write({ first, latest: current, isPending: true });
        }
      },
      getPending() {
        const { first, latest, isPending } = read();
        return first && isPending ? { first, latest } : null;
      },
      clear() {
        write({ ...read(), isPending: false });
      },
    },
  });
})();
