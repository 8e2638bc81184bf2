import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';

export type StatusBadgeTone = 'success' | 'warning' | 'danger' | 'info' | 'muted';

const badgeTones: Record<StatusBadgeTone, string> = {
  success: 'border-good/35 text-good',
  warning: 'border-warn/45 bg-warn-soft text-warn',
  danger: 'border-bad/45 bg-bad-soft text-bad',
  info: 'border-info/45 bg-info-soft text-info',
  muted: 'border-line-strong bg-sheet text-ink-2',
};

/** A state in a word: 草稿, 进行中, 已驳回. What is normal in a table is plain text instead. */
export function StatusBadge({
  tone = 'muted',
  className,
  ...rest
}: ComponentProps<'span'> & { tone?: StatusBadgeTone }) {
  return (
    <span
      {...rest}
      className={classNames(
        'inline-flex h-5 shrink-0 items-center whitespace-nowrap rounded-stamp border px-1.5 font-normal text-badge',
        badgeTones[tone],
        className,
      )}
    />
  );
}

/** What somebody is or belongs to: an office, or with `club` a club. */
export function Tag({ club = false, className, ...rest }: ComponentProps<'span'> & { club?: boolean }) {
  return (
    <span
      {...rest}
      className={classNames(
        'inline-flex h-5 shrink-0 items-center whitespace-nowrap rounded-stamp px-1.5 font-normal text-[12px]/[18px]',
        club ? 'bg-warn-soft text-warn' : 'bg-sunken text-ink-2',
        className,
      )}
    />
  );
}
