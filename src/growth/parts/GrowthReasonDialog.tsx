/*
 * Shows a form that asks for a reason before an action goes ahead. The caller owns all state:
 * typing, closing and confirming are reported through callbacks, and the new values come back as
 * props. An error appears below the field as an alert while the typed reason stays.
 */
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { LONGEST_REASON, SHORTEST_REASON } from '#roster/contract.ts';

interface GrowthReasonDialogProps {
  open: boolean;
  title: string;
  description: string;
  /** As typed; whoever sends it trims it. */
  reason: string;
  /**
   * Also used while busy, with 中… added after it, so it should read well as a short verb.
   */
  submitLabel: string;
  busy: boolean;
  /** Why the action failed. */
  error?: string;
  /**
   * Called here with false only; opening is up to the caller.
   */
  onOpenChange: (open: boolean) => void;
  onReasonChange: (reason: string) => void;
  onConfirm: () => void;
  /** What else is to be filled in, above the reason. */
  children?: ReactNode;
}

/** Asks why something is taken back. It stays open until the caller closes it. */
export function GrowthReasonDialog(props: GrowthReasonDialogProps) {
  const { open, title, description, reason, submitLabel, busy, error, children } = props;
  const { onOpenChange, onReasonChange, onConfirm } = props;
  // The lower limit counts trimmed text, so blanks alone don't pass; the upper one counts
  // everything typed, as the field's own limit does. The result disables the button and is tested
  // again on submit, so `onConfirm` isn't called with an incomplete reason.
  const isComplete = reason.trim().length >= SHORTEST_REASON && reason.length <= LONGEST_REASON;
  const close = () => onOpenChange(false);
  return (
    <Dialog
      open={open}
      onClose={close}
      busy={busy}
      title={title}
      description={description}
      onSubmit={() => isComplete && onConfirm()}
      cancellable
      footer={
        <Button type="submit" disabled={!isComplete} loading={busy} loadingText={`${submitLabel}中…`}>
          {submitLabel}
        </Button>
      }
    >
      {children}
      <Field label="原因" required>
        <LimitedTextarea
          maxLength={LONGEST_REASON}
          value={reason}
          onValueChange={onReasonChange}
          placeholder="请填写原因（至少 2 个字）"
        />
      </Field>
      {error && (
        <p role="alert" className="text-bad text-small">
          ⚠ {error}
        </p>
      )}
    </Dialog>
  );
}
