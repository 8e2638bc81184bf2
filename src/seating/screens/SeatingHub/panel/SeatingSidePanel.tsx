import { Sheet } from '#core/kit/Sheet.tsx';
import { ClassroomLayoutPanel } from '../frame/ClassroomLayoutPanel.tsx';
import { FunctionalRoomDeskPanel } from '../functional-room/FunctionalRoomDeskPanel.tsx';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** Rules and room in the dialog (`settings`), versions and plans beside the chart (`snapshots`). */
export function SeatingSidePanel({ view }: { view: 'settings' | 'snapshots' }) {
  const { draft } = useSeatingWorkbench();
  const isFunctionalRoom = draft.mode === 'function-room';
  if (view === 'snapshots') {
    return isFunctionalRoom ? (
      <Sheet>
        <FunctionalRoomDeskPanel />
      </Sheet>
    ) : null;
  }
  return isFunctionalRoom ? <FunctionalRoomDeskPanel /> : <ClassroomLayoutPanel onNextStep={() => {}} />;
}
