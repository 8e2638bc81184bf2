/*
 * Lays out the dormitory page of one class and directs everything that can be changed on it.
 * `useDormitory` supplies the rooms, residents and operations; cards, panels and dialogs receive
 * that same object, while this component keeps only what the dialogs are about and which one is
 * open. Clicks and drops that assign, create, import or move pass through `change`, which asks
 * whether the user leads the class. Targets are stored before a dialog is shown, so that it opens
 * on the right room or student.
 */
import { FileUp, Pencil, Plus } from 'lucide-react';
import { useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { messageOf } from '#core/request/errors.ts';
import { toastInfo } from '#core/toasts.tsx';
import { nameWithCode, PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { useLeadsClass } from '#roster/parts/use-class-rights.ts';
import type { usePageClass } from '#roster/parts/use-page-class.ts';
import type { DormitoryRoom } from '../../model/dormitory/rooms.ts';
import { CreateRoomsDialog } from './edit/CreateRoomsDialog.tsx';
import { DeleteRoomDialog } from './edit/DeleteRoomDialog.tsx';
import { EditRoomDialog, type SameSpecOffer } from './edit/EditRoomDialog.tsx';
import { SameSpecDialog } from './edit/SameSpecDialog.tsx';
import { DormitoryImportDialog } from './import/DormitoryImportDialog.tsx';
import { AssignDialog, type AssignTarget } from './room/AssignDialog.tsx';
import { DormitoryStatisticsPanel } from './room/DormitoryStatisticsPanel.tsx';
import { RoomCards } from './room/RoomCards.tsx';
import { UnassignedPanel } from './room/UnassignedPanel.tsx';
import { useBedDrag } from './room/use-bed-drag.tsx';
import { useDormitory } from './use-dormitory.ts';

export function ClassDormitory({
  page: { load: classesLoad, classes, openClass },
  currentClass,
}: {
  /**
   * The whole result of the page's class hook is handed down, so the class list, its loading state
   * and the switch to another class come from one source.
   */
  page: ReturnType<typeof usePageClass>;
  currentClass: ClassRecord;
}) {
  const dormitory = useDormitory(currentClass.id);
  const { load, residents, rooms, isBusy, isHolding, summary } = dormitory;
  // `open` holds one name at a time, so showing "delete" from the edit dialog takes the place of
  // "edit". The numbers in `openings` go into the keys of the create, assign, import and edit
  // dialogs: a changed number mounts a new instance, and drafts set up by `useState` start afresh
  // instead of keeping what was typed before.
  const { open, openings, show, close } = useDialogs<'create' | 'import' | 'assign' | 'edit' | 'delete' | 'offer'>();
  const [assigned, setAssigned] = useState<AssignTarget>({ room: '' });
  // The room as it was when its edit began. The edit dialog needs this fixed copy, while the
  // delete dialog looks up the current room by number to show an up-to-date count of students, and
  // falls back to this copy once the room has left the list.
  const [edited, setEdited] = useState<DormitoryRoom>();
  // Starts empty because the dialog for it is always mounted, unlike the edit and delete dialogs,
  // which wait for a room.
  const [offer, setOffer] = useState<SameSpecOffer>({ order: [], rooms: [] });
  // The button that toggles this stays usable with no rooms left as long as editing is on;
  // otherwise deleting the last room would leave no way to finish.
  const [isEditing, setEditing] = useState(false);
  // Takes the first failed load, with the class list ahead of the students. A load being fetched
  // again is passed over, so the error panel disappears during a retry and returns only if that
  // fails too.
  const failure = [classesLoad, load].find(({ isError, isFetching }) => isError && !isFetching)?.error;
  // Wider than `isBusy`: the edit, import and create buttons also wait for a running fetch,
  // whereas drops and the class select look at `isBusy` only.
  const isWaiting = isBusy || load.isFetching;

  // A null or undefined answer counts as leading, so the controls are hidden and changes refused
  // only on a definite no.
  const isLeader = useLeadsClass(currentClass.id) ?? true;
  // Runs `begin` for the leader and otherwise explains by toast that the account may only look.
  // New ways to change the dormitory belong behind it, since the cards and the unassigned panel
  // are shown to everyone.
  const change = (begin: () => void) => (isLeader ? begin() : toastInfo('宿舍由班主任安排，当前账号仅可查看。'));

  // Serves beds, which pass a room, a bed and perhaps a student, and the unassigned panel, which
  // passes a student and the first room's number, or an empty one when there are no rooms.
  const assign = (target: AssignTarget) =>
    change(() => {
      setAssigned(target);
      show('assign');
    });
  const create = () => change(() => show('create'));
  const importList = () => change(() => show('import'));
  // The drop tells only the student's id and the target, so the student is looked up among the
  // current residents. Take a student in 301: dropped on 302 they move there, with the bed if one
  // was hit; dropped on bed 2 of 301 they change beds; dropped on 301 outside a bed, nothing
  // happens.
  const { drag, dragLabel } = useBedDrag(({ id }, { room, bed }) => {
    const student = residents.find((resident) => resident.id === id);
    // Checked before the leader's gate, so a drop during a running change, or of a student no
    // longer listed, is ignored without a message.
    if (isBusy || !student) return;
    change(() => {
      // The room is compared first because `swapBeds` is given no room and so suits only a student
      // who stays in the same one.
      if (student.dormitory !== room) void dormitory.move(student, room, bed);
      else if (bed !== undefined) dormitory.swapBeds(student, bed);
    });
  });

  return (
    <PageShell
      header={
        <PageHeader
          title="宿舍管理"
          description="拖到房间可调宿，拖到具体床位可换床或安排；也可点击安排学生。宿舍号与住宿类型同步到学生档案。"
          actions={
            <div className="hidden items-center gap-2 text-small has-[select]:flex">
              <span aria-hidden="true">当前班级</span>
              <PageClassSelect
                classes={classes}
                current={currentClass}
                nameOf={nameWithCode}
                disabled={isBusy || open === 'import'}
                onChange={openClass}
              />
            </div>
          }
        />
      }
    >
      {isHolding && (
        <p role="alert" className="rounded-sheet border border-warn/45 bg-warn-soft px-5 py-3 text-small text-warn">
          浏览器未能保存宿舍设置，刷新可能丢失容量、宿舍长和标签。已成功写入的学生档案不受影响。
        </p>
      )}
      {failure && (
        <StatusPanel
          tone="error"
          compact
          title="宿舍管理暂时无法读取"
          description={messageOf(failure, '暂时无法读取学生档案')}
          action={
            <Button
              variant="secondary"
              size="sm"
              onClick={() => {
                // Either load may have failed, and the panel shows just one error, so both are
                // fetched again.
                void classesLoad.refetch();
                void load.refetch();
              }}
            >
              重新读取
            </Button>
          }
        />
      )}
      {load.data ? (
        <div className="flex flex-col gap-4 max-md:gap-2 xl:grid xl:grid-cols-[minmax(0,1fr)_320px] xl:items-start">
          <div className="flex min-w-0 flex-col gap-4 max-xl:contents">
            <Sheet className="flex flex-wrap items-center gap-x-6 gap-y-3 px-5 py-3.5 max-md:px-4">
              <div className="min-w-0 flex-[1_1_20rem]">
                <h2 className="font-semibold text-ink text-lead">
                  {summary.total} 名学生 · {rooms.length} 间宿舍
                </h2>
                <p className="text-note">
                  宿舍卡片始终展开，方便直接查看和安排床位；入住超出人数时会自动扩容。宿舍长、混合标签和床铺设置保存在当前浏览器。
                </p>
              </div>
              <div className={classNames('flex flex-wrap gap-2', !isLeader && 'hidden')}>
                <Button
                  once
                  variant="secondary"
                  disabled={isWaiting || (rooms.length === 0 && !isEditing)}
                  onClick={() => setEditing(!isEditing)}
                >
                  <Pencil />
                  {isEditing ? '完成编辑' : '编辑宿舍'}
                </Button>
                <Button variant="secondary" disabled={isWaiting} onClick={importList}>
                  <FileUp />
                  智能导入
                </Button>
                <Button disabled={isWaiting} onClick={create}>
                  <Plus />
                  新建宿舍
                </Button>
              </div>
            </Sheet>
            <div className="kit-paper max-xl:order-2">
              <RoomCards
                dormitory={dormitory}
                drag={drag}
                isEditing={isEditing}
                onBed={(room, bed, student) => assign({ room, bed, studentId: student?.id })}
                onEdit={(room) => {
                  // Sets the room before opening: the edit and delete dialogs are not rendered
                  // until there is one.
                  setEdited(room);
                  show('edit');
                }}
                onCreate={create}
                onImport={importList}
              />
            </div>
          </div>
          <div className="flex min-w-0 flex-col gap-4 max-xl:contents">
            <UnassignedPanel
              className="max-xl:order-1"
              dormitory={dormitory}
              drag={drag}
              onChoose={({ id }) => assign({ room: rooms[0]?.number ?? '', studentId: id })}
            />
            <div className="max-xl:order-3">
              <DormitoryStatisticsPanel summary={summary} />
            </div>
          </div>
        </div>
      ) : (
        load.isFetching && (
          <StatusPanel tone="loading" title="正在读取学生档案" description="同步宿舍号后即可安排床位。" />
        )
      )}
      {dragLabel}

      <CreateRoomsDialog
        key={`create ${openings.create}`}
        dormitory={dormitory}
        open={open === 'create'}
        onClose={close}
      />
      <AssignDialog
        key={`assign ${openings.assign}`}
        dormitory={dormitory}
        target={assigned}
        open={open === 'assign'}
        onClose={close}
      />
      <DormitoryImportDialog
        key={`import ${openings.import}`}
        dormitory={dormitory}
        className={currentClass.name}
        open={open === 'import'}
        onClose={close}
      />
      {edited && (
        <>
          <EditRoomDialog
            key={`edit ${openings.edit}`}
            dormitory={dormitory}
            room={edited}
            open={open === 'edit'}
            onClose={close}
            onDelete={() => show('delete')}
            onOffer={(made) => {
              // Comes after the edit dialog has called `onClose`. The order matters, as a later
              // `close` would shut the offer again.
              setOffer(made);
              show('offer');
            }}
          />
          <DeleteRoomDialog
            dormitory={dormitory}
            room={rooms.find(({ number }) => number === edited.number) ?? edited}
            open={open === 'delete'}
            onClose={close}
          />
        </>
      )}
      <SameSpecDialog
        offer={offer}
        open={open === 'offer'}
        onClose={close}
        onApply={() => dormitory.copyBedNumbers(offer.rooms, offer.order)}
      />
    </PageShell>
  );
}
