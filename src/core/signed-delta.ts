/** A change as people write one: +2, 0, -1. */
export const formatSignedDelta = (delta: number) => (delta > 0 ? `+${delta}` : String(delta));
