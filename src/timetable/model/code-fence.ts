/** What an assistant answers often comes as one fenced block. Gives what lies inside, trimmed. */
export function withoutCodeFence(text: string): string {
  const whole = text.trim();
  const isFenced = whole.length >= 6 && whole.startsWith('```') && whole.endsWith('```');
  if (!isFenced) return whole;
  // No pattern over the whole text: on thousands of blanks it would take seconds.
  return whole
    .slice(3, -3)
    .replace(/^(?:json|text|tsv|plaintext)(?![\w-])/i, '')
    .trim();
}
