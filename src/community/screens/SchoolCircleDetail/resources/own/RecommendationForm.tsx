/*
 * Draws the controls for one recommendation draft and keeps no state of its own. Each control
 * takes its value from the draft and answers an edit by handing onChange a whole new draft, so the
 * parent must store that draft and pass it back for the edit to show. The resource is only the
 * source of the files on offer, narrowed by mayBeRecommended.
 */
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import type { CircleResource } from '../../../../contract/circle-resources.ts';
import { mayBeRecommended, type RecommendationDraft } from '../../../../model/recommendation-draft.ts';

/**
 * Limits the table below to draft fields that a textarea can edit, so a misspelt field name there
 * fails to compile.
 */
type TextField = 'rightsStatement' | 'sourceNote' | 'usageLicense';

/**
 * Rows appear on screen in this order, and the field name serves as React key, so a field may
 * stand here once only.
 */
const LONG_TEXTS: { field: TextField; label: string; placeholder?: string }[] = [
  {
    field: 'rightsStatement',
    label: '公开权利说明',
    placeholder: '说明原创或授权依据；如属学校资产，说明学校授权',
  },
  { field: 'sourceNote', label: '来源说明' },
  { field: 'usageLicense', label: '允许的使用范围' },
];

export function RecommendationForm({
  resource,
  draft,
  onChange,
}: {
  resource: CircleResource;
  draft: RecommendationDraft;
  onChange: (draft: RecommendationDraft) => void;
}) {
  // When no file passes, the select is left with its empty option and the hint gives the reason.
  const files = resource.files.filter(mayBeRecommended);
  // Lays the edited values over the draft of this render: change({ attribution: 'A' }) keeps the
  // chosen file and both confirmations. Two calls within one event would start from the same draft
  // and the second would undo the first, so fields that change together belong in one call.
  const change = (values: Partial<RecommendationDraft>) => onChange({ ...draft, ...values });
  return (
    <div className="grid gap-3">
      <Field label="选择公开候选原件" hint={files.length === 0 && '当前没有符合公开中心格式和 20 MiB 限制的文档。'}>
        <Select value={draft.fileId} onChange={(event) => change({ fileId: event.target.value })}>
          <option value="">请选择文档</option>
          {files.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </Select>
      </Field>
      <Field label="权利来源">
        <Select
          value={draft.rightsBasis}
          onChange={(event) => change({ rightsBasis: event.target.value as RecommendationDraft['rightsBasis'] })}
        >
          <option value="ORIGINAL">本人原创</option>
          <option value="AUTHORIZED">已取得公开授权</option>
        </Select>
      </Field>
      {LONG_TEXTS.map(({ field, label, placeholder }) => (
        <Field key={field} label={label}>
          <Textarea
            data-unwatched
            maxLength={500}
            placeholder={placeholder}
            value={draft[field]}
            onChange={(event) => change({ [field]: event.target.value })}
          />
        </Field>
      ))}
      <Field label="公开署名">
        <TextInput
          maxLength={150}
          value={draft.attribution}
          onChange={(event) => change({ attribution: event.target.value })}
        />
      </Field>
      <Checkbox
        checked={draft.publicRightsConfirmed}
        onChange={(event) => change({ publicRightsConfirmed: event.target.checked })}
      >
        我确认有权将选中文档向所有用户公开；若涉及学校资产，已取得必要授权。
      </Checkbox>
      <Checkbox
        checked={draft.privacyConfirmed}
        onChange={(event) => change({ privacyConfirmed: event.target.checked })}
      >
        我确认文档及隐藏内容、批注、属性不含学生或家长个人信息。
      </Checkbox>
    </div>
  );
}
