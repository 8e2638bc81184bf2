/*
 * Draws the inputs for a score that is being entered or revised, driven wholly by the draft passed
 * in. No state is kept here: each edit sends the caller a complete new draft, which comes back as
 * the next props. Numbers remain text as typed, and checking them is left to the dialog around.
 * The fields per item appear only for the state PRESENT, when there are items and the exam is not
 * scored as a whole.
 */
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { LONGEST_REASON, SCORE_STATUSES, type ScoreStatus } from '../../../contract/scores.ts';
import { scoreStatusLabel } from '../../../model/score-status.ts';
import { type DraftItem, isScoredAsWhole, type ScoreDraft, sumOfItems } from './score-draft.ts';

/** State, total, items and reason of a score that is entered or revised. */
export function ScoreFields({
  draft,
  items,
  onChange,
  disabled,
  totalLabel,
  reasonPlaceholder,
}: {
  draft: ScoreDraft;
  items: readonly DraftItem[];
  /**
   * Gets the whole draft, not just the field that changed. Each handler therefore spreads the
   * current draft first; leaving that out would drop the other inputs.
   */
  onChange: (draft: ScoreDraft) => void;
  /**
   * Locks the fieldset, and with it the item fields and the reason. The total is also locked on
   * its own whenever the state is not PRESENT.
   */
  disabled: boolean;
  totalLabel: string;
  reasonPlaceholder: string;
}) {
  // Another state only hides the items and locks the total. What was typed stays in the draft, so
  // switching back to PRESENT brings it up again.
  const isPresent = draft.status === 'PRESENT';
  return (
    <fieldset data-unwatched disabled={disabled} className="flex flex-col gap-3">
      <div className="grid grid-cols-2 items-start gap-3">
        <Field label="状态">
          <Select
            value={draft.status}
            onChange={(event) => onChange({ ...draft, status: event.target.value as ScoreStatus })}
          >
            {SCORE_STATUSES.map((status) => (
              <option key={status} value={status}>
                {scoreStatusLabel(status)}
              </option>
            ))}
          </Select>
        </Field>
        <Field label={isPresent ? totalLabel : `${totalLabel}（非正常状态不记分）`}>
          <TextInput
            value={draft.total}
            onChange={(event) => onChange({ ...draft, total: event.target.value })}
            disabled={disabled || !isPresent}
            inputMode="decimal"
            placeholder="0 分是有效成绩"
          />
        </Field>
      </div>
      {isPresent && items.length > 0 && !isScoredAsWhole(items) ? (
        <ItemFields draft={draft} items={items} onChange={onChange} />
      ) : null}
      <Field label="修订原因（必填，随记录留痕）">
        <LimitedTextarea
          quiet
          maxLength={LONGEST_REASON}
          value={draft.reason}
          onValueChange={(reason) => onChange({ ...draft, reason })}
          placeholder={reasonPlaceholder}
        />
      </Field>
    </fieldset>
  );
}

/**
 * Item scores are held in draft.items under the item's code, which is also the React key, so codes
 * must be unique within an exam: two equal ones would share one text. A code without an entry yet
 * shows an empty text, which keeps the input controlled from the start.
 */
function ItemFields({
  draft,
  items,
  onChange,
}: {
  draft: ScoreDraft;
  items: readonly DraftItem[];
  onChange: (draft: ScoreDraft) => void;
}) {
  // Total and items are independent inputs: typing in an item changes the sum and difference
  // shown, not the total. Only the button copies the sum over, as text, so a sum of 55 becomes the
  // total "55".
  const { sum, difference } = sumOfItems(draft, items);
  return (
    <fieldset className="rounded-sheet border border-line px-4 py-3">
      <legend className="-ml-1 px-1 text-small">逐题得分</legend>
      <div className="grid grid-cols-2 gap-3">
        {items.map(({ code, fullScore }) => (
          <Field key={code} label={`${code} · 满分 ${fullScore}`}>
            <TextInput
              value={draft.items[code] ?? ''}
              onChange={(event) => onChange({ ...draft, items: { ...draft.items, [code]: event.target.value } })}
              inputMode="decimal"
              placeholder="得分"
            />
          </Field>
        ))}
      </div>
      <div className="mt-2 flex flex-wrap items-center justify-between gap-2">
        <p role="status" className="text-note">
          逐题合计 {sum} 分 · 与总分差额 {difference ?? '—'} 分
        </p>
        <Button variant="secondary" size="sm" onClick={() => onChange({ ...draft, total: String(sum) })}>
          使用逐题合计
        </Button>
      </div>
    </fieldset>
  );
}
