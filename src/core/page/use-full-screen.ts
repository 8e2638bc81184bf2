import { type RefObject, useEffect, useState } from 'react';

/** One part of the page over everything else. Where the browser has no full screen it covers the window by itself. */
export function useFullScreen(part: RefObject<HTMLElement | null>) {
  const [isOn, setOn] = useState(false);

  useEffect(() => {
    const follow = () => setOn(document.fullscreenElement !== null && document.fullscreenElement === part.current);
    document.addEventListener('fullscreenchange', follow);
    return () => document.removeEventListener('fullscreenchange', follow);
  }, [part]);

  async function toggle() {
    const element = part.current;
    if (!element) return;
    const isByBrowser = document.fullscreenElement === element;
    if (isOn && !isByBrowser) return setOn(false);
    try {
      if (document.fullscreenElement) await document.exitFullscreen();
      if (isByBrowser) return;
      if (element.requestFullscreen) await element.requestFullscreen();
      else setOn(true);
    } catch {
      setOn((present) => !present);
    }
  }

  return { isOn, toggle, leave: () => void (isOn && toggle()) };
}
