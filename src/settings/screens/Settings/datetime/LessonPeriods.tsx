import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Skeleton } from '#core/kit/Skeleton.tsx';
import { Loaded, useLoad } from '#core/request/load.tsx';
import { managesSchool, useSession } from '#core/session/session.ts';
import { readPeriods, type Versioned } from '#timetable/client/school-calendar.ts';
import type { PeriodDefinition } from '#timetable/contract.ts';
import { LessonsQuestionDialog } from '#timetable/parts/LessonsQuestionDialog.tsx';
import { PeriodList } from '#timetable/parts/PeriodList.tsx';
import { DayPartPeriodSection } from './DayPartPeriodSection.tsx';
import { SaveMessage } from './SaveMessage.tsx';
import { useLessonPeriods } from './use-lesson-periods.ts';

const lessonLengths = [30, 35, 40, 45, 50, 60];
const breakLengths = [0, 5, 10, 15, 20, 25, 30];

/** The lesson times of the school's day. */
export function LessonPeriods() {
  const load = useLoad(['settings', 'periods'], readPeriods);
  const canChange = managesSchool(useSession());
  return (
    <Loaded load={load} name="节次时间" compact skeleton={<Skeleton className="h-100" />}>
      {(stored) => (canChange ? <LessonPeriodsEditor stored={stored} /> : <PeriodList periods={stored.content} />)}
    </Loaded>
  );
}

function LessonPeriodsEditor({ stored }: { stored: Versioned<PeriodDefinition[]> }) {
  const editor = useLessonPeriods(stored);
  return (
    <>
      <div className="grid grid-cols-2 items-center gap-x-3 gap-y-1 md:flex md:gap-x-5">
        <h3 className="font-semibold text-ink">标准时长</h3>
        <Minutes label="标准课时" options={lessonLengths} value={editor.times.lesson} onChange={editor.setLesson} />
        <Minutes label="标准课间" options={breakLengths} value={editor.times.pause} onChange={editor.setPause} />
        <Button variant="ghost" size="sm" onClick={editor.restoreUsual} className="-mr-2.5 ml-auto">
          恢复默认节次
        </Button>
      </div>
      <p className="mt-1.5 mb-3 text-note">
        修改课时长度后，所有节次的<strong className="font-semibold text-ink">下课时间</strong>自动更新；
        <br className="max-md:hidden" />
        手动编辑某节时间，该节后续的课时也会根据标准课间同步更新。
      </p>
      <div className="grid grid-cols-1 overflow-hidden rounded-sheet border border-line md:grid-cols-2">
        <div>
          <DayPartPeriodSection part="EARLY_MORNING" editor={editor} />
          <DayPartPeriodSection part="MORNING" editor={editor} />
        </div>
        <div className="border-line-strong border-dashed md:border-l">
          <DayPartPeriodSection part="AFTERNOON" editor={editor} />
          <DayPartPeriodSection part="EVENING" editor={editor} />
        </div>
      </div>
      <div className="mt-3 flex flex-wrap items-center justify-end gap-3">
        {editor.message ? <SaveMessage className="flex-1">{editor.message}</SaveMessage> : null}
        {editor.takeNewer ? (
          <Button variant="secondary" onClick={editor.takeNewer}>
            载入最新节次
          </Button>
        ) : null}
        <Button loading={editor.isSaving} loadingText="保存节次时间" onClick={editor.savePeriods}>
          保存节次时间
        </Button>
      </div>
      {editor.question ? <LessonsQuestionDialog {...editor.question} /> : null}
    </>
  );
}

function Minutes({
  label,
  options,
  value,
  onChange,
}: {
  label: string;
  options: readonly number[];
  value: number;
  onChange: (minutes: number) => void;
}) {
  return (
    <Field label={label} className="max-md:order-1 md:flex-row! md:items-center md:gap-2!">
      <Select small value={value} onChange={({ target }) => onChange(Number(target.value))} className="md:w-24">
        {options.map((minutes) => (
          <option key={minutes} value={minutes}>
            {minutes} 分钟
          </option>
        ))}
      </Select>
    </Field>
  );
}
