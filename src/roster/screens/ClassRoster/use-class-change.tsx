import { useState } from 'react';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';

/** For a dialog that changes a class. `refusal` offers to read the class again: somebody else may have changed it. */
export function useClassChange(onReload: () => void, fallbackMessage: string) {
  const [isRunning, setRunning] = useState(false);
  const [failure, setFailure] = useState<unknown>();

  async function run(steps: () => Promise<void>): Promise<void> {
    setRunning(true);
    setFailure(undefined);
    try {
      await steps();
    } catch (error) {
      setFailure(error);
    } finally {
      setRunning(false);
    }
  }

  const refusal = failure !== undefined && (
    <ServiceErrorPanel
      compact
      error={failure}
      fallbackMessage={fallbackMessage}
      retryLabel="重新读取班级"
      onRetry={() => {
        setFailure(undefined);
        onReload();
      }}
    />
  );
  return { isRunning, run, refusal };
}
