/*
 * Asks for the name, enrollment year and type of a new class and creates it. The input lives in
 * one draft, which the fields change part by part; submitting validates it, derives the class code
 * and sends both under an idempotency key. Only after success are the draft and key dropped, the
 * dialog closed and the parent told the new id. After a failure the input stays for another try.
 */
import { ArrowRight } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { validateClassName, validateEnrollmentYear } from '#core/kit/form-validation.ts';
import { RadioCard } from '#core/kit/RadioCard.tsx';
import { useFormValidation } from '#core/kit/use-form-validation.ts';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { trackOutcome } from '#core/telemetry/track-outcome.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { createClass } from '../client/classes.ts';
import type { ClassGroupType } from '../contract.ts';
import { newClassCode } from '../model/new-class.ts';
import { NewClassFields } from './NewClassFields.tsx';
import preparingAClass from './preparing-a-class.svg';

const CLASS_GROUP_TYPES: { value: ClassGroupType; label: string; description: string }[] = [
  { value: 'CLASS', label: '行政班', description: '一个学生同时只能属于一个在读行政班' },
  { value: 'CLUB', label: '流动班', description: '跨行政班收学生，如走班、社团课；学生保留原行政班' },
];

/**
 * The starting draft, also put back after a class is created. The year is worked out once, when
 * the module loads.
 */
const EMPTY = { className: '', enrollmentYear: String(new Date().getFullYear()), groupType: 'CLASS' as ClassGroupType };

/**
 * The text of a field's error, or something falsy when it is fine. Any field but `className` is
 * judged as a year.
 */
function fieldMessage(field: string, text: string) {
  if (field === 'className') return validateClassName(text);
  // Replaces whatever the year check reports by one prompt, as the year is chosen and not typed.
  return validateEnrollmentYear(text) && '请选择入学年份。';
}

export function CreateClassDialog({
  open,
  onOpenChange,
  onCreated,
}: {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onCreated: (classId: string) => void;
}) {
  const [draft, setDraft] = useState(EMPTY);
  const { isSaving, message, setMessage, save } = useSaving();
  // Made once and kept across renders, so that a repeated submit asks the same keeper as the
  // first.
  const [keys] = useState(() => createIdempotencyKeeper());
  const { errors, onBlur, onChange, validateFields, reset } = useFormValidation(fieldMessage);
  const { className, enrollmentYear, groupType } = draft;

  function close() {
    // During a save, message and errors are left alone. Closing does not stop the save: it still
    // calls `onCreated` when it succeeds. The draft is kept either way, so a dialog closed by
    // mistake can be opened again with its input.
    if (!isSaving) {
      setMessage('');
      reset();
    }
    onOpenChange(false);
  }

  async function submit() {
    // Stops a second submit while one is running, and any submit with a field error. The type
    // needs no check, as one of the radio cards is always chosen.
    if (isSaving || Object.keys(validateFields({ className, enrollmentYear })).length > 0) return;
    await save(async () => {
      // Trimmed before the code is built, so that outer spaces reach neither: " 一班 " with 2025
      // gives the code 2025-一班, cut if it is too long.
      const name = className.trim();
      const code = newClassCode(enrollmentYear, name);
      // The key is asked for by content: another code, name or type makes another text.
      const key = keys.keyFor(JSON.stringify([code, name, groupType]));
      const classId = await trackOutcome('class_created', () => createClass(name, code, groupType, key));
      // Reached only when the class exists. If `createClass` throws, this and the steps below are
      // skipped, and the keeper and the draft stay as they are.
      keys.forget();
      toastSuccess('班级已新建');
      setDraft(EMPTY);
      reset();
      onOpenChange(false);
      // Comes last, when the form is already cleared and closed, since the parent may move on to
      // the new class.
      onCreated(classId);
    }, '班级新建失败，请稍后重试');
  }

  return (
    <Dialog
      open={open}
      onClose={close}
      title="新建班级"
      description="一个清晰的班级档案，是后续名册、考勤和教学工作的起点。"
      width="lg"
      onSubmit={submit}
    >
      <div className="grid gap-6 md:grid-cols-2">
        <div className="flex flex-col gap-3">
          <img
            src={preparingAClass}
            alt="教师与学生一起准备班级的手绘插画"
            className="w-full rounded-sheet object-cover max-md:h-32"
          />
          <p className="font-semibold text-primary text-small max-md:hidden">新建班级</p>
          <p className="-mt-2 text-small max-md:hidden">输入班级名称与入学年份，创建后即可开展名册、考勤与教学安排。</p>
        </div>
        <div className="flex flex-col gap-3">
          <NewClassFields
            draft={draft}
            errors={errors}
            onChange={(part) => {
              setDraft({ ...draft, ...part });
              // Tells the validation which fields changed, as one change may carry several.
              for (const field of Object.keys(part)) onChange(field);
            }}
            onLeaveName={() => onBlur('className', className)}
          />
          <fieldset disabled={isSaving} className="flex flex-col gap-2">
            <legend className="mb-1 text-small">班级类型</legend>
            {CLASS_GROUP_TYPES.map(({ value, label, description }) => (
              <RadioCard
                key={value}
                name="groupType"
                value={value}
                description={description}
                checked={value === groupType}
                onChange={() => setDraft({ ...draft, groupType: value })}
              >
                {label}
              </RadioCard>
            ))}
          </fieldset>
          {message && (
            <p role="alert" className="text-bad text-small">
              {message}
            </p>
          )}
          <Button type="submit" block loading={isSaving} loadingText="正在新建班级…">
            新建班级
            <ArrowRight />
          </Button>
        </div>
      </div>
    </Dialog>
  );
}
