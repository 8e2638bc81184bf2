/*
 * Draws the fields of a resource revision from small tables of names and labels. It keeps no
 * state: an edit hands a complete new set of texts to `onChange`, and it shows up only when the
 * caller passes that set back as `texts`.
 */
import { Field } from '#core/kit/Field.tsx';
import { LimitedInput, LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import {
  publicCategories,
  REVISION_TEXT_LIMITS,
  type RevisionTexts,
  schoolStages,
} from '../../contract/public-resources.ts';

/**
 * The third entry maps stored values to labels; the form stores the key and displays the label.
 */
const CHOICES = [
  ['category', '分类', publicCategories],
  ['schoolStage', '适用学段', schoolStages],
] as const;
/**
 * Each name is looked up in both `texts` and `REVISION_TEXT_LIMITS`, so an added field needs an
 * entry in each.
 */
const LONG_TEXTS = [
  ['summary', '用途说明'],
  ['fieldSummary', '包含字段'],
  ['usageSteps', '使用步骤'],
  ['sourceNote', '来源与授权凭据'],
  ['usageLicense', '使用许可范围'],
  ['changeNote', '本版变化'],
] as const;

export function RevisionForm({
  texts,
  isReadOnly,
  onChange,
}: {
  texts: RevisionTexts;
  /**
   * Text fields become read-only, so their content can still be selected and copied. A select has
   * no such mode in HTML and is disabled instead.
   */
  isReadOnly: boolean;
  onChange: (texts: RevisionTexts) => void;
}) {
  // A function and not a table, because the selects stand between the two single-line fields.
  const line = (name: 'title' | 'attribution', label: string) => (
    <Field label={label}>
      <LimitedInput
        readOnly={isReadOnly}
        maxLength={REVISION_TEXT_LIMITS[name]}
        value={texts[name]}
        onValueChange={(text) => onChange({ ...texts, [name]: text })}
        quiet
      />
    </Field>
  );
  return (
    <div className="grid gap-x-4 gap-y-3 md:grid-cols-2">
      {line('title', '标题')}
      {CHOICES.map(([name, label, options]) => (
        <Field key={name} label={label}>
          <Select
            disabled={isReadOnly}
            value={texts[name]}
            onChange={(event) => onChange({ ...texts, [name]: event.target.value })}
          >
            {Object.entries(options).map(([value, text]) => (
              <option key={value} value={value}>
                {text}
              </option>
            ))}
          </Select>
        </Field>
      ))}
      {line('attribution', '署名')}
      {LONG_TEXTS.map(([name, label]) => (
        <Field key={name} label={label}>
          <LimitedTextarea
            data-unwatched
            readOnly={isReadOnly}
            maxLength={REVISION_TEXT_LIMITS[name]}
            value={texts[name]}
            onValueChange={(text) => onChange({ ...texts, [name]: text })}
            quiet
          />
        </Field>
      ))}
    </div>
  );
}
