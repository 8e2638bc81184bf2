import { useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { validateClassName } from '#core/kit/form-validation.ts';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useFormValidation } from '#core/kit/use-form-validation.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { updateClass } from '../../client/classes.ts';
import { useClassChange } from './use-class-change.tsx';

export function EditClassDialog({
  record,
  open,
  onClose,
  onReload,
}: {
  record: ClassRecord;
  open: boolean;
  onClose: () => void;
  onReload: () => void;
}) {
  const [name, setName] = useState(record.name);
  const { isSaving, run, refusal } = useClassChange(onReload, '班级资料更新失败。');
  const { errors, onBlur, onChange, validateFields } = useFormValidation((_field, text) => validateClassName(text));

  function save() {
    const newName = name.trim();
    if (Object.keys(validateFields({ name: newName })).length > 0) return;
    return run(async () => {
      await updateClass(record.id, { name: newName, expectedVersion: record.version });
      onReload();
      onClose();
      toastSuccess('保存成功');
    });
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      onSubmit={save}
      title="编辑班级资料"
      description="修改当前班级的名称。学生名册与历史记录不会改变，修改将保留审计记录。"
      cancellable
      footer={
        <Button type="submit" loading={isSaving} loadingText="正在保存…">
          保存修改
        </Button>
      }
    >
      <Field label="班级名称" error={errors.name}>
        <TextInput
          value={name}
          onChange={(event) => {
            setName(event.target.value);
            onChange('name');
          }}
          onBlur={() => onBlur('name', name)}
        />
      </Field>
      {refusal && <div className="mt-4">{refusal}</div>}
    </Dialog>
  );
}
