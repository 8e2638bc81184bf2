/**
 * Renders an alert line, or nothing at all for an empty text.
 */
export function StatusLine({ text }: { text: string }) {
  if (!text) return null;
  return (
    <p role="alert" className="text-bad text-small">
      ⚠️ {text}
    </p>
  );
}
