import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { Field } from '#core/kit/Field.tsx';
import { validatePersonName } from '#core/kit/form-validation.ts';
import { Select } from '#core/kit/Select.tsx';
import { StoredNow } from '#core/kit/StoredNow.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { useEdits } from '#core/use-edits.ts';
import { updateStudentBasicInfo } from '#roster/client/students.ts';
import { ENROLLMENT_TYPE_LABELS } from '#roster/contract/enrollment-type.ts';
import { MOST_TAGS } from '#roster/contract.ts';
import { NameInput } from '#roster/parts/EnteredNames.tsx';
import { hasName } from '#roster/parts/entered-name.ts';
import { type BasicInfoForm, basicInfoForm, basicInfoOf } from '../../../model/basic-info-form.ts';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';

const ENROLLMENT_STATES = { '': '未填写', ATTENDING: '在校', LONG_LEAVE: '长期请假', SUSPENDED: '休学' };
const RESIDENCIES = { '': '未填写', DAY: '走读生', BOARDING: '内宿生', HALF_DAY: '半走读' };
const RELATIONS = ['父亲', '母亲', '祖父', '祖母', '其他'];

export function BasicInfoDialog({ open, onClose }: StudentDialogProps) {
  const { student, detail, setDetail, rereadStudent } = useStudentPage();
  const { form, change, forget, unseen } = useEdits(basicInfoForm(student, detail));
  const { isSaving, message, setMessage, save } = useSaving({ readAgain: rereadStudent });

  function close() {
    forget();
    setMessage('');
    onClose();
  }

  const nameError = validatePersonName(form.fullName);
  const [isNameRefused, setNameRefused] = useState(false);

  function submit() {
    setNameRefused(nameError !== undefined);
    if (nameError) return;
    return save(async () => {
      await updateStudentBasicInfo(student.id, student.version, basicInfoOf(form));
      close();
      setDetail(null);
      toastSuccess('基础信息已保存');
      void rereadStudent();
    }, '基础信息保存失败，请稍后重试');
  }

  const text = (label: string, field: TextField, maxLength: number, more?: object, error?: string) => (
    <Field label={label} error={error}>
      <StoredNow name={label} value={unseen(field)} />
      <TextInput
        maxLength={maxLength}
        value={form[field]}
        onChange={(event) => change({ [field]: event.target.value })}
        {...more}
      />
    </Field>
  );
  const choice = (label: string, field: ChoiceField, options: Record<string, string>) => (
    <Field label={label}>
      <StoredNow name={label} value={options[unseen(field) ?? '?'] ?? unseen(field)} />
      <Select value={form[field]} onChange={(event) => change({ [field]: event.target.value })}>
        {Object.entries(options).map(([value, name]) => (
          <option key={value} value={value}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
  // Imported families know other relations, too.
  const relations = [...new Set([...RELATIONS, form.guardianRelation])].filter(Boolean);
  return (
    <Dialog
      open={open}
      onClose={close}
      busy={isSaving}
      width="lg"
      title="编辑学生基础信息"
      description="维护公开基础字段；民族、健康等敏感字段需扫码解锁后另行维护。"
      cancellable
      footer={
        <Button loading={isSaving} loadingText="正在保存…" onClick={submit}>
          保存基础信息
        </Button>
      }
    >
      <div className="grid grid-cols-2 gap-3 max-sm:grid-cols-1">
        {text('姓名', 'fullName', 191, { 'data-initial-focus': true }, isNameRefused ? nameError : undefined)}
        {text('学籍号', 'nationalStudentId', 64)}
        {text('宿舍', 'dormitory', 100, { placeholder: '如：3号楼 412' })}
        {choice('在校状态', 'enrollmentStatus', ENROLLMENT_STATES)}
        {choice('入学类型', 'enrollmentType', ENROLLMENT_TYPE_LABELS)}
        {choice('住宿类型', 'residencyType', RESIDENCIES)}
        {choice('监护人关系', 'guardianRelation', {
          '': '请选择',
          ...Object.fromEntries(relations.map((relation) => [relation, relation])),
        })}
        {text('监护人姓名', 'guardianName', 100)}
        {text('监护人电话', 'guardianPhone', 30, { inputMode: 'tel' })}
        <ClubTags
          membershipTags={student.clubMembershipTags}
          tags={form.clubTags}
          onChange={(clubTags) => change({ clubTags })}
        />
      </div>
      {message && (
        <p role="alert" className="mt-3 text-bad text-small">
          ⚠ {message}
        </p>
      )}
    </Dialog>
  );
}

type ChoiceField = 'enrollmentStatus' | 'enrollmentType' | 'residencyType' | 'guardianRelation';
type TextField = Exclude<keyof BasicInfoForm, ChoiceField | 'clubTags'>;

interface ClubTagsProps {
  /** From the student's clubs; nobody edits them here. */
  membershipTags: string[];
  tags: string[];
  onChange: (tags: string[]) => void;
}

function ClubTags({ membershipTags, tags, onChange }: ClubTagsProps): ReactNode {
  function add(name: string) {
    if (!hasName(tags, name)) onChange([...tags, name]);
    return true;
  }
  return (
    <fieldset className="col-span-full flex flex-col gap-2">
      <legend className="mb-1 text-small">社团信息</legend>
      <div className="flex flex-wrap gap-1.5">
        {membershipTags.map((tag) => (
          <span key={tag} title="来自流动班，随成员关系自动保留">
            <EnteredName name={tag} note=" · 流动班" />
          </span>
        ))}
        {tags.map((tag) => (
          <EnteredName key={tag} name={tag} onRemove={() => onChange(tags.filter((held) => held !== tag))} />
        ))}
        {membershipTags.length + tags.length === 0 && (
          <p className="text-ink-3 text-small">未设置自定义标签；流动班关系会自动显示</p>
        )}
      </div>
      <NameInput placeholder="输入自定义社团标签" isFull={tags.length >= MOST_TAGS} onAdd={add} />
    </fieldset>
  );
}
