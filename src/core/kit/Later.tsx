import type { ReactNode } from 'react';
import { usePainted } from './use-painted.ts';

/** What a page can do without for a moment: it is drawn in short steps once the rest is on the screen and answers. */
export function Later({ place = null, children }: { place?: ReactNode; children: ReactNode }) {
  return usePainted() ? children : place;
}
