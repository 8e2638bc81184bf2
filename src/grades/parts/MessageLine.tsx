import { Check, TriangleAlert } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import type { BoardMessage } from './use-message.ts';

/** What a board has to say, in a place that is always kept: nothing below it moves. */
export function MessageLine({ message, className }: { message: BoardMessage | null; className?: string }) {
  const isBad = message?.tone === 'bad';
  const Icon = isBad ? TriangleAlert : Check;
  return (
    <div className={classNames('min-h-5 min-w-0 text-small', className)}>
      {message && (
        <p
          role={isBad ? 'alert' : 'status'}
          className={classNames('flex items-baseline gap-1.5', isBad ? 'text-bad' : 'text-good')}
        >
          <Icon className="size-3.5 shrink-0 translate-y-px" />
          {message.text}
        </p>
      )}
    </div>
  );
}
