import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Select } from '#core/kit/Select.tsx';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { chooseClassContext, useSelectedClassId } from '#core/request/request-context.ts';

export function ClassPicker({ classes }: { classes: readonly ClassRecord[] }) {
  const selectedId = useSelectedClassId();
  const shown = classes.find((record) => record.id === selectedId) ?? classes[0];
  return (
    <Select
      aria-label="我的班级"
      title="我的班级"
      // The assistant reads all choices, but not which of them it is.
      data-page-agent-description={shown?.name}
      value={shown?.id}
      onChange={(event) => openClass(event.target.value)}
      fitted
      className="max-w-52 font-semibold sm:shrink-0 md:min-w-28"
    >
      {classes.map((record) => (
        <option key={record.id} value={record.id}>
          {record.type === 'CLUB' ? `${record.name} · 流动班` : record.name}
        </option>
      ))}
    </Select>
  );
}

/** Loads the page afresh for the class, so that nothing of the former one stays. */
function openClass(classId: string): void {
  if (!mayLeavePage({ byReload: true, forOtherClass: true })) return;
  chooseClassContext(classId);
  const query = new URLSearchParams(location.search);
  query.set('classId', classId);
  history.replaceState(history.state, '', `${location.pathname}?${query}`);
  location.reload();
}
