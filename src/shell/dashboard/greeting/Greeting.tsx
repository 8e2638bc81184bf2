import { useEffect, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { whenIdle } from '#core/page/when-idle.ts';
import { dailyQuoteFor } from './daily-quote.ts';
import { greetingForTime, greetingHeroArt } from './greeting.ts';

/** Good morning over the hills, which rise out of the sheet from the left, so that the words stand on plain ground. */
export function Greeting({ now, name, today }: { now: Date; name: string; today: string }) {
  const { theme, title } = greetingForTime(now.getHours(), name, now.getMinutes());
  const { url, top, height, width, sheetHeight } = greetingHeroArt[theme];
  const isNight = theme === 'evening';
  const isDrawn = useLatePicture(url);
  return (
    <header
      style={{ aspectRatio: `${width} / ${height}` }}
      className={classNames(
        'relative flex min-h-32 w-full flex-col justify-center overflow-hidden rounded-sheet bg-sheet px-6 max-md:min-h-30 max-md:rounded-none max-md:border-line max-md:border-b max-md:px-4',
        isNight && 'dark',
      )}
    >
      <div
        aria-hidden="true"
        className={classNames(
          'absolute inset-0 bg-no-repeat transition-opacity duration-240 [mask-image:linear-gradient(to_right,rgb(0_0_0/.08),rgb(0_0_0/.22)_30%,#000_55%)] max-md:[mask-image:linear-gradient(to_right,rgb(0_0_0/.08),rgb(0_0_0/.22)_45%,#000_80%)]',
          !isDrawn && 'opacity-0',
          !isNight && 'dark:bg-[#6f9683] dark:bg-blend-multiply',
        )}
        style={
          isDrawn
            ? {
                backgroundImage: `url("${url}")`,
                backgroundSize: `auto ${(sheetHeight / height) * 100}%`,
                // Where the drawing is cut, the school and the sun stay beside the words.
                backgroundPosition: `75% ${(top / (sheetHeight - height || 1)) * 100}%`,
              }
            : undefined
        }
      />
      <h1 className="relative font-semibold text-hero text-ink max-md:text-page">{title}！</h1>
      <p className="relative max-w-[60%] text-body text-ink-2">{dailyQuoteFor(today)}</p>
    </header>
  );
}

/** True once the picture has come. It is fetched when the browser has nothing better to do. */
function useLatePicture(url: string): boolean {
  const [drawn, setDrawn] = useState('');
  useEffect(() => {
    const picture = new Image();
    picture.onload = () => setDrawn(url);
    const fetchIt = () => {
      picture.src = url;
    };
    whenIdle(fetchIt);
    return () => {
      picture.onload = null;
    };
  }, [url]);
  return drawn === url;
}
