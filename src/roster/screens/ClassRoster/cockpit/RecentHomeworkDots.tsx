/*
 * Draws a student's last homework as five dots, and the legend that explains them. The homework
 * comes from the context set by RecentHomework, so both parts must be rendered inside it. Tasks
 * give each dot its place and the student's entries give it its state, looked up by task id.
 */
import { StateDot } from '#core/kit/Stamp.tsx';
import { HOMEWORK_STATUS_CYCLE, homeworkStatusBadge } from '../../../model/homework-status.ts';
import { dotKey } from './homework-presses.ts';
import { useHomeworkOfClass } from './RecentHomework.tsx';

const POSITIONS = [0, 1, 2, 3, 4];

/** Always five dots. With `interactive` a dot of a running homework can be pressed. */
export function RecentHomeworkDots({ studentId, interactive = false }: { studentId: string; interactive?: boolean }) {
  const homework = useHomeworkOfClass();
  if (homework.isLoading) return <span className="text-ink-3">读取中</span>;
  if (homework.error) {
    return (
      <span title={homework.error} className="text-ink-3">
        暂不可用
      </span>
    );
  }
  // A student without entries still gets five dots, each labelled as having no such homework.
  const entries = homework.byStudentId.get(studentId) ?? [];
  // Without a press handler the dots below are plain marks, not buttons.
  const press = interactive ? homework.press : undefined;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
    <span role="group" aria-label="近5次作业" className="inline-flex items-center gap-1.25">
      {POSITIONS.map((position) => {
        // Undefined past the end of the list: with three tasks, positions 3 and 4 have no task,
        // find no entry and show the empty dot.
        const task = homework.tasks[position];
        // Matched by id and not by place in the entries. A student who lacks the second task keeps
        // a gap there, and the later dots stay under the same homework as in the other rows.
        const entry = entries.find((candidate) => candidate.task.id === task?.id);
        const badge = homeworkStatusBadge(entry?.status);
        const label = entry ? `${entry.task.name}：${badge.label}` : '暂无该次作业';
        if (!press) return <StateDot key={position} look={badge.dot} label={label} />;
        // A dot without an entry is disabled too, since its undefined lifecycle status is not
        // 'PUBLISHED'. It is marked busy only while workingKey names this very student and task.
        return (
          <button
            key={position}
            type="button"
            title={entry && `${label}，点击切换`}
            aria-label={label}
            aria-busy={entry !== undefined && homework.workingKey === dotKey(studentId, entry.task.id)}
            disabled={entry?.task.lifecycleStatus !== 'PUBLISHED'}
            onClick={() => entry && press(studentId, entry)}
            className="-m-1.25 inline-grid size-5 place-items-center rounded-full hover:bg-sunken aria-busy:opacity-60 max-md:size-10"
          >
            <StateDot look={badge.dot} />
          </button>
        );
      })}
    </span>
  );
}

/**
 * Takes label and colour from homeworkStatusBadge, as the dots do, so the two cannot drift apart;
 * the order is that of the keys in HOMEWORK_STATUS_CYCLE.
 */
export function HomeworkLegend() {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
    <span role="group" aria-label="近5次作业图例" className="inline-flex flex-wrap items-center gap-x-3 text-note">
      {Object.keys(HOMEWORK_STATUS_CYCLE).map((state) => {
        const { label, dot } = homeworkStatusBadge(state);
        return (
          <span key={state} className="inline-flex items-center gap-1">
            <StateDot look={dot} label={label} />
            {label}
          </span>
        );
      })}
    </span>
  );
}
