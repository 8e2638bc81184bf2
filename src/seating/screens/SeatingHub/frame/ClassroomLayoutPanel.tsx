/*
 * Shows the settings of the classroom and passes each change on to `useRoomChanges`. The size of
 * the room is typed into a small draft of its own and applied as a pair, while switches and group
 * settings take effect at once. Conditions drawn from the present layout decide which options are
 * disabled and which hint explains it.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Switch } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { MOST_FUNCTIONAL_ROOM_SEATS } from '../../../model/room-desks.ts';
import { hasPodiumSideSeats, isFunctionalRoomLayout } from '../../../model/seat-grid.ts';
import {
  activeSeatCount,
  MOST_SEATS_PER_GROUP,
  SEAT_LAYOUT_MAX_COLUMNS,
  SEAT_LAYOUT_MAX_ROWS,
  SEAT_LAYOUT_MIN_COLUMNS,
  SEAT_LAYOUT_MIN_ROWS,
  type SeatGroupingShape,
} from '../../../model/seat-layout.ts';
import { CollapsiblePanel } from '../CollapsiblePanel.tsx';
import { useRoomChanges } from '../editing/use-room-changes.ts';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** 课堂布局: size, podium and display of the classroom. */
export function ClassroomLayoutPanel({ onNextStep }: { onNextStep: () => void }) {
  const { draft } = useSeatingWorkbench();
  const { openSection, show } = useSeatingView();
  const room = useRoomChanges();
  const { input, mode, showGender, showRowNumbers, showColumnNumbers } = draft;
  const { layout, request } = input;
  const hasPodiumSeats = hasPodiumSideSeats(layout);
  const isTooNarrow = layout.width < 2;
  const isDeskRoom = isFunctionalRoomLayout(layout);
  // Podium seats add two to the total. With a limit of N, a room of N − 2 seats can still take
  // them and one of N − 1 cannot. It is asked only while they are off, so a full room that already
  // has them can still switch them off.
  const isFull = !hasPodiumSeats && layout.seats.length + 2 > MOST_FUNCTIONAL_ROOM_SEATS;
  return (
    <CollapsiblePanel
      title="课堂布局"
      ariaLabel="课堂布局"
      open={openSection === 'layout'}
      onOpenChange={(open) => show({ openSection: open ? 'layout' : null })}
    >
      <div className="flex flex-col gap-3">
        <RoomSizeFields rows={layout.height} columns={layout.width} />
        <p className="text-small">
          当前容量 {activeSeatCount(layout)}/{layout.seats.length}，满足 {request.studentIds.length} 名学生。
        </p>
        {mode === 'grouped' && !isDeskRoom && <GroupFields />}
        <div className="grid gap-x-6 gap-y-2 sm:grid-cols-2">
          <Option
            checked={hasPodiumSeats}
            disabled={isTooNarrow || isFull || isDeskRoom}
            onChange={room.setPodiumSideSeats}
            note={
              isDeskRoom
                ? '功能室的桌子布局没有讲台座位；修改行列会换成普通教室。'
                : isTooNarrow
                  ? '布局至少需要 2 列才能开启。'
                  : isFull && `座位总数最多 ${MOST_FUNCTIONAL_ROOM_SEATS} 个，不能再增加。`
            }
          >
            讲台两侧设置座位
          </Option>
          <Option
            checked={showGender}
            onChange={(on) => room.setDisplay({ showGender: on })}
            note="在学生姓名旁显示男女符号。"
          >
            座位显示性别
          </Option>
          <Option checked={showRowNumbers} onChange={(on) => room.setDisplay({ showRowNumbers: on })}>
            显示行号
          </Option>
          <Option checked={showColumnNumbers} onChange={(on) => room.setDisplay({ showColumnNumbers: on })}>
            显示列号
          </Option>
        </div>
        <div className="flex flex-wrap gap-2">
          <Button variant="secondary" size="sm" onClick={room.enableAllSeats}>
            全部设为可用
          </Button>
          <Button variant="ghost" size="sm" onClick={onNextStep}>
            下一步：座位快照
          </Button>
        </div>
      </div>
    </CollapsiblePanel>
  );
}

/**
 * A switch with an optional hint beneath it. `note` accepts any node, so callers may pass the
 * result of a condition, and a false one draws no paragraph.
 */
function Option({
  checked,
  disabled,
  note,
  onChange,
  children,
}: {
  checked: boolean;
  disabled?: boolean;
  note?: ReactNode;
  onChange: (on: boolean) => void;
  children: string;
}) {
  return (
    <div>
      <Switch checked={checked} disabled={disabled} onChange={(event) => onChange(event.target.checked)}>
        {children}
      </Switch>
      {note && <p className="pl-11 text-ink-3 text-note">{note}</p>}
    </div>
  );
}

