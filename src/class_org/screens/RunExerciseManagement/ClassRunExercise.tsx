/*
 * Reads the roster of the current class and puts the run exercise screen on top of it, divided
 * into four tabs. The students go through tellApart before anything shows them, and the tabs mount
 * as soon as there is roster data. They make one run object with useRunExercise and hand it to
 * whichever section is chosen, so roll, formation, settings and records work on the same state,
 * which outlives a change of tab.
 */
import { type ReactNode, useMemo, useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { messageOf } from '#core/request/errors.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { tellApart } from '#roster/model/student-names.ts';
import { nameWithCode, PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import { isRunDay } from '../../model/run-exercise/run-roll.ts';
import { RunCheck } from './check/RunCheck.tsx';
import { RunFormation } from './formation/RunFormation.tsx';
import { RunRecords } from './records/RunRecords.tsx';
import { RunSetup } from './setup/RunSetup.tsx';
import { type RunExercise, runStoresOf, useRunExercise } from './use-run-exercise.ts';

/**
 * The literal values make up RunExerciseTab, so a tab added here does not type-check until
 * sections has a component for it.
 */
const tabs = [
  { value: 'check', label: '点名评分' },
  { value: 'formation', label: '方阵编排' },
  { value: 'setup', label: '跑操设置' },
  { value: 'records', label: '跑操记录' },
] as const;
type RunExerciseTab = (typeof tabs)[number]['value'];

/**
 * Error and data are tested separately: a roster still held after a failed reading stays usable
 * below the error panel.
 */
export function ClassRunExercise({
  classes,
  currentClass,
  onClassChange,
}: {
  classes: readonly ClassRecord[];
  currentClass: ClassRecord;
  onClassChange: (classId: string) => void;
}) {
  const load = useClassRoster(currentClass.id);
  // Memoised on the data so that the array keeps its identity between renders and changes only
  // with the roster.
  const students = useMemo(() => tellApart(load.data ?? [], 'LAST_DIGITS'), [load.data]);
  return (
    <PageShell
      header={
        <PageHeader
          kicker="班务管理"
          title="跑操管理"
          description="设置跑操安排与评分项，考勤请假的学生默认按请假点名；记录只保存在本机本班级。"
          actions={
            <PageClassSelect classes={classes} current={currentClass} nameOf={nameWithCode} onChange={onClassChange} />
          }
        />
      }
    >
      {load.isError && (
        <StatusPanel
          compact
          tone="error"
          title="学生名单暂时无法读取"
          description={messageOf(load.error, '暂时无法读取跑操数据')}
          action={
            <Button variant="secondary" size="sm" loading={load.isFetching} onClick={() => load.refetch()}>
              重新读取
            </Button>
          }
        />
      )}
      {load.isLoading && (
        <StatusPanel tone="loading" title="正在读取学生与考勤" description="同步学生名单、考勤请假与跑操设置。" />
      )}
      {load.data && <RunExerciseTabs classId={currentClass.id} students={students} />}
    </PageShell>
  );
}

const sections: Record<RunExerciseTab, (props: { run: RunExercise }) => ReactNode> = {
  check: RunCheck,
  formation: RunFormation,
  setup: RunSetup,
  records: RunRecords,
};

/**
 * An empty roster is still data, so a class without students gets the tabs too, with a count of 0.
 */
function RunExerciseTabs({ classId, students }: { classId: string; students: RosterStudent[] }) {
  const run = useRunExercise(classId, students);
  // A class that was never set up begins with that.
  const [tab, setTab] = useState<RunExerciseTab>(() =>
    runStoresOf(classId).settings.read().updatedAt ? 'check' : 'setup',
  );
  // Choosing another tab swaps the component type, so React unmounts the old section and its local
  // state is lost, such as a student picked in the formation. What has to survive belongs in run.
  const Section = sections[tab];
  return (
    <>
      <div className="flex flex-wrap items-end gap-x-6 border-line border-b max-md:px-4">
        <Tabs id="run" ariaLabel="跑操管理分区" tabs={tabs} value={tab} onChange={setTab} className="border-b-0" />
        <p className="ml-auto py-2 text-ink-3 text-small">
          {isRunDay(run.settings, run.day.today) ? '今天是跑操日' : '今天不是跑操日'} · {students.length} 名学生
        </p>
      </div>
      <div role="tabpanel" id={`run-panel-${tab}`} aria-labelledby={`run-tab-${tab}`}>
        <Section run={run} />
      </div>
    </>
  );
}
