import { useEffect, useState } from 'react';

/** Whole seconds left, from `start(seconds)` down to 0. It goes by the clock: a sleeping computer loses nothing. */
export function useCountdown() {
  const [endsAt, setEndsAt] = useState(0);
  const [secondsLeft, setSecondsLeft] = useState(0);

  useEffect(() => {
    const tick = () => {
      const left = Math.max(0, Math.ceil((endsAt - Date.now()) / 1_000));
      setSecondsLeft(left);
      if (left === 0) clearInterval(timer);
    };
    const timer = setInterval(tick, 1_000);
    tick();
    return () => clearInterval(timer);
  }, [endsAt]);

  return { secondsLeft, start: (seconds: number) => setEndsAt(Date.now() + seconds * 1_000) };
}
