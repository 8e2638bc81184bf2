/*
 * Builds one custom seat rule from a form and appends it to the draft's rules. `NewRule` owns the
 * whole form; the detail components only read it and send back the parts that changed. On each
 * render the form is turned into a rule, and the add button stays disabled until that succeeds.
 * Which detail fields appear depends on the chosen kind, while strength and expiry are asked for
 * with all of them.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { CustomSeatRule } from '#shell/preferences/model/seating-rules.ts';
import { physicalGroupIds } from '../../../model/custom-rules.ts';
import {
  EMPTY_RULE_FORM,
  isPairKind,
  LEAST_DISTANCE,
  MOST_DISTANCE,
  OWN_RULE_KINDS,
  type OwnRuleKind,
  type RuleForm,
  ruleFromForm,
} from '../../../model/rule-forms.ts';
import { MOST_RULES } from '../../../model/rule-memory.ts';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { ExpiryFields } from './ExpiryFields.tsx';
import { NumberField } from './NumberField.tsx';
import { StudentSelect } from './StudentSelect.tsx';
import { useStudentNames } from './use-student-names.ts';
import { zonesOf } from './zones-of.ts';

/**
 * Typed as a full record, so a new strength does not compile until it has a label here. The order
 * is that of the options.
 */
const STRENGTHS: Record<CustomSeatRule['strength'], string> = {
  required: '必须满足（无解时禁止保存）',
  preferred: '尽量满足（影响评分）',
};

/**
 * The keys become option values that `ExpiryFields` casts to an expiry kind without a check, so
 * each key must be a real kind.
 */
const ENDINGS = {
  never: '持续生效',
  once: '下次成功保存后结束',
  untilDate: '截止日期',
  rotationsRemaining: '剩余轮换次数',
};

