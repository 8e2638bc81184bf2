/*
 * Renders the form of an exam honour settlement: title, exams, the two percentage lines and the
 * links to earlier settlements. No state is kept here: values come from the settlement's form and
 * each edit goes back through changeForm, which also clears the error and forgets the creation
 * key. The small parts below pass plain strings, and numbers and nulls are made only when the
 * draft is requested.
 */
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { splitCalendarDate } from '#core/time/school-dates.ts';
import {
  type EligibleExam,
  type ExamHonourAssessment,
  type ExamHonourSetup,
  LONGEST_HONOUR_TITLE,
} from '../../../contract/achievements.ts';
import { areLinesInOrder, type ExamHonours } from './use-exam-honours.ts';

/** Which exams are settled, by which lines, and what they are compared with. */
export function ExamHonourFields({
  setup: { eligibleExams, priorAssessments },
  settlement: { form, isSaving, changeForm },
}: {
  setup: ExamHonourSetup;
  /**
   * Owner of the values and of the saving state; what is typed here lasts as long as the hook that
   * made it.
   */
  settlement: ExamHonours;
}) {
  // Ticked ids that are no longer on offer drop out, so they block no subject.
  const chosen = eligibleExams.filter(({ id }) => form.examIds.includes(id));
  // Enforces one exam per subject. With maths exams A and B, ticking A disables B, while A itself
  // stays enabled because it is in the form and can be unticked. Exams of other subjects are
  // unaffected.
  const isTaken = ({ id, subjectId }: EligibleExam) =>
    !form.examIds.includes(id) && chosen.some((exam) => exam.subjectId === subjectId);
  // Builds a new array each time instead of changing the one in state, which at first is the array
  // of the shared default form.
  const toggle = (id: string) =>
    changeForm({
      examIds: form.examIds.includes(id) ? form.examIds.filter((other) => other !== id) : [...form.examIds, id],
    });

  // Disabling the outer fieldset disables each control inside it, so the form cannot drift from
  // the request under way.
  return (
    <fieldset disabled={isSaving} className="flex min-w-0 flex-col gap-4">
      <Field label="结算名称" required>
        <TextInput
          placeholder="例如：2026 秋季期中考试荣誉"
          maxLength={LONGEST_HONOUR_TITLE}
          value={form.title}
          onChange={(event) => changeForm({ title: event.target.value })}
        />
      </Field>
      <fieldset className="min-w-0">
        <legend className="text-small">
          已发布考试
          <span aria-hidden="true" className="text-bad">
            {' *'}
          </span>
        </legend>
        <p className="text-ink-3 text-note">每个学科最多选一场；系统会复核同一学年、完整同届覆盖与成绩发布状态。</p>
        {eligibleExams.length === 0 ? (
          <p className="mt-2 text-small">暂时没有可用于结算的已发布考试。</p>
        ) : (
          <ul className="mt-1 md:max-h-65 divide-y divide-line overflow-y-auto rounded-control border border-line">
            {eligibleExams.map((exam) => (
              <li key={exam.id}>
                <Checkbox
                  className="w-full px-3 py-2"
                  checked={form.examIds.includes(exam.id)}
                  disabled={isTaken(exam)}
                  onChange={() => toggle(exam.id)}
                >
                  <span className="min-w-0">
                    <span className={isTaken(exam) ? 'text-ink-3' : 'text-ink'}>{exam.title}</span>
                    <span className="block text-ink-3 text-note">
                      {isTaken(exam) ? '已选择同一学科的另一场考试' : factsOf(exam)}
                    </span>
                  </span>
                </Checkbox>
              </li>
            ))}
          </ul>
        )}
      </fieldset>
      <div className="grid grid-cols-2 gap-4">
        <PercentField
          label="及格线"
          value={form.passingPercent}
          onChange={(passingPercent) => changeForm({ passingPercent })}
        />
        <PercentField
          label="优秀线"
          value={form.excellentPercent}
          onChange={(excellentPercent) => changeForm({ excellentPercent })}
          error={areLinesInOrder(form) ? undefined : '优秀线不能低于及格线。'}
        />
      </div>
      <div className="grid grid-cols-2 gap-4 max-md:grid-cols-1">
        <AssessmentChoice
          label="对比基线"
          none="不与此前结算对比"
          choices={priorAssessments.filter(({ status, isCurrent }) => status === 'FINALIZED' && isCurrent)}
          value={form.comparisonAssessmentId}
          onChange={(comparisonAssessmentId) => changeForm({ comparisonAssessmentId })}
        />
        <AssessmentChoice
          label="替换已作废结算"
          none="不替换既有结算"
          choices={priorAssessments.filter(({ status }) => status === 'INVALIDATED')}
          value={form.supersedesAssessmentId}
          onChange={(supersedesAssessmentId) => changeForm({ supersedesAssessmentId })}
        />
      </div>
    </fieldset>
  );
}

/**
 * Joins the known facts with dots. Date, full score and cohort always yield some text, so only an
 * empty subject or term name is dropped, without leaving a stray separator.
 */
function factsOf({ subjectName, occurredOn, fullScore, cohortSize, termName }: EligibleExam): string {
  const facts = [subjectName, dayText(occurredOn), `满分 ${fullScore}`, `同届 ${cohortSize} 人`, termName];
  return facts.filter(Boolean).join(' · ');
}

/**
 * A missing date is handled as an empty text, and whenever no year comes out of the split the
 * words for a pending date are used instead of a broken one.
 */
function dayText(text: string | null): string {
  const { year, month, day } = splitCalendarDate(text ?? '');
  return year ? `${year}/${month}/${day}` : '日期待确认';
}

/**
 * Hands the input's text on untouched, so a half-typed or emptied field can be held in the form.
 * The bounds on the input guide the typing; whether a settlement may be sent is decided by
 * areLinesValid.
 */
function PercentField({
  label,
  value,
  onChange,
  error,
}: {
  label: string;
  value: string;
  onChange: (value: string) => void;
  /**
   * Only the order of the two lines is reported this way; a line out of range merely keeps the
   * submit button disabled.
   */
  error?: string;
}) {
  return (
    <Field label={label} required error={error}>
      <span className="flex items-center gap-2">
        <TextInput
          type="number"
          min={1}
          max={100}
          step={1}
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
        %
      </span>
    </Field>
  );
}

/**
 * The first option has an empty value, which is how the form says none; createDraft turns it into
 * null.
 */
function AssessmentChoice({
  label,
  none,
  choices,
  value,
  onChange,
}: {
  label: string;
  none: string;
  /**
   * Filtered by the caller: finalized and current ones for comparison, invalidated ones for
   * replacement. As the statuses differ, no settlement is in both lists.
   */
  choices: ExamHonourAssessment[];
  value: string;
  onChange: (id: string) => void;
}) {
  return (
    <Field label={label}>
      <Select value={value} onChange={(event) => onChange(event.target.value)}>
        <option value="">{none}</option>
        {choices.map(({ id, title, cohortSize }) => (
          <option key={id} value={id}>
            {title} · 同届 {cohortSize} 人
          </option>
        ))}
      </Select>
    </Field>
  );
}
