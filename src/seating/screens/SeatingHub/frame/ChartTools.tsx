/*
 * Provides the controls for how the room is seen: the perspective switch and the zoom buttons,
 * both of which write to the seating view. A zoom of 0 means automatic fit, and any other value is
 * shown as a percentage.
 */
import { Minus, Plus } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { selectionCleared } from '../../../model/seating-draft.ts';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const PERSPECTIVES = [
  { value: 'student', label: '学生视角' },
  { value: 'teacher', label: '教师视角' },
] as const;

/** From where the room is seen. */
export function PerspectiveSwitch() {
  const { take } = useSeatingWorkbench();
  const { perspective, show } = useSeatingView();
  return (
    <Segmented
      size="sm"
      options={PERSPECTIVES}
      value={perspective}
      onChange={(next) => {
        // The selection is let go along with the old perspective, so nothing picked there stays
        // selected once the room is shown from the other side.
        take(selectionCleared);
        show({ perspective: next });
      }}
      ariaLabel="切换座位表视角"
    />
  );
}

const ZOOM_STEP = 10;

export function ZoomTools() {
  const { zoom, show } = useSeatingView();
  // Automatic fit has no percentage to step from, so it counts as 100: from 0, plus leads to 110
  // and minus to 90.
  const zoomBy = (step: number) => show({ zoom: (zoom || 100) + step });
  return (
    <div className="flex items-center">
      <IconButton size="icon-sm" label="缩小座位图" onClick={() => zoomBy(-ZOOM_STEP)}>
        <Minus />
      </IconButton>
      <output className="min-w-11 text-center text-note">{zoom ? `${zoom}%` : '自动'}</output>
      <IconButton size="icon-sm" label="放大座位图" onClick={() => zoomBy(ZOOM_STEP)}>
        <Plus />
      </IconButton>
      <Button
        variant="ghost"
        size="sm"
        aria-pressed={zoom === 0}
        className="ml-1 aria-pressed:bg-sunken"
        onClick={() => show({ zoom: 0 })}
      >
        适应
      </Button>
    </div>
  );
}
