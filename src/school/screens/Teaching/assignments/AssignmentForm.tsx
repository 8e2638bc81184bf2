/*
 * Draws the sheet for a new teaching assignment without holding any state of its own. The parent
 * owns the draft; what appears in the fields is that draft completed with defaults on each render.
 * Edits go back to the parent as changes to the bare draft, while submitting hands over the
 * completed one. Until the school data has arrived, empty lists stand in for it, so the form can
 * already be drawn.
 */
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedInput } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { dayText } from '#core/time/school-dates.ts';
import { useToday } from '#core/time/use-today.ts';
import type { SchoolFoundationBundle } from '../../../client/school-foundation.ts';
import { LONGEST_REASON } from '../../../contract/units.ts';
import {
  type AssignmentDraft,
  teachingDutyLabels,
  withDefaults,
  withTerm,
} from '../../../model/teaching-assignments.ts';

const DUTIES = (['SUBJECT', 'ASSISTANT'] as const).map((id) => ({ id, name: teachingDutyLabels[id] }));
/**
 * Has the shape of the real bundle, so the code below needs no checks for missing data; the
 * selects just have no options.
 */
const NOTHING: Pick<SchoolFoundationBundle, 'profiles' | 'classes' | 'catalog'> = {
  profiles: [],
  classes: [],
  catalog: { academicYears: [], terms: [], subjects: [], gradeLevels: [] },
};

export function AssignmentForm({
  bundle = NOTHING,
  draft,
  isSaving,
  onChange,
  onCreate,
  onClose,
}: {
  bundle: typeof NOTHING | undefined;
  /**
   * As the parent stores it: it holds what was chosen, and may lack what the defaults fill in.
   */
  draft: AssignmentDraft;
  isSaving: boolean;
  onChange: (draft: AssignmentDraft) => void;
  /**
   * Receives the draft with defaults filled in, which can differ from the one last given to
   * onChange.
   */
  onCreate: (draft: AssignmentDraft) => void;
  onClose: () => void;
}) {
  const { profiles, classes, catalog } = bundle;
  // Worked out anew on every render and not stored, so the defaults can follow when the bundle
  // arrives or the day changes.
  const filled = withDefaults(draft, bundle, useToday());
  // Needed for the hint under the end date, which appears only while that date is empty and the
  // term has an end of its own.
  const term = catalog.terms.find(({ id }) => id === filled.termId);
  // Spreads the bare draft, not the filled one; otherwise the first edit would freeze every
  // default as if it had been chosen.
  const change = (patch: Partial<AssignmentDraft>) => onChange({ ...draft, ...patch });
  // Builds one labelled select. By default a choice patches just its own field; year and term pass
  // their own handler, since withTerm has to work out the new draft from the list of terms.
  const choice = (
    field: keyof AssignmentDraft,
    label: string,
    entries: { id: string; name: string }[],
    choose = (id: string) => change({ [field]: id }),
  ) => (
    <Field label={label}>
      <Select value={filled[field]} onChange={(event) => choose(event.target.value)}>
        {entries.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );

  return (
    <Sheet>
      <SheetHead title="新建教学任务" description="创建后由 Core 记录版本、幂等键和权限审计。">
        <IconButton variant="ghost" label="关闭新建教学任务" onClick={onClose}>
          <X />
        </IconButton>
      </SheetHead>
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew, losing
          // the draft.
          event.preventDefault();
          // Sends what the fields show, so a default nobody touched is submitted too.
          onCreate(filled);
        }}
      >
        <Section title="基本信息">
          {choice(
            'teacherProfileId',
            '任课教师',
            profiles.map(({ id, displayName }) => ({ id, name: displayName })),
          )}
          {choice('classId', '班级', classes)}
          {choice('duty', '任务类型', DUTIES)}
          {choice('academicYearId', '学年', catalog.academicYears, (academicYearId) =>
            onChange(withTerm(draft, catalog.terms, { academicYearId })),
          )}
          {choice('termId', '学期', catalog.terms, (termId) => onChange(withTerm(draft, catalog.terms, { termId })))}
          {choice('subjectId', '学科', catalog.subjects)}
        </Section>
        <Section title="时间安排">
          <Field label="开始日期">
            <DateInput value={filled.startsOn} onChange={(startsOn) => change({ startsOn })} />
          </Field>
          <Field
            label="结束日期（可选）"
            hint={
              filled.endsOn || !term?.endsOn
                ? undefined
                : `留空则到 ${dayText(term.endsOn)}学期结束${term.sequence === 1 ? '，整学年任教可填学年最后一天' : ''}`
            }
          >
            <DateInput clearable value={filled.endsOn} onChange={(endsOn) => change({ endsOn })} />
          </Field>
        </Section>
        <Section title="变更说明">
          <Field label="变更原因" required className="sm:col-span-2 lg:col-span-3">
            <LimitedInput
              maxLength={LONGEST_REASON}
              value={filled.reason}
              onValueChange={(reason) => change({ reason })}
            />
          </Field>
        </Section>
        <SheetPart className="flex justify-end gap-2">
          <Button variant="secondary" onClick={onClose}>
            取消
          </Button>
          <Button type="submit" loading={isSaving} loadingText="保存中…">
            创建教学任务
          </Button>
        </SheetPart>
      </form>
    </Sheet>
  );
}

/**
 * Lays out one titled group of fields, in one to three columns depending on the width of the
 * screen.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <SheetPart>
      <h3 className="mb-2 font-semibold text-small">{title}</h3>
      <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">{children}</div>
    </SheetPart>
  );
}
