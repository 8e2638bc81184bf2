/** The open book whose pages are two leaves. The name beside it is text: `text-dialog font-semibold text-nav-ink`. */
export function BrandMark({ size = 32 }: { size?: number }) {
  return (
    <svg width={size} height={size} viewBox="0 0 32 32" aria-hidden="true">
      <path d="M15.2 25.5C15.2 15.5 10.5 9.6 2.5 8.2c-.5 9.7 3.5 16.3 12.7 17.3z" fill="var(--color-nav-ink)" />
      <path d="M16.8 25.5c0-12 4.6-18.7 12.7-20.3.7 11.7-3.3 19.1-12.7 20.3z" fill="var(--color-leaf)" />
    </svg>
  );
}
