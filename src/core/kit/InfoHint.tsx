/*
 * Puts a small round icon button on the page that opens a Popover with an optional intro, a list
 * of titled explanations and free content, in that order.
 */
import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from './Button.tsx';
import { classNames } from './class-names.ts';
import { Popover } from './Popover.tsx';

/** An i in a circle that explains what stands beside it. */
export function InfoHint({
  label = '查看说明',
  intro,
  items = [],
  align = 'start',
  className,
  children,
}: {
  /**
   * Names both the button and the card, since the card has no heading for itself.
   */
  label?: string;
  intro?: ReactNode;
  /**
   * The titles serve as React keys, so they must differ within one hint.
   */
  items?: readonly { title: string; description: ReactNode }[];
  align?: 'start' | 'center' | 'end';
  className?: string;
  children?: ReactNode;
}) {
  return (
    <Popover
      label={label}
      align={align}
      className="flex max-w-[min(320px,100vw-2rem)]! flex-col gap-2 text-small"
      trigger={
        <IconButton label={label} size="icon-sm" className={classNames('rounded-full!', className)}>
          <Info />
        </IconButton>
      }
    >
      {intro ? <p>{intro}</p> : null}
      {items.map((item) => (
        <div key={item.title}>
          <h3 className="font-semibold text-ink">{item.title}</h3>
          <p>{item.description}</p>
        </div>
      ))}
      {children}
    </Popover>
  );
}
