import { useEffect, useState } from 'react';
import { toastWarning } from '#core/toasts.tsx';
import {
  type ClassroomCountdown,
  countdownOf,
  pressCountdown,
  secondsLeft,
  startFresh,
} from '../../model/classroom-countdown.ts';

const LOOK_MS = 200;

/** Looks at the clock so often that no second is missed, and once more exactly at the end. */
function useSecondsLeft(countdown: ClassroomCountdown): number {
  /** Draws anew when another second, or another countdown, is seen. */
  const [, setSeen] = useState('');
  const { endsAt } = countdown;

  useEffect(() => {
    if (endsAt === null) return;
    const look = () => {
      setSeen(`${secondsLeft({ endsAt, restMs: 0 }, Date.now())} until ${endsAt}`);
      if (Date.now() >= endsAt) clearInterval(ticks);
    };
    const ticks = setInterval(look, LOOK_MS);
    // In a hidden tab repeated timers run once a minute; a single one is punctual.
    const end = setTimeout(look, endsAt - Date.now() + 5);
    document.addEventListener('visibilitychange', look);
    return () => {
      clearInterval(ticks);
      clearTimeout(end);
      document.removeEventListener('visibilitychange', look);
    };
  }, [endsAt]);

  return secondsLeft(countdown, Date.now());
}

export function useCountdown(minutes: number) {
  const [countdown, setCountdown] = useState(() => countdownOf(minutes));
  const left = useSecondsLeft(countdown);
  const isFinished = countdown.isStarted && left === 0;

  useEffect(() => {
    if (isFinished) toastWarning('⏰ 时间到！', { description: '本环节结束，可以进入下一个教学环节啦' });
  }, [isFinished]);

  return {
    totalSeconds: countdown.totalMs / 1_000,
    left,
    isFinished,
    isTicking: countdown.endsAt !== null && left > 0,
    isStarted: countdown.isStarted,
    setMinutes: (chosen: number) => setCountdown(countdownOf(chosen)),
    press: () => setCountdown((present) => pressCountdown(present, Date.now())),
    start: (chosen: number) => setCountdown(startFresh(countdownOf(chosen), Date.now())),
  };
}
