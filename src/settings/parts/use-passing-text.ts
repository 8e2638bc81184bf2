import { useEffect, useState } from 'react';

/** What a panel has just done; the text goes by itself. */
export function usePassingText(shownMs: number) {
  const [text, setText] = useState('');
  useEffect(() => {
    if (!text) return;
    const timer = setTimeout(() => setText(''), shownMs);
    return () => clearTimeout(timer);
  }, [text, shownMs]);
  return [text, setText] as const;
}
