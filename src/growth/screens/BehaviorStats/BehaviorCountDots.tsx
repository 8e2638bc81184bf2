const MOST_DOTS = 8;

/** A count that is seen before it is read. */
export function BehaviorCountDots({ count }: { count: number }) {
  return (
    <span role="img" aria-label={`已记录 ${count} 次`} className="flex items-center gap-[3px] text-ink-3 text-note">
      {count === 0 && <span className="size-2 shrink-0 rounded-full border border-field border-dashed" />}
      {Array.from({ length: Math.min(count, MOST_DOTS) }, (_, dot) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the dots are all alike
        <span key={dot} className="size-2 shrink-0 rounded-full bg-warn" />
      ))}
      {count > MOST_DOTS && `+${count - MOST_DOTS}`}
    </span>
  );
}