/** The form keeps what it holds: the next rule is often much the same. */
export function NewRule({ disabled }: { disabled: boolean }) {
  const { customRules } = useSeatingWorkbench().draft;
  const { setCustomRules } = useRuleChanges();
  const [form, setForm] = useState(EMPTY_RULE_FORM);
  const [message, setMessage] = useState('');
  // Merges into the latest form rather than replacing it, so a field sends only its own part.
  // Values that the current kind does not show are kept too: `studentA` chosen for a zone rule is
  // still there after a switch to `minimum-distance`.
  const change = (part: Partial<RuleForm>) => setForm((present) => ({ ...present, ...part }));
  // Falsy while the form does not make a valid rule. The fields' `min` and `max` do not stop a
  // typed number from being reported, so `ruleFromForm` is what decides whether it is accepted.
  const rule = ruleFromForm(form);
  // Rules that came from a preset are in `customRules` as well and count towards the limit. `>=`
  // also covers a draft that already holds more than `MOST_RULES`.
  const isFull = customRules.length >= MOST_RULES;

  function add() {
    // The button is disabled without a rule; the check here also narrows the type, so nothing
    // empty can be appended.
    if (!rule) return;
    setCustomRules([...customRules, rule]);
    setMessage('规则已加入草稿；生成并确认新方案后才会生效。');
  }

  // In the status line a full list takes precedence over the confirmation of the last addition,
  // and the general hint is shown only before anything was added.
  return (
    <>
      <div className="mt-2 grid items-start gap-3 sm:grid-cols-2 lg:grid-cols-3">
        <Field label="规则类型">
          <Select
            value={form.kind}
            disabled={disabled}
            onChange={({ target }) => change({ kind: target.value as OwnRuleKind })}
          >
            {Object.entries(OWN_RULE_KINDS).map(([kind, label]) => (
              <option key={kind} value={kind}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <Field label="规则强度">
          <Select
            value={form.strength}
            disabled={disabled}
            onChange={({ target }) => change({ strength: target.value as CustomSeatRule['strength'] })}
          >
            {Object.entries(STRENGTHS).map(([strength, label]) => (
              <option key={strength} value={strength}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <RuleDetails form={form} change={change} disabled={disabled} />
        <ExpiryFields
          label="生效期限"
          choices={ENDINGS}
          value={form.expiry}
          onChange={(expiry) => change({ expiry })}
          disabled={disabled}
        />
      </div>
      <div className="mt-3 flex flex-wrap items-center gap-x-3 gap-y-1">
        <Button variant="secondary" disabled={disabled || isFull || !rule} onClick={add}>
          添加规则
        </Button>
        <p role="status" className="text-ink-3 text-note">
          {isFull
            ? `每个班级最多 ${MOST_RULES} 条规则，请先删除不用的规则。`
            : message || '预览、候选比较和取消计算不会扣减临时规则期限。'}
        </p>
      </div>
    </>
  );
}

interface RuleDetailsProps {
  /**
   * The complete form, including fields of other kinds; a component reads just those it shows.
   */
  form: RuleForm;
  change: (part: Partial<RuleForm>) => void;
  disabled: boolean;
}

/** What the chosen kind of rule has to know. */
function RuleDetails({ form, change, disabled }: RuleDetailsProps) {
  // Read before the early returns below, because React needs the same hooks in the same order on
  // each render and `kind` can change between renders.
  const { layout } = useSeatingWorkbench().draft.input;
  const { kind } = form;
  // The two group kinds ask for no single student, so they leave before the shared student fields.
  // A new kind that is not handled here gets the field for `studentA` by default.
  if (kind === 'group-rotation') return <RotationFields form={form} change={change} disabled={disabled} />;
  if (kind === 'group-capacity') return <CapacityFields form={form} change={change} disabled={disabled} />;
  // In the selects below an empty value means nothing chosen yet. Zone options carry no `value`,
  // so the browser uses their text. Seats are filtered before they are sorted: `filter` makes a
  // new array, so `sort` does not reorder the seats of the shared layout. They run by row and then
  // by column, so row 1, column 5 comes before row 2, column 1.
  return (
    <>
      <Field label={isPairKind(kind) ? '学生 A' : '学生'}>
        <StudentSelect value={form.studentA} disabled={disabled} onChange={(studentA) => change({ studentA })} />
      </Field>
      {isPairKind(kind) && (
        <Field label="学生 B">
          <StudentSelect
            value={form.studentB}
            taken={form.studentA}
            disabled={disabled}
            onChange={(studentB) => change({ studentB })}
          />
        </Field>
      )}
      {kind === 'student-zone' && (
        <Field label="目标区域">
          <Select value={form.zone} disabled={disabled} onChange={({ target }) => change({ zone: target.value })}>
            <option value="">选择区域</option>
            {zonesOf(layout).map((zone) => (
              <option key={zone}>{zone}</option>
            ))}
          </Select>
        </Field>
      )}
      {kind === 'group-leader-anchor' && (
        <Field label="锚定座位" hint="小组长身份由教师按当前名册选择；固定座位会作为必须规则参与求解。">
          <Select value={form.seatId} disabled={disabled} onChange={({ target }) => change({ seatId: target.value })}>
            <option value="">选择座位</option>
            {layout.seats
              .filter(({ active }) => active)
              .sort((a, b) => a.row - b.row || a.column - b.column)
              .map(({ seatId, zone, groupId }) => (
                <option key={seatId} value={seatId}>
                  {seatId} · {zone}区 · {groupId ?? '未分组'}
                </option>
              ))}
          </Select>
        </Field>
      )}
      {kind === 'minimum-distance' && (
        <NumberField
          label="最小距离"
          min={LEAST_DISTANCE}
          max={MOST_DISTANCE}
          value={form.distance}
          disabled={disabled}
          onChange={(distance) => change({ distance })}
        />
      )}
    </>
  );
}

function CapacityFields({ form, change, disabled }: RuleDetailsProps) {
  const { layout } = useSeatingWorkbench().draft.input;
  // The upper bound of both fields is the seat count of the whole layout, not of the chosen group.
  // The lower bound of the maximum follows the minimum: with a minimum of 3 the second field
  // starts at 3. Changing the minimum leaves the stored maximum as it is.
  const seatCount = layout.seats.length;
  return (
    <>
      <Field label="物理小组">
        <Select value={form.groupId} disabled={disabled} onChange={({ target }) => change({ groupId: target.value })}>
          <option value="">选择小组</option>
          {physicalGroupIds(layout).map((groupId) => (
            <option key={groupId}>{groupId}</option>
          ))}
        </Select>
      </Field>
      <NumberField
        label="最少人数"
        min={0}
        max={seatCount}
        value={form.minimum}
        disabled={disabled}
        onChange={(minimum) => change({ minimum })}
      />
      <NumberField
        label="最多人数"
        min={form.minimum}
        max={seatCount}
        value={form.maximum}
        disabled={disabled}
        onChange={(maximum) => change({ maximum })}
      />
    </>
  );
}

function RotationFields({ form: { members, step }, change, disabled }: RuleDetailsProps) {
  // Groups are counted to limit the step. With 6 groups the largest step is 5, since a sixth would
  // come round to the starting group. With one group or none, `Math.max` keeps the limit at 1, so
  // it does not fall below the field's minimum.
  const { layout } = useSeatingWorkbench().draft.input;
  // Iterated as pairs of id and name. A ticked student is appended to `members` and an unticked
  // one filtered out, so the ids stand in the order they were ticked, not in the order shown.
  const names = useStudentNames();
  return (
    <>
      <fieldset className="min-w-0 sm:col-span-2 lg:col-span-3">
        <legend className="text-small">选择组员（多选）</legend>
        <div className="mt-1 grid max-h-44 grid-cols-[repeat(auto-fill,minmax(7rem,1fr))] gap-x-3 overflow-y-auto rounded-control border border-field px-3 py-2">
          {[...names].map(([id, name]) => (
            <Checkbox
              key={id}
              checked={members.includes(id)}
              disabled={disabled}
              onChange={({ target }) =>
                change({ members: target.checked ? [...members, id] : members.filter((member) => member !== id) })
              }
            >
              <span className="truncate">{name}</span>
            </Checkbox>
          ))}
        </div>
        <p className="mt-1 text-ink-3 text-note">
          选择至少两人；组员必须来自同一个已保存的物理小组，下一轮按原座序整体轮换。
        </p>
      </fieldset>
      <NumberField
        label="轮换到后续小组"
        min={1}
        max={Math.max(1, physicalGroupIds(layout).length - 1)}
        value={step}
        disabled={disabled}
        onChange={(next) => change({ step: next })}
      />
    </>
  );
}
