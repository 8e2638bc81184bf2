import { Button } from '#core/kit/Button.tsx';
import { useCadreWorkspace } from './workspace.ts';

/** Why nothing more can be changed, with the way out. */
export function PageError() {
  const { pageError, refresh } = useCadreWorkspace();
  if (!pageError) return null;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-small">
      <p role="alert" className="text-bad">
        {pageError}
      </p>
      <Button variant="secondary" size="sm" onClick={refresh}>
        刷新后继续
      </Button>
    </div>
  );
}
