import { RefreshCw } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from './describe-service-error.ts';

/** Says why the service refused, where its answer would stand, and offers to read again. `Loaded` does so by itself. */
export function ServiceErrorPanel({
  error,
  fallbackMessage,
  retryLabel = '重新读取',
  onRetry,
  compact,
}: {
  error: unknown;
  fallbackMessage: string;
  retryLabel?: string;
  onRetry: () => void;
  compact?: boolean;
}) {
  const { tone, title, description } = describeServiceError(error, fallbackMessage);
  return (
    <StatusPanel
      tone={tone}
      title={title}
      description={description}
      compact={compact}
      action={
        <Button variant="secondary" size={compact ? 'sm' : 'md'} onClick={onRetry}>
          <RefreshCw />
          {retryLabel}
        </Button>
      }
    />
  );
}
