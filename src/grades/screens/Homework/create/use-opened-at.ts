import { useState } from 'react';

/** When a dialog was opened last: the times that it suggests are of this hour, not of the page's first. */
export function useOpenedAt(open: boolean): Date {
  const [opening, setOpening] = useState({ open, at: new Date() });
  if (opening.open !== open) setOpening({ open, at: new Date() });
  return opening.at;
}
