import { classNames } from './class-names.ts';

type StampTone = 'good' | 'warn' | 'info' | 'bad' | 'void';

const stampTones: Record<StampTone, string> = {
  good: 'border-good bg-sheet text-good',
  warn: 'border-warn bg-warn text-sheet',
  info: 'border-info bg-info text-sheet',
  bad: 'border-bad bg-bad text-sheet',
  void: 'border-field bg-sunken text-ink-3',
};

/** A state in one character: 正 迟 假 缺 废. `quiet` is the small one without an edge, for what is normal. */
export function Stamp({
  tone,
  quiet = false,
  className,
  children,
}: {
  tone: StampTone;
  quiet?: boolean;
  className?: string;
  children: string;
}) {
  return (
    <span
      className={classNames(
        'inline-grid shrink-0 place-items-center rounded-stamp font-semibold leading-none',
        stampTones[tone],
        quiet ? 'size-4 text-[11px]' : 'size-5 border text-[12px] print:bg-sheet print:text-ink',
        className,
      )}
    >
      {children}
    </span>
  );
}

const dotLooks = {
  ring: 'border-2 border-good',
  half: 'border-2 border-warn bg-linear-to-r from-50% from-warn to-50%',
  full: 'bg-bad',
  dotted: 'border-2 border-field border-dotted',
};

/**
 * One of a row of small marks, 5 apart: done, made up late, missing, not yet entered. `label` says it in words, unless they
 * stand beside it.
 */
export function StateDot({ look, label }: { look: keyof typeof dotLooks; label?: string }) {
  return (
    <span
      {...(label ? { role: 'img', 'aria-label': label, title: label } : { 'aria-hidden': true })}
      className={classNames(
        'inline-block size-2.5 shrink-0 rounded-full print:[print-color-adjust:exact]',
        dotLooks[look],
      )}
    />
  );
}
