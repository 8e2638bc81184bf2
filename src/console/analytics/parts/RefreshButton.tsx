/*
 * A small button that calls `onClick` when pressed; while `isRefreshing` is true the kit's button
 * is told to pause and the icon, hidden from screen readers, spins.
 */
import { RefreshCw } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';

export function RefreshButton({
  isRefreshing = false,
  onClick,
  className,
}: {
  isRefreshing?: boolean;
  onClick: () => void;
  className?: string;
}) {
  return (
    <Button variant="secondary" size="sm" className={className} paused={isRefreshing} onClick={onClick}>
      <RefreshCw aria-hidden="true" className={classNames(isRefreshing && 'animate-spin')} />
      刷新
    </Button>
  );
}
