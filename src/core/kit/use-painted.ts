import { startTransition, useEffect, useState } from 'react';

/** False until what the component draws first is on the screen: what waits for this is drawn in short steps after it. */
export function usePainted(): boolean {
  const [isPainted, setPainted] = useState(false);
  useEffect(() => {
    // Only after the frame: before, it would hold it up.
    const frame = requestAnimationFrame(() => setTimeout(() => startTransition(() => setPainted(true))));
    return () => cancelAnimationFrame(frame);
  }, []);
  return isPainted;
}
