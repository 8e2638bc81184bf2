import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp, type LucideIcon, Trash2 } from 'lucide-react';
import { useMemo } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Segmented } from '#core/kit/Segmented.tsx';
import {
  DESK_TYPES,
  type DeskShape,
  type FunctionalRoomDesk,
  listFunctionalRoomDesks,
} from '../../../model/room-desks.ts';
import { activeSeatCount } from '../../../model/seat-layout.ts';
import { isBusy } from '../../../model/seating-draft.ts';
import { CollapsiblePanel } from '../CollapsiblePanel.tsx';
import { useRoomChanges } from '../editing/use-room-changes.ts';
import { useShownPlan } from '../page/use-shown-plan.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { DeskOutline } from './DeskOutline.tsx';

const STEPS: { dx: number; dy: number; label: string; icon: LucideIcon }[] = [
  { dx: -1, dy: 0, label: '向左移动', icon: ArrowLeft },
  { dx: 0, dy: -1, label: '向上移动', icon: ArrowUp },
  { dx: 0, dy: 1, label: '向下移动', icon: ArrowDown },
  { dx: 1, dy: 0, label: '向右移动', icon: ArrowRight },
];

const SHAPE_TONES: Record<DeskShape, string> = {
  hexagon: 'bg-chart-1/12',
  octagon: 'bg-chart-3/12',
  pair: 'bg-chart-2/12',
  single: 'bg-chart-5/12',
  unknown: 'bg-chart-8/12',
};

/** 功能室桌子布局 */
export function FunctionalRoomDeskPanel() {
  const { draft } = useSeatingWorkbench();
  const { layout, studentCount } = useShownPlan();
  const { setDeskEditMode, addDesk } = useRoomChanges();
  const desks = useMemo(() => listFunctionalRoomDesks(layout), [layout]);
  const isReadOnly = draft.viewingSaved;
  const isDisabled = isBusy(draft);
  const isLocked = isReadOnly ? READ_ONLY : isDisabled ? '正在生成或保存，请稍候。' : undefined;
  return (
    <section aria-label="功能室桌子布局" className="flex flex-col gap-3 p-4">
      <div>
        <h3 className="font-semibold text-body text-ink">功能室桌子布局</h3>
        <p className="text-note">添加桌型后，可拖动整张桌子摆到空位。选中桌子后也可用方向按钮微调。</p>
      </div>
      <Segmented
        options={[
          { value: 'desks', label: '调整桌子', unavailable: isLocked },
          { value: 'seats', label: '微调座位', unavailable: isLocked },
        ]}
        value={draft.deskEditMode ? 'desks' : 'seats'}
        onChange={(mode) => setDeskEditMode(mode === 'desks')}
        ariaLabel="功能室编辑模式"
        className="self-start"
      />
      <Capacity deskCount={desks.length} studentCount={studentCount} seatCount={activeSeatCount(layout)} />
      {isReadOnly ? (
        <p className="text-small">{READ_ONLY}</p>
      ) : (
        <>
          <div className="grid grid-cols-2 gap-2">
            {DESK_TYPES.map(({ id, shape, label, capacity }) => (
              <Button
                key={id}
                variant="secondary"
                disabled={isDisabled}
                onClick={() => addDesk(id)}
                className="min-h-13 justify-start text-left"
              >
                <DeskOutline shape={shape} className="size-5 shrink-0" />
                <span>
                  <span className="block text-small">{label}</span>
                  <span className="block font-normal text-ink-3 text-note">{capacity} 个座位</span>
                </span>
              </Button>
            ))}
          </div>
          <SelectedDesk desks={desks} isDisabled={isDisabled} />
          {desks.length > 1 && <DeskList desks={desks} isDisabled={isDisabled} />}
        </>
      )}
      <p role="status" className="text-small empty:hidden">
        {draft.deskMessage}
      </p>
    </section>
  );
}

const READ_ONLY = '当前查看已保存方案。点击“基于此版本编辑”后可调整桌子。';

function Capacity({
  deskCount,
  studentCount,
  seatCount,
}: {
  deskCount: number;
  studentCount: number;
  seatCount: number;
}) {
  const spare = seatCount - studentCount;
  return (
    <p className="flex flex-wrap gap-x-4 text-small">
      <span>{deskCount} 张桌</span>
      <span>全班 {studentCount} 人</span>
      <span>可用容量 {seatCount} 人</span>
      {spare < 0 && <span className="text-warn">还差 {-spare} 个座位</span>}
      {spare > 0 && <span>空座 {spare} 个</span>}
    </p>
  );
}

interface DesksProps {
  desks: readonly FunctionalRoomDesk[];
  isDisabled: boolean;
}

/** Moved by a seat width at each press: for fingers and keyboards. */
function SelectedDesk({ desks, isDisabled }: DesksProps) {
  const { draft } = useSeatingWorkbench();
  const { nudgeSelectedDesk, removeSelectedDesk } = useRoomChanges();
  const index = desks.findIndex(({ id }) => id === draft.selectedDeskId);
  const desk = desks[index];
  if (!desk) return null;
  const isFixed = isDisabled || !draft.deskEditMode;
  return (
    <div>
      <p className="font-semibold text-ink text-small">
        已选第 {index + 1} 张桌 · {desk.label} · {desk.capacity} 席
      </p>
      <p className="text-note">移到空位，或使用方向按钮微调</p>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div role="group" aria-label="移动所选桌子" className="mt-2 flex gap-1">
        {STEPS.map(({ dx, dy, label, icon: Icon }) => (
          <IconButton
            key={label}
            variant="secondary"
            label={`${label}所选桌子`}
            data-tooltip={label}
            disabled={isFixed}
            onClick={() => nudgeSelectedDesk(dx, dy)}
          >
            <Icon />
          </IconButton>
        ))}
        <IconButton
          once
          variant="danger"
          label="移除所选桌子"
          disabled={isFixed || desks.length === 1}
          onClick={removeSelectedDesk}
          className="ml-auto"
        >
          <Trash2 />
        </IconButton>
      </div>
    </div>
  );
}

function DeskList({ desks, isDisabled }: DesksProps) {
  const { draft } = useSeatingWorkbench();
  const { selectDesk } = useRoomChanges();
  return (
    <CollapsiblePanel
      title={`桌子清单（${desks.length}）`}
      ariaLabel="桌子清单"
      defaultOpen={false}
      className="-mx-4 -mb-4"
    >
      <ul className="max-h-72 overflow-y-auto">
        {desks.map(({ id, shape, label, capacity }, index) => (
          <li key={id}>
            <button
              type="button"
              aria-pressed={id === draft.selectedDeskId}
              disabled={isDisabled || !draft.deskEditMode}
              onClick={() => selectDesk(id)}
              className="flex w-full items-center justify-between gap-2 rounded-control px-2 py-1.5 text-left text-small transition-colors enabled:hover:bg-sunken focus-visible:-outline-offset-2 disabled:text-ink-3 aria-pressed:bg-primary-soft aria-pressed:font-semibold aria-pressed:text-primary"
            >
              第 {index + 1} 张 · {label}
              <span className={classNames('rounded-stamp px-1.5 font-normal text-ink-2 text-note', SHAPE_TONES[shape])}>
                {capacity} 席
              </span>
            </button>
          </li>
        ))}
      </ul>
    </CollapsiblePanel>
  );
}
