import { BrandMark } from '#core/kit/BrandMark.tsx';

/** The mark with the product's name, or alone where there is no room. */
export function Brand({ compact = false, subtitle }: { compact?: boolean; subtitle?: string }) {
  if (compact) return <BrandMark size={30} />;
  return (
    <span className="flex items-center gap-2.5 font-semibold text-dialog text-nav-ink">
      <BrandMark size={28} />
      <span>
        课岚
        {subtitle ? <span className="block font-normal text-ink-3 text-note">{subtitle}</span> : null}
      </span>
    </span>
  );
}
