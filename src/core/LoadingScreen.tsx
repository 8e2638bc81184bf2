const ART = '/workbench/mascot/kelvo-mascot-loading';

/** Fills the page until the workbench can be shown. */
export function LoadingScreen({ label = '正在验证登录状态…' }: { label?: string }) {
  return (
    <div
      role="status"
      aria-live="polite"
      aria-label={label}
      className="grid min-h-dvh place-content-center justify-items-center gap-1 p-6 text-center"
    >
      <picture className="mb-2 block size-32">
        <source media="(prefers-reduced-motion: no-preference)" type="image/webp" srcSet={`${ART}.webp`} />
        <source media="(prefers-reduced-motion: no-preference)" srcSet={`${ART}.apng`} />
        <img src={`${ART}-static.png`} alt="" width={128} height={128} />
      </picture>
      <p className="font-semibold text-body text-ink">{label}</p>
      <p className="text-ink-3 text-small">芽宝正在准备你的工作台</p>
    </div>
  );
}
