/**
 * Shows a titled note on a sunken ground; the body is plain text.
 */
export function DialogNote({ title, children }: { title: string; children: string }) {
  return (
    <div className="rounded-control bg-sunken px-3 py-2 text-small">
      <p className="font-semibold text-ink">{title}</p>
      <p>{children}</p>
    </div>
  );
}
