/** Shows, above a field, what was saved in it elsewhere meanwhile, so that nobody overwrites a value unseen. */
export function StoredNow({ name, value }: { name: string /** undefined: nothing new. */; value: string | undefined }) {
  if (value === undefined) return null;
  return (
    <section aria-label={`已保存的${name}`} className="rounded-control bg-warn-soft px-3 py-2 text-small">
      <h3 className="font-semibold text-warn">已保存的{name}（你保存后会被替换）</h3>
      <p className="whitespace-pre-wrap break-words text-ink">{value || '（空）'}</p>
    </section>
  );
}
