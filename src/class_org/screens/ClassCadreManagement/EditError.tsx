import { useCadreWorkspace } from './workspace.ts';

/** Why the last edit was refused. */
export function EditError() {
  const { editError } = useCadreWorkspace().chart;
  if (!editError) return null;
  return (
    <p role="alert" className="mb-3 text-bad text-small">
      {editError}
    </p>
  );
}
