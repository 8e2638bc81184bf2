import { useEffect, useState } from 'react';

/**
 * Copies a text and says so for two seconds, or for `shownMs`; a refusal stays until the next try. Browsers offer no
 * clipboard on plain http, and people may refuse it. `copy` answers whether it worked.
 */
export function useCopied(shownMs = 2_000) {
  const [result, setResult] = useState<'copied' | 'refused'>();
  useEffect(() => {
    if (result !== 'copied' || shownMs === Number.POSITIVE_INFINITY) return;
    const timer = setTimeout(() => setResult(undefined), shownMs);
    return () => clearTimeout(timer);
  }, [result, shownMs]);

  async function copy(text: string): Promise<boolean> {
    try {
      await navigator.clipboard.writeText(text);
      setResult('copied');
      return true;
    } catch {
      setResult('refused');
      return false;
    }
  }
  return [result, copy] as const;
}
