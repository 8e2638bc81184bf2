import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { validatePersonName, validateStudentNo } from '#core/kit/form-validation.ts';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useFormValidation } from '#core/kit/use-form-validation.ts';
import { normalizeStudentNo } from '../../model/import/cell-values.ts';
import { sha256 } from '../../model/import/sha256.ts';
import { ResultTable } from './ResultTable.tsx';
import type { StudentImport } from './use-student-import.ts';

const FIELDS = [
  { name: 'studentNo', id: 'manual-student-no', label: '学号', placeholder: '例如：20260101' },
  { name: 'fullName', id: 'manual-student-name', label: '姓名', placeholder: '例如：林小禾、周小川' },
] as const;
const VALIDATORS = { studentNo: validateStudentNo, fullName: validatePersonName };

export function ManualPanel({ wizard, classId }: { wizard: StudentImport; classId: string | null }) {
  const { texts, isBusy } = wizard;
  const validation = useFormValidation<keyof typeof VALIDATORS>((field, text) => VALIDATORS[field](text));

  function submit() {
    const { studentNo, fullName } = texts;
    if (isBusy || Object.keys(validation.validateFields({ studentNo, fullName })).length > 0) return;
    if (!classId) return wizard.setErrorText('请先完成班级创建，再添加学生。');
    const student = { studentNo: normalizeStudentNo(studentNo) ?? '', fullName: fullName.trim() };
    wizard.addOne(
      {
        sourceRowRef: 'manual-row-1',
        originalRowNumber: 1,
        ...student,
        gender: null,
        academicGroup: null,
        residencyType: null,
        dormitory: null,
        classPositions: [],
        fieldMask: [],
      },
      sha256(`${student.studentNo}\n${student.fullName}`),
    );
  }

  return (
    <form
      noValidate
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        event.stopPropagation();
        submit();
      }}
    >
      <div>
        <h3 className="font-semibold text-ink">逐个添加学生</h3>
        <p className="text-ink-3 text-note">提交前会先预检；姓名 1–191 个字符，学号 1–100 个字符。</p>
      </div>
      <div className="grid gap-3 md:grid-cols-2">
        {FIELDS.map(({ name, id, label, placeholder }) => (
          <Field key={name} id={id} label={label} error={validation.getError(name)}>
            <TextInput
              placeholder={placeholder}
              value={texts[name]}
              // After one student was added, the next number can be typed at once.
              autoFocus={name === 'studentNo' && wizard.addedCount > 0}
              onChange={(event) => {
                wizard.write({ [name]: event.target.value });
                validation.onChange(name);
              }}
              onBlur={(event) => validation.onBlur(name, event.target.value)}
            />
          </Field>
        ))}
      </div>
      <Button type="submit" className="self-end" disabled={!classId} loading={isBusy} loadingText="添加学生">
        添加学生
      </Button>
      <ResultTable taskRows={wizard.taskRows} rows={wizard.rows} />
    </form>
  );
}
