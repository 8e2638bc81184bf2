import { useEffect, useState } from 'react';

/**
 * Copies a text and says so for two seconds, or for `shownMs`; a refusal stays until the next try: people may refuse the
 * clipboard. `copy` answers whether it worked.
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
      if (window.isSecureContext) await navigator.clipboard.writeText(text);
      else copySelected(text);
      setResult('copied');
      return true;
    } catch {
      setResult('refused');
      return false;
    }
  }
  return [result, copy] as const;
}

/** On plain http browsers offer no clipboard, but still copy what is selected. */
function copySelected(text: string): void {
  const shown = document.createElement('span');
  shown.textContent = text;
  shown.style.cssText = 'position: fixed; opacity: 0; white-space: pre; user-select: text';
  // Beside the button: what lies outside an open dialog can't be selected.
  (document.activeElement?.parentElement ?? document.body).append(shown);
  const selection = document.getSelection();
  selection?.selectAllChildren(shown);
  const isCopied = document.execCommand('copy');
  selection?.removeAllRanges();
  shown.remove();
  if (!isCopied) throw new Error('copying was refused');
}
