/*
 * Saves the rules of the draft as a named template and applies a template to a class. The chosen
 * template and class, together with the choices made by hand, go into mapTemplateToClass. Its
 * mapping feeds both the reference list and the apply button, so what is shown and what is applied
 * come from one calculation. Saving and deleting pass a whole new list to setTemplates, whereas
 * applying is asynchronous and goes through useSaving. Both actions report into the same message
 * line.
 */
import { Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import {
  addSeatRuleTemplate,
  collectTemplateIdReferences,
  mapTemplateToClass,
  newTemplateId,
  type ReferenceMapping,
  removeTemplate,
  SEAT_RULE_TEMPLATE_LIMIT,
  SEAT_RULE_TEMPLATE_NAME_MAX,
  TEMPLATE_REFUSALS,
} from '../../../model/rule-templates.ts';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useTemplateTargets } from '../page/use-template-targets.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { TemplateReferences } from './TemplateReferences.tsx';

/** 座位规则模板: rules under a name, for this class and others. */
export function SeatRuleTemplatesPanel() {
  const { draft } = useSeatingWorkbench();
  const { setTemplates, applyTemplate } = useRuleChanges();
  const { targets, isLoading } = useTemplateTargets();
  const [name, setName] = useState('');
  // Holds an id and not the template itself, so the lookup below always finds the current entry of
  // the list. The same goes for targetId.
  const [chosenId, setChosenId] = useState('');
  const [targetId, setTargetId] = useState('');
  // Kept by the key of the reference, and not cleared when another template or class is picked. A
  // choice can therefore name an id that the present class lacks; the reference list has a text of
  // its own for this.
  const [choices, setChoices] = useState<ReferenceMapping>({});
  const [message, setMessage] = useState<{ text: string; isError: boolean } | null>(null);
  const { isSaving: isApplying, save: saveInClass } = useSaving({ say: (text) => setMessage({ text, isError: true }) });

  const { templates } = draft;
  // Falls back to the first entry when nothing is chosen yet or the chosen one is gone. With
  // templates A, B and C and B chosen, deleting B selects A without any reset of chosenId.
  // Undefined is left only for an empty list.
  const template = templates.find(({ id }) => id === chosenId) ?? templates[0];
  const target = targets.find(({ id }) => id === targetId) ?? targets[0];
  // Null until there is both a template and a class. Every change of a choice makes a new choices
  // object, which is what makes this run again.
  const mapping = useMemo(
    () => (template && target ? mapTemplateToClass(template, target, choices) : null),
    [template, target, choices],
  );
  const isFull = templates.length >= SEAT_RULE_TEMPLATE_LIMIT;

  // Builds the new list first and touches state only if it was accepted. A refusal leaves the
  // typed name in the field, so that it can be corrected.
  function save() {
    // Made before the save because the same id is needed afterwards to select the new template.
    const id = newTemplateId();
    const saved = addSeatRuleTemplate(templates, name, id, draft);
    if (saved.error) return setMessage({ text: TEMPLATE_REFUSALS[saved.error], isError: true });
    setTemplates(saved.templates);
    setChosenId(id);
    setName('');
    setMessage({ text: '模板已保存。', isError: false });
  }

  // Sends the settings of the mapping, not those of the stored template, because the references
  // must be those of the target class.
  function apply() {
    const settings = mapping?.template;
    // The same condition disables the button: a mapping without settings cannot be applied.
    if (!template || !target || !settings) return;
    void saveInClass(async () => {
      await applyTemplate({ targetClassId: target.id, settings });
      // Comes after the await, so success is reported only once applyTemplate has resolved. A
      // rejection skips this line, and the text given to saveInClass serves as the failure
      // message.
      setMessage({ text: `已将“${template.name}”应用到${target.name}。`, isError: false });
    }, '模板应用失败，请重试。');
  }

  return (
    <div className="flex flex-col gap-3 text-small">
      <p className="text-ink-3 text-note">
        保存常用规则，并按稳定 ID 映射后应用到其他班级。 {templates.length}/{SEAT_RULE_TEMPLATE_LIMIT}
      </p>
      <form
        aria-label="保存当前座位规则为模板"
        className="flex gap-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew, losing
          // the state of the workbench.
          event.preventDefault();
          save();
        }}
      >
        <TextInput
          aria-label="新模板名称"
          placeholder="模板名称"
          maxLength={SEAT_RULE_TEMPLATE_NAME_MAX}
          value={name}
          onChange={({ target: field }) => {
            setName(field.value);
            // An earlier success or refusal no longer fits the name once it is being changed.
            setMessage(null);
          }}
        />
        <Button type="submit" variant="secondary" disabled={!name.trim() || isFull}>
          保存当前规则
        </Button>
      </form>
      {message && (
        <p role={message.isError ? 'alert' : 'status'} className={message.isError ? 'text-bad' : 'text-good'}>
          {message.text}
        </p>
      )}
      {templates.length === 0 ? (
        <p className="text-ink-3">还没有座位规则模板。保存当前规则后，可在其他班级复用。</p>
      ) : (
        <ul aria-label="已保存的座位规则模板" className="-mx-2">
          {templates.map(({ id, name: label, customRules }) => (
            <li key={id} className="flex items-center">
              <button
                type="button"
                aria-pressed={id === template?.id}
                onClick={() => setChosenId(id)}
                className={classNames(
                  'min-w-0 flex-1 rounded-control px-2 py-1.5 text-left transition-colors focus-visible:-outline-offset-2',
                  id === template?.id ? 'bg-primary-soft' : 'hover:bg-sunken',
                )}
              >
                <span className="block truncate text-body text-ink">{label}</span>
                <span className="text-ink-3 text-note">{customRules.length} 条自定义规则</span>
              </button>
              <IconButton
                once
                size="icon-sm"
                label={`删除模板：${label}`}
                data-tooltip="删除"
                onClick={() => setTemplates(removeTemplate(templates, id))}
              >
                <Trash2 />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      <Field label="应用到班级" hint={isLoading ? '正在读取其他班级…' : undefined}>
        <Select
          value={target?.id ?? ''}
          disabled={targets.length === 0}
          onChange={({ target: field }) => setTargetId(field.value)}
        >
          {targets.length === 0 && <option value="">暂无可用班级</option>}
          {targets.map(({ id, name: label }) => (
            <option key={id} value={id}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
      {template &&
        target &&
        mapping &&
        (collectTemplateIdReferences(template).length > 0 ? (
          <TemplateReferences
            template={template}
            target={target}
            mapping={mapping}
            choices={choices}
            onChoose={(key, id) => setChoices({ ...choices, [key]: id })}
          />
        ) : (
          <p className="text-ink-3">此模板没有引用学生、小组或座位 ID，可直接应用到目标班级。</p>
        ))}
      <Button
        variant="secondary"
        className="self-start"
        loading={isApplying}
        loadingText="正在应用…"
        disabled={!mapping?.template}
        onClick={() => void apply()}
      >
        应用到目标班级
      </Button>
    </div>
  );
}
