/*
 * Shows a waiting page with a label, at first with `Yabao` and after 600 ms with a picture from
 * the network. A timer sets the one flag that chooses between them. Unmounting clears it, so a
 * short load never requests the picture.
 */
import { useEffect, useState } from 'react';
import { Yabao } from './kit/Yabao.tsx';

const ART = '/workbench/mascot/kelvo-mascot-loading';

/** Most loads end before this; they need no picture from the network. */
const MOVING_ART_DELAY_MS = 600;

/** Fills the page until the workbench can be shown. */
export function LoadingScreen({ label = '正在验证登录状态…' }: { label?: string }) {
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLong(true), MOVING_ART_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);

  // With reduced motion neither source matches, and the static PNG is shown. Otherwise the browser
  // takes the WebP if it can, else the APNG.
  return (
    <div
      role="status"
      aria-live="polite"
      aria-label={label}
      className="grid min-h-dvh place-content-center justify-items-center gap-1 p-6 text-center"
    >
      {isLong ? (
        <picture>
          <source media="(prefers-reduced-motion: no-preference)" type="image/webp" srcSet={`${ART}.webp`} />
          <source media="(prefers-reduced-motion: no-preference)" srcSet={`${ART}.apng`} />
          <img src={`${ART}-static.png`} alt="" width={128} height={128} />
        </picture>
      ) : (
        <Yabao size={128} />
      )}
      <p className="mt-2 font-semibold text-body text-ink">{label}</p>
      <p className="text-ink-3 text-small">芽宝正在准备你的工作台</p>
    </div>
  );
}