/** They take effect together, once one leaves them or presses Enter. */
function RoomSizeFields({ rows, columns }: { rows: number; columns: number }) {
  const { resize } = useRoomChanges();
  // Raw text of the fields typed in so far. An undefined field shows the room's own size, and an
  // empty string stays empty, so a number can be deleted and typed anew.
  const [typed, setTyped] = useState<{ rows?: string; columns?: string }>({});

  // A field left alone counts with its present size. The typed text is cleared in either case, so
  // a number out of range gives way to the real size. One bad field holds back both: valid rows
  // beside invalid columns change nothing. Leaving the group without typing also calls `resize`,
  // with the size the room already has.
  function take() {
    const height = typed.rows === undefined ? rows : wholeNumberIn(typed.rows, ROW_BOUNDS);
    const width = typed.columns === undefined ? columns : wholeNumberIn(typed.columns, COLUMN_BOUNDS);
    setTyped({});
    if (height !== undefined && width !== undefined) resize(height, width);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div
      role="group"
      aria-label="座位行列"
      className="flex gap-3"
      onBlur={({ currentTarget, relatedTarget }) => {
        // Moving from one field to the other keeps the focus inside the group, so both numbers can
        // be typed before the room changes. When the focus goes nowhere, `relatedTarget` is null,
        // which counts as leaving.
        if (!currentTarget.contains(relatedTarget)) take();
      }}
      onKeyDown={({ key }) => key === 'Enter' && take()}
    >
      <Field label="行" className="w-28">
        <TextInput
          type="number"
          {...ROW_BOUNDS}
          value={typed.rows ?? rows}
          onChange={({ target }) => setTyped({ ...typed, rows: target.value })}
        />
      </Field>
      <Field label="列" className="w-28">
        <TextInput
          type="number"
          {...COLUMN_BOUNDS}
          value={typed.columns ?? columns}
          onChange={({ target }) => setTyped({ ...typed, columns: target.value })}
        />
      </Field>
    </div>
  );
}

/**
 * Used twice, as the `min` and `max` of the inputs and again in `wholeNumberIn`, because those
 * attributes do not keep anyone from typing a number outside them.
 */
const ROW_BOUNDS = { min: SEAT_LAYOUT_MIN_ROWS, max: SEAT_LAYOUT_MAX_ROWS };
const COLUMN_BOUNDS = { min: SEAT_LAYOUT_MIN_COLUMNS, max: SEAT_LAYOUT_MAX_COLUMNS };

/**
 * Both bounds are allowed. Decimals are cut off, so "7.9" is read as 7. Empty text gives NaN,
 * which fails both comparisons and so ends up undefined like a number out of range.
 */
function wholeNumberIn(text: string, { min, max }: typeof ROW_BOUNDS): number | undefined {
  const count = Number.parseInt(text, 10);
  return count >= min && count <= max ? count : undefined;
}

/**
 * Typed over all shapes, so a new shape does not compile until it has a label here. The select
 * lists them in this order.
 */
const SHAPES: Record<SeatGroupingShape, string> = {
  block: '围成一块区域',
  row: '整行分组',
  column: '整列分组',
};

function GroupFields() {
  const { draft } = useSeatingWorkbench();
  const { setGroupedShape, setGroupedSeatsPerGroup } = useRoomChanges();
  const { groupedShape, groupedSeatsPerGroup: size } = draft;
  // Null while the field shows the stored size. Text typed is kept as it is until the field is
  // left, so an emptied field does not fill itself again under the cursor.
  const [typed, setTyped] = useState<string | null>(null);
  // Rounded up, so a partly filled group counts as well: 50 active seats in groups of 6 make 9
  // groups. The inner `max` rules out a division by zero, and the outer one shows one group even
  // when no seat is active.
  const groupCount = Math.max(1, Math.ceil(activeSeatCount(draft.input.layout) / Math.max(1, size)));
  return (
    <section aria-label="分组座位" className="border-line-strong border-y border-dashed py-3">
      <div className="flex items-center gap-2">
        <h4 className="font-semibold text-ink text-small">分组座位</h4>
        <StatusBadge>自动均匀分布</StatusBadge>
      </div>
      <p className="text-small">
        每组 {size} 个座位，共 {groupCount} 组；最后一组可少于设定数量。
      </p>
      <div className="mt-2 flex flex-wrap gap-3">
        <Field label="每组座位数" className="w-28">
          <TextInput
            type="number"
            inputMode="numeric"
            min={1}
            max={MOST_SEATS_PER_GROUP}
            value={typed ?? size}
            onChange={({ target }) => {
              setTyped(target.value);
              // Sent with every keystroke, unlike rows and columns. An emptied field arrives as 0.
              setGroupedSeatsPerGroup(Number(target.value));
            }}
            onBlur={() => setTyped(null)}
          />
        </Field>
        <Field label="组形态" className="w-44">
          <Select value={groupedShape} onChange={({ target }) => setGroupedShape(target.value as SeatGroupingShape)}>
            {Object.entries(SHAPES).map(([shape, label]) => (
              <option key={shape} value={shape}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
      </div>
      <p className="mt-2 text-ink-3 text-note">
        围成一块区域会优先生成紧凑的小组块；整行、整列适合固定排数或排宽的教室。
      </p>
    </section>
  );
}
