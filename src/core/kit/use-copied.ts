import { useEffect, useState } from 'react';

const SHOWN_MS = 2_000;

/** Copies a text and says for two seconds that it did; a refusal stays until the next try. */
export function useCopied(): [result: 'copied' | 'refused' | undefined, copy: (text: string) => void] {
  const [result, setResult] = useState<'copied' | 'refused'>();
  useEffect(() => {
    if (result !== 'copied') return;
    const timer = setTimeout(() => setResult(undefined), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [result]);

  async function copy(text: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(text);
      setResult('copied');
    } catch {
      setResult('refused');
    }
  }
  return [result, (text) => void copy(text)];
}
