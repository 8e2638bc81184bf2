/*
 * Renders a box with a picture, a title, an optional text and an optional action in place of data.
 * The tone picks the glyph and how insistently screen readers are told; a drawing from the caller
 * takes the glyph's place. `compact`, `mobileInline` and the presence of a drawing together decide
 * between a row and a centred column, and the later class choices follow from that.
 */
import { Check, GitCompareArrows, Inbox, Lock, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from './class-names.ts';
import { Spinner } from './Spinner.tsx';

export type StatusPanelTone = 'empty' | 'loading' | 'error' | 'permission' | 'conflict' | 'success';

/**
 * These elements are made once, when the module loads, and shared by the panels. The `Record` type
 * makes a new tone without a glyph a compile error.
 */
const glyphs: Record<StatusPanelTone, ReactNode> = {
  empty: <Inbox className="size-[50%] text-ink-3" />,
  loading: <Spinner className="size-[50%] text-primary" />,
  error: <TriangleAlert className="size-[50%] text-bad" />,
  permission: <Lock className="size-[50%] text-warn" />,
  conflict: <GitCompareArrows className="size-[50%] text-warn" />,
  success: <Check className="size-[50%] text-primary" />,
};

type StatusPanelProps = {
  title: string;
  description?: ReactNode;
  tone?: StatusPanelTone;
  /** A drawing in place of the glyph, as `<Yabao mood="sleep" />`. */
  illustration?: ReactNode;
  illustrationSrc?: string;
  illustrationAlt?: string;
  action?: ReactNode;
  compact?: boolean;
  /**
   * No breakpoint is tested for this: while it is set, the row holds at every width, and the title
   * is left to screen readers.
   */
  mobileInline?: boolean;
  className?: string;
};

/** Stands where the data would be and says why it isn't there. */
export function StatusPanel({
  title,
  description,
  tone = 'empty',
  illustration,
  illustrationSrc,
  illustrationAlt = '',
  action,
  compact = false,
  mobileInline = false,
  className,
}: StatusPanelProps) {
  // These two interrupt a screen reader; the other tones wait until it has finished speaking.
  const urgent = tone === 'error' || tone === 'conflict';
  // `illustrationSrc` wins over `illustration`. With neither, `drawing` is undefined and the `??`
  // below falls back to the glyph.
  const drawing = illustrationSrc ? (
    <EmptyIllustration
      src={illustrationSrc}
      alt={illustrationAlt}
      className={mobileInline ? 'size-10' : compact ? 'w-40 xl:w-48' : 'w-52 xl:w-64'}
    />
  ) : (
    illustration
  );
  // A compact panel with a drawing stays a column, as the picture is too wide to share a row with
  // the text.
  const inRow = mobileInline || (compact && !drawing);
  // "暂无学生" over "导入名单后显示在这里" says the same thing twice.
  const repeats = (tone === 'empty' || tone === 'success') && /暂无|没有/.test(title);
  // Hidden means `sr-only`, so the heading is still read out. "暂无学生" with a description is hidden;
  // without one it stays visible, or the panel would show no text at all.
  const titleHidden = mobileInline || (Boolean(description) && repeats);

  return (
    <div
      role={urgent ? 'alert' : 'status'}
      aria-live={urgent ? 'assertive' : 'polite'}
      className={classNames(
        'flex rounded-sheet border border-line-strong border-dashed bg-sunken/55 max-md:[[data-desktop-page-content]>&]:mx-4',
        inRow ? 'items-center gap-3 px-4 py-3' : 'flex-col items-center text-center',
        // In a narrow column the action goes below.
        inRow && !mobileInline && 'flex-wrap',
        !inRow && (compact ? 'p-4' : 'p-6'),
        className,
      )}
    >
      {drawing ?? (
        <span
          className={classNames(
            'grid shrink-0 place-items-center rounded-control bg-sunken',
            inRow ? 'size-8' : 'size-10',
          )}
        >
          {glyphs[tone]}
        </span>
      )}
      <div className={inRow ? classNames('min-w-0 flex-1', !mobileInline && 'basis-36') : drawing ? 'mt-1' : 'mt-2'}>
        <h3
          className={classNames(
            'font-semibold text-ink',
            compact ? 'text-small' : 'text-[15px]/6',
            titleHidden && 'sr-only',
          )}
        >
          {title}
        </h3>
        {description ? (
          <p
            className={classNames(
              compact ? 'text-note' : 'text-small',
              mobileInline && 'truncate',
              !inRow && !titleHidden && 'mt-1',
            )}
          >
            {description}
          </p>
        ) : null}
      </div>
      {action ? (
        <div className={classNames('flex shrink-0 flex-wrap gap-2', !inRow && 'mt-3 justify-center')}>{action}</div>
      ) : null}
    </div>
  );
}

export function EmptyIllustration({ src, alt, className }: { src: string; alt: string; className?: string }) {
  return <img src={src} alt={alt} loading="lazy" className={classNames('object-contain', className)} />;
}
