/*
 * Runs one requestAnimationFrame loop per change of `value`, from the number last drawn to the new
 * one. The ref and the state hold the same number: the state draws it, and the ref lets the effect
 * read it without running again on each frame.
 */
import { useEffect, useRef, useState } from 'react';

type CountUpProps = {
  value: number;
  /** Milliseconds, as is `delay`. */
  duration?: number;
  delay?: number;
  prefix?: string;
  suffix?: string;
  decimals?: number;
  className?: string;
};

/** A number that counts to its new value from the one shown. Screen readers hear the final one only. */
export function CountUp({
  value,
  duration = 600,
  delay = 0,
  prefix = '',
  suffix = '',
  decimals = 0,
  className,
}: CountUpProps) {
  const [shown, setShown] = useState(0);
  const lastShown = useRef(0);

  useEffect(() => {
    const from = lastShown.current;
    if (value === from) return;
    const instantly = duration <= 0 || window.matchMedia('(prefers-reduced-motion: reduce)').matches;
    const start = performance.now();
    let frame = requestAnimationFrame(function step(now) {
      const elapsed = now - start - delay;
      const progress = instantly ? 1 : Math.min(elapsed / duration, 1);
      if (elapsed >= 0) {
        // Fast first, then slower: from 0 to 100, half the time gives 100 * (1 - 0.5 ** 3) = 87.5.
        // The last frame takes `value` itself, so no rounding error remains.
        lastShown.current = progress === 1 ? value : from + (value - from) * (1 - (1 - progress) ** 3);
        setShown(lastShown.current);
      }
      // An instant change also waits out `delay`, though its progress is 1 from the start.
      if (elapsed < 0 || progress < 1) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [value, duration, delay]);

  const text = (number: number) => `${prefix}${number.toFixed(decimals)}${suffix}`;
  return (
    <span role="img" aria-label={text(value)} className={className}>
      {text(shown)}
    </span>
  );
}
