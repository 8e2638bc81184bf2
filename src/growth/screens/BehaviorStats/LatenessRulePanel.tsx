/*
 * Edits the rule that says at which counts of lateness a follow-up is due. The form shows a draft:
 * the stored rule until something is typed, then a local copy tied to the number of saves at that
 * moment. Saving checks the draft, dates it today and writes it through the document. Nothing
 * resets the draft by hand, since a higher number of saves makes it stale.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { ThresholdRule, ThresholdTier } from '../../contract/behavior-stats.ts';
import { isCompleteRule, withLatenessRule } from '../../model/behavior-stats.ts';
import { CountInput } from './CountInput.tsx';
import type { BehaviorPage } from './use-behavior-page.ts';

/** From how often on something has to be done, and what. What is typed ends with the next save, whatever was saved. */
export function LatenessRulePanel({ page }: { page: BehaviorPage }) {
  const { rule, view, document } = page;
  // The -1 belongs to no number of saves, so until the first edit the form follows `rule`, even
  // when that changes after the panel was mounted.
  const [edited, setEdited] = useState({ rule, since: -1 });
  // Text typed when `saves` was 2 is shown as long as it is 2. At 3 the form falls back to the
  // stored rule.
  const draft = edited.since === document.saves ? edited.rule : rule;
  // Builds on `draft` and not on `edited.rule`, so the first edit after a save starts from the
  // stored rule and doesn't bring back stale text. Two calls within one render would start from
  // the same draft, and the second would win.
  const edit = (fields: Partial<ThresholdRule>) => setEdited({ rule: { ...draft, ...fields }, since: document.saves });
  // Tiers are found by id and keep their places, because the counts are expected to rise from one
  // tier to the next.
  const editTier = (id: string, fields: Partial<ThresholdTier>) =>
    edit({ thresholds: draft.thresholds.map((tier) => (tier.id === id ? { ...tier, ...fields } : tier)) });

  function save() {
    // An incomplete rule is answered with a message only. The draft is untouched and can be
    // corrected.
    if (!isCompleteRule(draft)) return document.say('档位次数必须递增，并且每档都要填写跟进措施');
    // The date is set anew with each save, so even a change of wording makes the rule count from
    // today.
    const saved = { ...draft, effectiveFromDate: view.today };
    void document.persistBehaviorStats((state) => withLatenessRule(state, saved));
  }

  return (
    <Sheet aria-label="迟到跟进档位">
      <SheetHead
        title="迟到跟进档位"
        description="跨过档位后生成待确认事项，措施由教师确认；规则修改从保存日开始计数，已建跟进保留。"
      />
      <form
        noValidate
        className="flex flex-col gap-3 px-5 pb-4 max-md:px-4"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page again. Its own
          // checks are off through `noValidate`, which leaves the judgement to `isCompleteRule`.
          event.preventDefault();
          save();
        }}
      >
        <div className="grid grid-cols-2 gap-3">
          <Field label="统计周期">
            <Select
              value={draft.period}
              onChange={(event) => edit({ period: event.target.value as ThresholdRule['period'] })}
            >
              <option value="MONTH">自然月</option>
              <option value="WEEK">自然周</option>
              <option value="TERM" disabled={!view.term.startsOn}>
                本学期
              </option>
            </Select>
          </Field>
          <Field label="预警次数">
            <CountInput min={0} count={draft.warningAt} onCount={(warningAt) => edit({ warningAt })} />
          </Field>
        </div>
        <Checkbox checked={draft.active} onChange={(event) => edit({ active: event.target.checked })}>
          启用预警与分级跟进
        </Checkbox>
        {draft.thresholds.map(({ id, count, measure }, index) => (
          <div key={id} className="grid grid-cols-[3.5rem_4.5rem_minmax(0,1fr)] items-center gap-2">
            <span className="text-small">第 {index + 1} 档</span>
            <CountInput
              min={1}
              aria-label={`第 ${index + 1} 档次数`}
              count={count}
              onCount={(next) => editTier(id, { count: next })}
            />
            <TextInput
              aria-label={`第 ${index + 1} 档跟进措施`}
              maxLength={240}
              value={measure}
              onChange={(event) => editTier(id, { measure: event.target.value })}
            />
          </div>
        ))}
        <Button type="submit" variant="secondary" paused={!document.canWrite} className="self-start">
          保存规则
        </Button>
      </form>
    </Sheet>
  );
}
