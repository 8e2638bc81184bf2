const OPT_OUT_KEY = 'kelvo.visual-behavior.opt-out.v1';

export const visualBehaviorPreferenceEvent = 'kelvo:visual-behavior-preference';

/** When the answer can't be read, the visitor counts as opted out. */
export function isVisualBehaviorOptedOut(): boolean {
  try {
    return localStorage.getItem(OPT_OUT_KEY) === '1';
  } catch {
    return true;
  }
}

/** False when the browser keeps nothing. */
export function setVisualBehaviorOptOut(optOut: boolean): boolean {
  try {
    if (optOut) localStorage.setItem(OPT_OUT_KEY, '1');
    else localStorage.removeItem(OPT_OUT_KEY);
  } catch {
    return false;
  }
  window.dispatchEvent(new Event(visualBehaviorPreferenceEvent));
  return true;
}
