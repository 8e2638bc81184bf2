/*
 * Leads one decision through two steps: a dialog for the reason and the self-review tick, then an
 * identity check that yields a proof token. Submitting the first dialog performs nothing; it only
 * switches to the second. The decision's own perform function runs after the check, with the
 * token, the reason and the tick together.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { LONGEST_REASON, SHORTEST_REASON } from '../../contract/content.ts';
import { PlatformReauthDialog } from '../../parts/PlatformReauthDialog.tsx';

export interface Decision {
  title: string;
  description: string;
  action: 'platform.content.review' | 'platform.content.offline';
  /**
   * Handed to the identity check together with the action. ResourceEditor puts the resource's id
   * here for taking offline and the revision's id for a review.
   */
  target: string;
  reason?: { label: string; isOptional?: boolean };
  /** What a reviewer ticks who may have made it herself. */
  selfReview?: string;
  /** Says whether it was done. */
  perform: (given: { proofToken: string; reason: string; selfReviewConfirmed: boolean }) => Promise<boolean>;
  /** Told when it was not done. */
  failure: string;
}

/** Asks whether something shall become public or go, and then who asks. */
export function DecisionDialogs({
  decision: { title, description, action, target, reason: asked, selfReview, perform, failure },
  selfReviewConfirmed,
  onSelfReview,
  isBusy,
  onClose,
}: {
  decision: Decision;
  selfReviewConfirmed: boolean;
  onSelfReview: (isConfirmed: boolean) => void;
  isBusy: boolean;
  onClose: () => void;
}) {
  const [reason, setReason] = useState('');
  const [isVerifying, setVerifying] = useState(false);

  // A false result becomes an exception, so onClose is skipped and the identity dialog, which
  // called this, receives the failure text.
  async function onVerified(proofToken: string) {
    if (!(await perform({ proofToken, reason, selfReviewConfirmed }))) throw new Error(failure);
    onClose();
  }

  // Both steps live in one component, so the typed reason is still in state when the first dialog
  // gives way to the second.
  if (isVerifying) {
    return <PlatformReauthDialog action={action} target={target} onVerified={onVerified} onClose={onClose} />;
  }
  // The minimum holds only for a reason that is asked for and not optional, and surrounding spaces
  // do not count towards it. The maximum below counts the raw text, spaces included.
  const isTooShort = Boolean(asked && !asked.isOptional) && reason.trim().length < SHORTEST_REASON;
  return (
    <Dialog
      open
      title={title}
      description={description}
      onClose={onClose}
      onSubmit={() => setVerifying(true)}
      cancellable
      footer={
        <Button type="submit" disabled={isTooShort || reason.length > LONGEST_REASON} paused={isBusy}>
          继续本人验证
        </Button>
      }
    >
      <div className="flex flex-col gap-4">
        {asked ? (
          <Field label={asked.label}>
            <LimitedTextarea maxLength={LONGEST_REASON} value={reason} onValueChange={setReason} />
          </Field>
        ) : null}
        {selfReview ? (
          <Checkbox checked={selfReviewConfirmed} onChange={(event) => onSelfReview(event.target.checked)}>
            {selfReview}
          </Checkbox>
        ) : null}
      </div>
    </Dialog>
  );
}
