import { MissingPart } from '#core/late/MissingPart.tsx';
import { loadFloatingParts, useFloatingFailure } from './floating.ts';

/** In place of a dialog, card or menu that is wanted while nothing can float yet: says so when that can't be fetched. */
export function FloatingMissing({ wanted, onClose }: { wanted: boolean; onClose: () => void }) {
  const failure = useFloatingFailure();
  if (!wanted || !failure) return null;
  return <MissingPart error={failure.error} onRetry={loadFloatingParts} onClose={onClose} />;
}
