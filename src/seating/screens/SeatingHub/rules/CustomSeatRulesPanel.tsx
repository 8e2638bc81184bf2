/*
 * Edits the wishes for empty seats, zones and groups, and temporary locks, all held in the shared
 * draft. Rules are compiled here as well, but only to learn which of them have no effect at
 * present; the list itself shows every stored rule. Changes go out through useRuleChanges and
 * return with the next draft. One disabled flag, worked out at the top, locks all the parts
 * together.
 */
import { useMemo } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { compileCustomRules } from '../../../model/custom-rules.ts';
import { describeCustomRule, describeExpiry } from '../../../model/rule-forms.ts';
import { isBusy } from '../../../model/seating-draft.ts';
import { studentsTakingPart } from '../../../model/solver-input.ts';
import type { EmptySeatStrategy } from '../../../model/solver-records.ts';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { LimitList } from './LimitList.tsx';
import { NewRule } from './NewRule.tsx';
import { TemporaryLocks } from './TemporaryLocks.tsx';
import { useStudentNames } from './use-student-names.ts';
import { zonesOf } from './zones-of.ts';

/** What the teacher wants of zones, groups and seats, for good or for a while. */
export function CustomSeatRulesPanel() {
  const { draft } = useSeatingWorkbench();
  const { setCustomRules } = useRuleChanges();
  const names = useStudentNames();
  const { input, customRules } = draft;
  // Ids of rules that have expired or that the present students and layout cannot support. They
  // stay in the list with a note, so that the teacher can see and remove them. Compiling needs
  // just the students taking part, and is repeated only when the rules or the input change.
  const idle = useMemo(() => {
    const context = { students: studentsTakingPart(input), layout: input.layout };
    const { expiredRuleIds, unsupportedRuleIds } = compileCustomRules(customRules, context);
    return new Set([...expiredRuleIds, ...unsupportedRuleIds]);
  }, [customRules, input]);
  // Rules stay fixed while the draft is busy, and also while a saved plan is on view, because that
  // view is read-only.
  const disabled = isBusy(draft) || draft.viewingSaved;

  // The rows are made from customRules in its own order, without filtering. That is why the index
  // given to onRemove can be used directly on the array; a sorted or shortened list would delete
  // the wrong rule.
  return (
    <>
      <EmptySeats disabled={disabled} />
      <LimitList
        title="区域与小组规则"
        count={`${customRules.length} 条`}
        disabled={disabled}
        limits={customRules.map((rule) => {
          // Also names the rule in the label of its delete button, so that a screen reader can
          // tell the buttons apart.
          const summary = describeCustomRule(rule, names);
          const ending = describeExpiry(rule, '仅下一次保存');
          return {
            key: rule.id,
            text: (
              <>
                <span className="mr-2 text-ink">{rule.strength === 'required' ? '必须' : '尽量'}</span>
                {summary}
                {idle.has(rule.id) && <span className="text-warn"> · 当前未应用</span>}
                {ending && <span className="text-ink-3"> · {ending}</span>}
              </>
            ),
            removeLabel: `删除规则：${summary}`,
          };
        })}
        onRemove={(index) => setCustomRules(customRules.filter((_, place) => place !== index))}
      >
        <NewRule disabled={disabled} />
      </LimitList>
      <TemporaryLocks disabled={disabled} />
    </>
  );
}

/**
 * The Record type makes the compiler ask for a label as soon as a strategy is added. The order of
 * the entries is the order of the options.
 */
const EMPTY_SEATS: Record<EmptySeatStrategy, string> = {
  back: '集中留在后排',
  scatter: '分散留空',
  zone: '指定区域优先留空',
};

function EmptySeats({ disabled }: { disabled: boolean }) {
  const { layout, request } = useSeatingWorkbench().draft.input;
  const { setEmptySeats } = useRuleChanges();
  // A request without a strategy counts as 'back', and an unset zone becomes an empty string,
  // which selects the placeholder option.
  const { emptySeatStrategy = 'back', emptySeatZone = '' } = request;
  const zones = zonesOf(layout);
  return (
    <section aria-label="空座位置" className="border-line-strong border-t border-dashed py-3">
      <div className="grid gap-3 sm:grid-cols-2">
        <Field label="空座位置">
          <Select
            value={emptySeatStrategy}
            disabled={disabled}
            onChange={({ target }) => {
              // The cast holds because the option values are the keys of EMPTY_SEATS.
              const strategy = target.value as EmptySeatStrategy;
              // Switching to 'zone' keeps a zone set earlier and otherwise takes the first of the
              // layout, so the strategy does not start without one if the layout has zones. With
              // no zone set and zones A and B, this passes A. The other strategies pass undefined,
              // since a zone means nothing to them.
              setEmptySeats(strategy, strategy === 'zone' ? emptySeatZone || zones[0] : undefined);
            }}
          >
            {Object.entries(EMPTY_SEATS).map(([strategy, label]) => (
              <option key={strategy} value={strategy}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        {emptySeatStrategy === 'zone' && (
          <Field label="留空区域">
            <Select
              value={emptySeatZone}
              disabled={disabled}
              onChange={({ target }) => setEmptySeats('zone', target.value)}
            >
              <option value="">选择区域</option>
              {zones.map((zone) => (
                <option key={zone}>{zone}</option>
              ))}
            </Select>
          </Field>
        )}
      </div>
      <p className="mt-1 text-ink-3 text-note">固定座位和固定同桌优先；所选区域座位不足时，剩余空座会留在后排。</p>
    </section>
  );
}
