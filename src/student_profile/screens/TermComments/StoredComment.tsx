/** What a colleague has saved meanwhile, so that nobody replaces what she never saw. */
export function StoredComment({ body }: { body: string }) {
  return (
    <section aria-label="现在保存的评语" className="mb-3 rounded-control bg-warn-soft px-3 py-2">
      <h3 className="font-semibold text-small text-warn">现在保存的评语，保存后会被下面的文字替换</h3>
      <p className="whitespace-pre-wrap text-ink text-small">{body}</p>
    </section>
  );
}
