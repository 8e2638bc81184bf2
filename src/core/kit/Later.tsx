import { type ReactNode, startTransition, useEffect, useState } from 'react';

/** What a page can do without for a moment: it is drawn in short steps once the rest is on the screen and answers. */
export function Later({ place = null, children }: { place?: ReactNode; children: ReactNode }) {
  const [isTime, setTime] = useState(false);
  useEffect(() => startTransition(() => setTime(true)), []);
  return isTime ? children : place;
}
