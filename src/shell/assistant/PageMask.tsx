import { MousePointer2 } from 'lucide-react';
import { useEffect, useState } from 'react';

/** Covers the page while the agent works there and shows where it presses. */
export function PageMask() {
  const [pointer, setPointer] = useState(() => ({ x: window.innerWidth - 60, y: window.innerHeight - 60 }));
  useEffect(() => {
    const follow = (event: Event) => setPointer((event as CustomEvent<{ x: number; y: number }>).detail);
    window.addEventListener('PageAgent::MovePointerTo', follow);
    return () => window.removeEventListener('PageAgent::MovePointerTo', follow);
  }, []);
  return (
    <div aria-hidden="true" className="-z-1 fixed inset-0 cursor-progress border-3 border-leaf">
      <MousePointer2
        style={{ translate: `${pointer.x}px ${pointer.y}px` }}
        className="-top-0.75 -left-0.75 absolute size-7 fill-leaf text-sheet drop-shadow-md transition-[translate] duration-300"
      />
      {/* The agent numbers all controls in this element and would make a visible one. */}
      <div id="playwright-highlight-container" hidden />
    </div>
  );
}
