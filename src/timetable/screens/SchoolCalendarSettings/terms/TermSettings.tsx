import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { isVersionConflictError } from '#core/request/errors.ts';
import { useToday } from '#core/time/use-today.ts';
import { readTerm, saveSchoolCalendarConfig, type Versioned } from '../../../client/school-calendar.ts';
import type { SchoolCalendarConfig } from '../../../contract.ts';
import { isValidDateString, termWeekCount, termWeekNumber, weekParityOf } from '../../../model/weeks.ts';
import { useSaveState } from './save-state.tsx';
import { useSavedElsewhere } from './use-saved-elsewhere.ts';

export function TermSettings({ stored }: { stored: Versioned<SchoolCalendarConfig | null> }) {
  const [{ content: config, etag }, setTerm] = useState(stored);
  const [start, setStart] = useState(config?.semesterStartsOn ?? '');
  const [end, setEnd] = useState(config?.semesterEndsOn ?? '');
  const { isSaving, badge, save } = useSaveState();
  const areBothSet = isValidDateString(start) && isValidDateString(end);
  const isInOrder = areBothSet && end > start;
  const isUnsaved = start !== (config?.semesterStartsOn ?? '') || end !== (config?.semesterEndsOn ?? '');
  useUnsavedWork(isUnsaved);
  useSavedElsewhere(isUnsaved, readTerm, (fresh) => {
    setTerm(fresh);
    setStart(fresh.content?.semesterStartsOn ?? '');
    setEnd(fresh.content?.semesterEndsOn ?? '');
  });

  const saveTerm = () =>
    save(async () => {
      const change = {
        academicTermId: config?.academicTermId ?? null,
        semesterStartsOn: start,
        semesterEndsOn: end,
      };
      try {
        await saveSchoolCalendarConfig(change, etag);
        setTerm(await readTerm());
      } catch (error) {
        if (!isVersionConflictError(error)) throw error;
        const newest = await readTerm();
        setTerm(newest);
        const { semesterStartsOn, semesterEndsOn } = newest.content ?? change;
        if (semesterStartsOn === start && semesterEndsOn === end) return;
        throw new Error(`学期已在别处改为 ${semesterStartsOn} 至 ${semesterEndsOn}。再次保存会以这里的为准。`);
      }
    }, '学期设置保存失败，请稍后重试');

  return (
    <Sheet>
      <SheetHead title="学期设置">{badge}</SheetHead>
      <SheetPart>
        <div className="flex flex-wrap items-end gap-3">
          <Field label="开学日" className="w-48 max-md:w-full">
            <DateInput value={start} onChange={setStart} />
          </Field>
          <Field label="学期结束日" className="w-48 max-md:w-full">
            <DateInput value={end} onChange={setEnd} />
          </Field>
          <Button
            disabled={!isInOrder}
            loading={isSaving}
            loadingText="保存学期设置"
            onClick={saveTerm}
            className="max-md:w-full"
          >
            保存学期设置
          </Button>
        </div>
        {areBothSet && !isInOrder ? (
          <p role="alert" className="mt-3 text-bad text-small">
            学期结束日必须晚于开学日。
          </p>
        ) : null}
        {isInOrder ? <TermSummary start={start} end={end} /> : null}
      </SheetPart>
    </Sheet>
  );
}

export function TermSummary({ start, end }: { start: string; end: string }) {
  const weeks = termWeekCount(start, end);
  const week = termWeekNumber(useToday(), start);
  const isOn = week >= 1 && week <= weeks;
  const now = isOn ? `当前第 ${week} 周 · ${weekParityOf(week) === 'ODD' ? '单周' : '双周'}` : '当前不在学期内';
  return (
    <p className="mt-3 text-small">
      共 {weeks} 周 · {now} · 第 1 周为单周
    </p>
  );
}
