/*
 * Lets `describeServiceError` turn any thrown value into tone, title and description, and draws
 * them in a panel with the caller's optional action.
 */
import type { ReactNode } from 'react';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';

/** Why something can't be shown, in place of it. */
export function ServiceFailure({ error, fallback, action }: { error: unknown; fallback: string; action?: ReactNode }) {
  const { tone, title, description } = describeServiceError(error, fallback);
  return <StatusPanel tone={tone} title={title} description={description} action={action} />;
}
