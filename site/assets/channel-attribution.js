// Notes how a visitor found the workbench, until somebody signs in and the workbench hands it over. A plain script: it
// runs before the workbench's own modules.
(() => {
  const PENDING = 'kelvo.channel-attribution.v1';
  const THIS_VISIT = 'kelvo.channel-attribution.visit';

  /** @param {string} storage @param {string} key */
  function read(storage, key) {
    try {
      return JSON.parse(globalThis[storage].getItem(key));
    } catch {
      return null;
    }
  }

  /** @param {string} storage @param {string} key @param {object} value */
  function write(storage, key, value) {
    try {
      globalThis[storage].setItem(key, JSON.stringify(value));
    } catch {
      // A browser that keeps nothing tells nothing.
    }
  }

  function linkingHost() {
    try {
      return new URL(document.referrer).hostname;
    } catch {
      return '';
    }
  }

  /** What the address and the linking page say; nothing of who the visitor is. */
  function arrival() {
    const query = new URLSearchParams(location.search);
    const mark = (/** @type {string} */ name) => query.get(name)?.trim().slice(0, 100) || undefined;
    const linkedFrom = linkingHost();
    return {
      source: mark('utm_source'),
      medium: mark('utm_medium'),
      campaign: mark('utm_campaign'),
      referrer: linkedFrom && linkedFrom !== location.hostname ? linkedFrom : undefined,
      referred: query.has('ref') || query.has('referralCode') || undefined,
    };
  }

  // The first look into each waits for the browser to open it: that is over when the workbench's modules arrive.
  read('localStorage', PENDING);
  read('sessionStorage', THIS_VISIT);

  Object.assign(window, {
    KelvoChannelAttribution: {
      capture() {
        const now = arrival();
        const isMarked = Object.values(now).some((value) => value !== undefined);
        const noted = read('sessionStorage', THIS_VISIT);
        if (noted && (!isMarked || JSON.stringify(noted) === JSON.stringify(now))) return;
        write('sessionStorage', THIS_VISIT, now);
        const pending = read('localStorage', PENDING);
        if (!pending) write('localStorage', PENDING, { first: now });
        else if (isMarked) write('localStorage', PENDING, { ...pending, latest: now });
      },
      getPending: () => read('localStorage', PENDING),
      /** What was handed over is forgotten: the next visitor of a shared computer came in a way of their own. */
      clear() {
        try {
          localStorage.removeItem(PENDING);
        } catch {}
      },
    },
  });
})();
