import { useState } from 'react';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { useSaving } from '#core/request/use-saving.ts';

/** For a dialog that changes a class. `refusal` offers to read the class again: somebody else may have changed it. */
export function useClassChange(onReload: () => void, fallbackMessage: string) {
  const { isSaving, message, setMessage, save } = useSaving();
  const [failure, setFailure] = useState<unknown>();

  const run = (steps: () => Promise<void>) =>
    save(
      () =>
        steps().catch((error) => {
          setFailure(error);
          throw error;
        }),
      fallbackMessage,
    );

  const refusal = message !== '' && (
    <ServiceErrorPanel
      compact
      error={failure}
      fallbackMessage={fallbackMessage}
      retryLabel="重新读取班级"
      onRetry={() => {
        setMessage('');
        onReload();
      }}
    />
  );
  return { isSaving, run, refusal };
}
