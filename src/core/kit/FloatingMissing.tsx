import { MissingPart } from '#core/late/MissingPart.tsx';
import { loadFloatingParts, useFloatingFailure } from './floating.ts';

/**
 * Stands in for a dialog, card or menu while the code for all of them is still loading, and says so when it can't be
 * loaded.
 */
export function FloatingMissing({ wanted, onClose }: { wanted: boolean; onClose: () => void }) {
  const failure = useFloatingFailure();
  if (!wanted || !failure) return null;
  return <MissingPart error={failure.error} onRetry={loadFloatingParts} onClose={onClose} />;
}
