import { useEffect } from 'react';
import { NewClassFields } from '#roster/parts/NewClassFields.tsx';
import type { FirstClassWizard } from './use-first-class.ts';

export function ClassroomFields({ wizard: { draft, errors, change, leaveName } }: { wizard: FirstClassWizard }) {
  // Loads the next step ahead of time.
  useEffect(() => void import('./RosterChoice.tsx').catch(() => undefined), []);
  return (
    <div className="grid max-w-120 gap-3">
      <NewClassFields draft={draft} errors={errors} autoFocus onChange={change} onLeaveName={leaveName} />
    </div>
  );
}
