/*
 * Lays out the cards of a class's rooms and owns what they share: one context menu and one
 * evaluation dialog. A card opens the menu with its students, the menu item passes them on to
 * `evaluated`, and the dialog reads them from there. Assigning, editing and creating are left to
 * the callbacks.
 */
import { useEffect } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { ContextMenu, useContextMenu } from '#core/kit/ContextMenu.tsx';
import { MenuItem } from '#core/kit/Menu.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useOpening } from '#core/kit/use-opening.ts';
import { StudentEvaluationDialog } from '#growth/parts/evaluation/StudentEvaluationDialog.tsx';
import type { DormitoryRoom, Resident } from '../../../model/dormitory/rooms.ts';
import type { Dormitory } from '../use-dormitory.ts';
import { DormitoryRoomCard, type EvaluationTarget } from './DormitoryRoomCard.tsx';
import type { BedDrag } from './use-bed-drag.tsx';

export function RoomCards({
  dormitory: { classId, rooms, isBusy },
  drag,
  isEditing,
  onBed,
  onEdit,
  onCreate,
  onImport,
}: {
  dormitory: Dormitory;
  drag: BedDrag;
  isEditing: boolean;
  onBed: (room: string, bed?: number, student?: Resident) => void;
  /**
   * Gets the room itself. A card hands over only its number, which is ignored below because the
   * closure already has the room.
   */
  onEdit: (room: DormitoryRoom) => void;
  onCreate: () => void;
  onImport: () => void;
}) {
  const menu = useContextMenu<EvaluationTarget>();
  const evaluated = useOpening<readonly Resident[]>();
  const { cancel } = drag;
  const isMenuOpen = menu.opened !== null;
  // Has no dependency list, so it runs after each render, and `cancel` is called again if one
  // happens while the menu is open. As a hook it has to stay above the early return for a class
  // without rooms.
  useEffect(() => {
    if (isMenuOpen) cancel(); // opened by a long press, with which a movement begins, too
  });

  // Menu and dialog are left out here too, since without a card nothing can open them. The panel
  // offers the two ways to get a first room.
  if (rooms.length === 0) {
    return (
      <StatusPanel
        className="max-md:mx-4"
        title="还没有宿舍"
        description="可以新建宿舍，也可以直接智能导入姓名和宿舍号。"
        action={
          <>
            <Button disabled={isBusy} onClick={onCreate}>
              新建宿舍
            </Button>
            <Button variant="secondary" disabled={isBusy} onClick={onImport}>
              智能导入
            </Button>
          </>
        }
      />
    );
  }
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,232px),1fr))] gap-4 max-md:gap-2">
      {rooms.map((room) => (
        <DormitoryRoomCard
          key={room.number}
          room={room}
          busy={isBusy}
          isEditing={isEditing}
          drag={drag}
          menu={menu}
          onEdit={() => onEdit(room)}
          onBed={onBed}
        />
      ))}
      <ContextMenu menu={menu} label="评价">
        {({ students, isWholeRoom }) => (
          <MenuItem disabled={isBusy || students.length === 0} onClick={() => evaluated.open(students)}>
            {isWholeRoom
              ? `评价本宿舍${students.length > 0 ? `（${students.length}人）` : ''}`
              : `评价${students[0]?.fullName}`}
          </MenuItem>
        )}
      </ContextMenu>
      <StudentEvaluationDialog
        open={evaluated.isOpen}
        onOpenChange={evaluated.close}
        classId={classId}
        students={(evaluated.subject ?? []).map(({ id, studentNo, fullName }) => ({
          studentId: id,
          studentNo,
          fullName,
        }))}
      />
    </div>
  );
}
