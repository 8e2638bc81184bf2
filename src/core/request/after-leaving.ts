/** Browsers send at most 64 KiB for a page that has gone. */
const MOST_BYTES_AFTER_LEAVING = 60_000;

/** For `keepalive`: whether a body arrives even when the tab is closed meanwhile. Browsers refuse to try with longer ones. */
export const arrivesAfterLeaving = (body: string): boolean =>
  new TextEncoder().encode(body).length < MOST_BYTES_AFTER_LEAVING;
