import { Spinner } from '#core/kit/Spinner.tsx';

/** What came of the last change, at the head of its card. */
export function SavedStatus({
  isSaving,
  status,
  failure,
  savingText,
}: {
  isSaving: boolean;
  status: string;
  failure: string;
  savingText?: string;
}) {
  return (
    <p role="status" className={failure ? 'text-bad text-small' : 'text-good text-small'}>
      {isSaving ? (
        <span className="inline-flex items-center gap-1.5">
          <Spinner />
          {savingText}
        </span>
      ) : (
        failure || status
      )}
    </p>
  );
}
