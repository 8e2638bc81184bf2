import { Plus } from 'lucide-react';
import { useState } from 'react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { localDateString } from '#core/kit/calendar-days.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { createExam } from '../../../client/exams.ts';
import { currentAcademicTerm } from '../../../model/academic-term.ts';
import { subjectCodeOf } from '../../../model/grade-subjects.ts';
import { typedNumber } from '../../../model/typed-number.ts';
import { AcademicTermFields } from '../AcademicTermFields.tsx';
import type { GradeCentre } from '../use-grade-centre.ts';

function newExamFormDefaults() {
  const today = localDateString();
  return {
    title: '',
    code: `E${today.replaceAll('-', '')}-${randomUuidV4().slice(0, 8).toUpperCase()}`,
    ...currentAcademicTerm(),
    occurredOn: today,
    subjectName: '数学',
    subjectCode: subjectCodeOf('数学'),
    fullScore: '100',
  };
}

type NewExamForm = ReturnType<typeof newExamFormDefaults>;

/** The button that makes an exam, and its dialog. What was typed stays until an exam has been made of it. */
export function NewExamDialog({ centre }: { centre: GradeCentre }) {
  const [open, setOpen] = useState(false);
  const [defaults, setDefaults] = useState(newExamFormDefaults);
  const [typed, setTyped] = useState<Partial<NewExamForm>>({});
  const form = { ...defaults, ...typed };
  const { isSaving, message, setMessage, save } = useSaving();
  const change = (part: Partial<NewExamForm>) => setTyped((before) => ({ ...before, ...part }));
  const text = (field: keyof NewExamForm) => ({
    value: form[field],
    onChange: (event: { target: { value: string } }) => change({ [field]: event.target.value }),
  });

  /** The code follows the name, unless it is the teacher's own. */
  const changeSubject = (subjectName: string) =>
    change({
      subjectName,
      ...(form.subjectCode === subjectCodeOf(form.subjectName) && { subjectCode: subjectCodeOf(subjectName) }),
    });

  function show() {
    if (isGuestPreview()) return requestGuestLogin();
    // The page may have been open since yesterday.
    if (defaults.occurredOn !== localDateString()) setDefaults(newExamFormDefaults());
    setOpen(true);
  }

  function create() {
    const fullScore = typedNumber(form.fullScore);
    const exam = {
      title: form.title.trim(),
      code: form.code.trim(),
      academicYear: form.academicYear.trim(),
      termName: form.termName.trim(),
      occurredOn: form.occurredOn,
      subjectName: form.subjectName.trim(),
      subjectCode: form.subjectCode.trim(),
      fullScore,
    };
    if (!exam.title || !exam.code || !exam.subjectName || !exam.subjectCode) {
      return setMessage('请完整填写考试名称、编码与学科。');
    }
    if (!Number.isFinite(fullScore) || fullScore <= 0) return setMessage('满分必须是正数。');
    return save(async () => {
      const examId = await createExam({ ...exam, classGroupId: centre.classId });
      setOpen(false);
      setDefaults(newExamFormDefaults());
      setTyped({});
      if (await centre.readAgain()) centre.selectExam(examId);
    }, '考试创建失败，请稍后重试');
  }

  return (
    <>
      <Button disabled={!centre.canImport && !isGuestPreview()} onClick={show}>
        <Plus />
        新建考试任务
      </Button>
      <Dialog
        open={open}
        busy={isSaving}
        onClose={() => setOpen(false)}
        onSubmit={create}
        title="新建考试任务"
        description="创建后即可向该考试导入学科成绩。"
        cancellable
        footer={
          <Button type="submit" loading={isSaving} loadingText="正在创建…">
            创建考试
          </Button>
        }
      >
        <div className="grid grid-cols-2 gap-3">
          <Field label="考试名称" className="col-span-2">
            <TextInput {...text('title')} placeholder="例如：第一次月考" />
          </Field>
          <Field label="考试编码（组织内唯一）">
            <TextInput {...text('code')} className="font-mono" />
          </Field>
          <Field label="考试日期">
            <DateInput value={form.occurredOn} onChange={(occurredOn) => change({ occurredOn })} />
          </Field>
          <AcademicTermFields value={form} onChange={change} />
          <Field label="学科名称">
            <TextInput value={form.subjectName} onChange={(event) => changeSubject(event.target.value)} />
          </Field>
          <Field label="学科编码">
            <TextInput {...text('subjectCode')} className="font-mono" />
          </Field>
          <Field label="满分">
            <TextInput {...text('fullScore')} inputMode="decimal" />
          </Field>
        </div>
        {message ? (
          <p role="alert" className="mt-4 text-bad text-small">
            {message}
          </p>
        ) : null}
      </Dialog>
    </>
  );
}
