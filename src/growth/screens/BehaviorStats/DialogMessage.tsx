import { useState } from 'react';
import type { BehaviorDocument } from './use-behavior-document.ts';

/** What the page has said since the dialog opened: its own line lies behind it. */
export function DialogMessage({ document: { said } }: { document: BehaviorDocument }) {
  const [before] = useState(said);
  return (
    <p role="status" className="mt-3 text-small empty:hidden">
      {said !== before && said?.text}
    </p>
  );
}
