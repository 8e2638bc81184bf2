/** A page that opens doesn't read again what was read this long ago, when the pointer reached the link to it. */
export const STILL_NEW_MS = 1_000;
