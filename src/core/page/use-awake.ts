import { useRef, useState } from 'react';

const REST_MS = 3000;

/** Whether the pointer moved, or was pressed, a moment ago. */
export function useAwake() {
  const [isAwake, setAwake] = useState(false);
  const timer = useRef(0);
  function wake() {
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setAwake(false), REST_MS);
    setAwake(true);
  }
  return { isAwake, events: { onPointerMove: wake, onPointerDown: wake } };
}
