import { useShownPlan } from '../page/use-shown-plan.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** On paper alone: whose seats these are, and which version of them. */
export function PrintedTitle() {
  const { currentClass } = useSeatingWorkbench();
  const { label } = useShownPlan();
  return (
    <h2 className="hidden items-baseline gap-3 text-ink text-page print:flex">
      <strong className="font-semibold">{currentClass.name || '班级'}座位表</strong>
      <span className="text-body">{label}</span>
    </h2>
  );
}
