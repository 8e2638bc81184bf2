/*
 * Switches between the seat chart and the student table through the shared view state, and clears
 * the draft's selection on the way.
 */
import { Armchair, Table2 } from 'lucide-react';
import { Segmented } from '#core/kit/Segmented.tsx';
import { selectionCleared } from '../../../model/seating-draft.ts';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const pages = [
  { value: 'chart', icon: Armchair, name: '座位表' },
  { value: 'table', icon: Table2, name: '学生表格' },
] as const;
const options = pages.map(({ value, icon: Icon, name }) => ({
  value,
  label: (
    <>
      <Icon aria-hidden />
      {name}
    </>
  ),
}));

/** The class as it sits, or as a list. */
export function ViewSwitch() {
  const { page, show } = useSeatingView();
  const { take } = useSeatingWorkbench();
  return (
    <Segmented
      options={options}
      value={page}
      onChange={(next) => {
        // The selection belongs to the draft and the page to the view, so setting the page alone
        // would leave the selection standing.
        take(selectionCleared);
        show({ page: next });
      }}
      ariaLabel="座位表显示方式"
    />
  );
}
