import { Check, TriangleAlert } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import type { BoardMessage } from './use-message.ts';

/**
 * What a board has to say, between its head and its content. The place is always kept: nothing below it moves. It stays in
 * sight: on a phone the buttons that it answers lie a screen further down.
 */
export function MessageLine({ message }: { message: BoardMessage | null }) {
  const isBad = message?.tone === 'bad';
  const Icon = isBad ? TriangleAlert : Check;
  return (
    <div className="pointer-events-none sticky top-(--top-bar) z-10 -my-2 min-h-5 text-small has-[p]:bg-canvas has-[p]:py-1 max-md:px-4">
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
