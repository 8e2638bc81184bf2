/*
 * Draws toasts with sonner. While mounted, the host lends `display` to toasts.tsx, and each toast
 * goes to the sonner method named by its kind. One table of symbols and tones feeds both icons and
 * cards: a tone class sets `--tone`, from which the icon's background and the card's tint are
 * mixed or taken.
 */
import { type ReactNode, useEffect } from 'react';
import { Toaster, type ToasterProps, toast } from 'sonner';
import { classNames } from './kit/class-names.ts';
import { connectToastHost, type Toast, type ToastKind } from './toasts.tsx';

/**
 * The `Record` type makes a new kind fail to compile until it has an entry here.
 */
const glyphs: Record<ToastKind, { symbol: string; tone: string }> = {
  success: { symbol: '✓', tone: '[--tone:#00b96b]' },
  info: { symbol: 'i', tone: '[--tone:#3b82f6]' },
  warning: { symbol: '!', tone: '[--tone:#f59e0b]' },
  error: { symbol: '×', tone: '[--tone:#ef4444]' },
  loading: { symbol: '↻', tone: '[--tone:#64748b]' },
};

function glyph(kind: ToastKind): ReactNode {
  const { symbol, tone } = glyphs[kind];
  return (
    <span
      aria-hidden
      className={classNames(
        'mt-[3px] grid size-4 place-items-center rounded-full bg-(--tone) font-semibold text-[#fff] text-badge leading-none',
        tone,
        kind === 'loading' && 'animate-spin',
      )}
    >
      {symbol}
    </span>
  );
}

/**
 * Built once, as an icon depends on nothing but its kind.
 */
const icons = {
  success: glyph('success'),
  info: glyph('info'),
  warning: glyph('warning'),
  error: glyph('error'),
  loading: glyph('loading'),
};

/** A card as wide as its text. Over the teacher's pages it takes its kind's tone. */
const card =
  'flex min-h-11 w-max! max-w-[calc(100vw-32px)] items-start gap-2 rounded-pop border border-line bg-raised px-4 py-2.5 font-sans text-body text-ink shadow-pop left-1/2! -translate-x-1/2';
/**
 * Needs `--tone` on the same element, so it is joined with a tone class below. It mixes 40% of the
 * tone into the border and 6% into the background.
 */
const toned =
  'mixes:[:root:has([data-page-shell=teacher])_&]:border-[color-mix(in_srgb,var(--tone)_40%,transparent)] ' +
  'mixes:[:root:has([data-page-shell=teacher])_&]:bg-[color-mix(in_srgb,var(--tone)_6%,var(--color-raised))]';

/**
 * Works only as long as each kind is also the name of a method of `toast`.
 */
const display = ({ kind, message, options }: Toast) => toast[kind](message, options);

/** Loaded on demand by toasts.tsx. */
export function ToastHost(overrides: ToasterProps) {
  // What `connectToastHost` returns serves as the effect's cleanup.
  useEffect(() => connectToastHost(display), []);
  // `unstyled` drops sonner's own look, so these classes carry the card's. The overrides come last
  // and replace whole props: a caller's `toastOptions` isn't merged with this one.
  return (
    <Toaster
      position="top-center"
      visibleToasts={4}
      offset={14}
      mobileOffset={{ top: 14, left: 0, right: 0 }}
      icons={icons}
      toastOptions={{
        unstyled: true,
        classNames: {
          toast: card,
          success: classNames(glyphs.success.tone, toned),
          info: classNames(glyphs.info.tone, toned),
          warning: classNames(glyphs.warning.tone, toned),
          error: classNames(glyphs.error.tone, toned),
          description: 'text-ink-3 text-note',
          actionButton: 'ml-2 font-semibold text-primary',
        },
      }}
      {...overrides}
    />
  );
}
