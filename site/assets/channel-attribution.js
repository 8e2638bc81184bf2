// Notes how a visitor arrived, until the workbench has handed it over after sign-in.
(() => {
  const PENDING = 'kelvo.attribution.pending';
  const THIS_VISIT = 'kelvo.attribution.visit';
  const inMemory = {};

  const read = (storage, key) => {
    try {
      return window[storage].getItem(key) ?? undefined;
    } catch {
      return inMemory[key];
    }
  };
  const write = (storage, key, value) => {
    inMemory[key] = value;
    try {
      if (value === undefined) window[storage].removeItem(key);
      else window[storage].setItem(key, value);
    } catch {}
  };
  const parse = (text) => {
    try {
      return JSON.parse(text);
    } catch {}
  };

  const linkingHost = () => {
    try {
      const { host } = new URL(document.referrer);
      return host === location.host ? undefined : host;
    } catch {}
  };

  // Only these marks of the address are taken: the rest of it may hold tokens.
  const arrival = () => {
    const query = new URLSearchParams(location.search);
    const mark = (name) => query.get(name)?.trim().slice(0, 100) || undefined;
    return {
      source: mark('utm_source'),
      medium: mark('utm_medium'),
      campaign: mark('utm_campaign'),
      referred: Boolean(query.get('ref') || query.get('referralCode')) || undefined,
      referrer: linkingHost(),
    };
  };

  window.KelvoChannelAttribution = {
    capture() {
      const now = arrival();
      const marked = Boolean(now.source || now.campaign || now.referred);
      const text = JSON.stringify(now);
      const noted = read('sessionStorage', THIS_VISIT);
      if (noted === text || (noted !== undefined && !marked)) return;
      write('sessionStorage', THIS_VISIT, text);
      const pending = parse(read('localStorage', PENDING));
      write(
        'localStorage',
        PENDING,
        JSON.stringify({ first: pending?.first ?? now, latest: marked ? now : pending?.latest }),
      );
    },
    getPending: () => parse(read('localStorage', PENDING)),
    clear: () => write('localStorage', PENDING, undefined),
  };
})();
