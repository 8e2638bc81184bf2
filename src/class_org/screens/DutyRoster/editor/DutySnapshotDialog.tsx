import { useQueryClient } from '@tanstack/react-query';
import { Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import {
  createDutyRosterSnapshot,
  deleteDutyRosterSnapshot,
  listDutyRosterSnapshots,
  renameDutyRosterSnapshot,
} from '../../../client/duty-rosters.ts';
import {
  type DutyRosterGrid,
  type DutyRosterSnapshot,
  LONGEST_DUTY_NAME,
  SHORTEST_DUTY_NAME,
} from '../../../contract/duty-roster.ts';
import { isSameDuty } from '../../../model/duty/merge-duty.ts';

const time = new Intl.DateTimeFormat('zh-CN', {
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});
const isName = (text: string) => text.trim().length >= SHORTEST_DUTY_NAME;

interface SnapshotsProps {
  classId: string;
  draft: DutyRosterGrid;
  /** Puts a snapshot in place of what is shown. false: a colleague has saved since, whose work shows now. */
  onApply: (snapshot: DutyRosterSnapshot) => Promise<boolean>;
  onClose: () => void;
}

/** Named copies of the table. */
export function DutySnapshotDialog({ open, ...props }: SnapshotsProps & { open: boolean }) {
  const saving = useSaving();
  return (
    <Dialog
      open={open}
      onClose={props.onClose}
      busy={saving.isSaving}
      title="值日表快照"
      description="把当前值日表保存为命名快照，随时应用回值日表或删除；应用会替换当前布局与安排，原来的值日表会自动存为快照。"
      footer={
        <Button variant="secondary" disabled={saving.isSaving} onClick={props.onClose}>
          关闭
        </Button>
      }
    >
      <Snapshots {...props} saving={saving} />
    </Dialog>
  );
}

/** Lives while the dialog is open: each opening reads the list anew. */
function Snapshots({
  classId,
  draft,
  onApply,
  onClose,
  saving: { isSaving, message, save },
}: SnapshotsProps & { saving: ReturnType<typeof useSaving> }) {
  const key = ['duty-snapshots', classId];
  const load = useLoad(key, (signal) => listDutyRosterSnapshots(classId, signal));
  const queries = useQueryClient();
  const [name, setName] = useState('');
  const change = (make: (list: DutyRosterSnapshot[]) => DutyRosterSnapshot[]) =>
    queries.setQueryData<DutyRosterSnapshot[]>(key, (list) => list && make(list));

  const create = () =>
    save(async () => {
      const { layout, assignments } = draft;
      await createDutyRosterSnapshot({ classId, name: name.trim(), layout, assignments });
      toastSuccess(`已保存快照「${name.trim()}」`);
      setName('');
      await load.refetch();
    }, '快照保存失败，请稍后重试');

  const rename = (id: string, text: string, onRenamed: () => void) =>
    save(async () => {
      await renameDutyRosterSnapshot(id, text);
      change((list) => list.map((one) => (one.id === id ? { ...one, name: text } : one)));
      onRenamed();
      toastSuccess('快照已重命名');
    }, '重命名失败，请稍后重试');

  const remove = (id: string) =>
    save(async () => {
      await deleteDutyRosterSnapshot(id);
      change((list) => list.filter((one) => one.id !== id));
      toastSuccess('快照已删除');
    }, '删除快照失败，请稍后重试');

  /** What is on screen, unsaved cells included, can be had back. */
  const apply = (snapshot: DutyRosterSnapshot) =>
    save(async () => {
      if (!load.data?.some((kept) => isSameDuty(kept, draft))) {
        const { layout, assignments } = draft;
        await createDutyRosterSnapshot({ classId, name: '更换前的值日表', layout, assignments });
        await load.refetch();
      }
      if (await onApply(snapshot)) toastSuccess(`已应用快照「${snapshot.name}」`);
      onClose();
    }, '应用快照失败，请稍后重试');

  const failure = message || (load.isError && '快照读取失败，请稍后重试');
  return (
    <>
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          event.preventDefault();
          if (isName(name) && !isSaving) void create();
        }}
      >
        <TextInput
          aria-label="快照名称"
          placeholder="快照名称，如：秋季学期方案"
          maxLength={LONGEST_DUTY_NAME}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <Button type="submit" disabled={isSaving || !isName(name)}>
          保存当前为快照
        </Button>
      </form>
      {failure && (
        <p role="alert" className="mt-2 text-bad text-small">
          {failure}
        </p>
      )}
      <div className="mt-4">
        {load.isPending ? (
          <StatusPanel compact tone="loading" title="正在读取快照…" />
        ) : load.data?.length ? (
          <ul className="rounded-control border border-line">
            {load.data.map((snapshot) => (
              <SnapshotRow
                key={snapshot.id}
                snapshot={snapshot}
                disabled={isSaving}
                onApply={() => apply(snapshot)}
                onRename={(text, onRenamed) => rename(snapshot.id, text, onRenamed)}
                onRemove={() => remove(snapshot.id)}
              />
            ))}
          </ul>
        ) : (
          load.isSuccess && <p className="text-ink-3 text-small">还没有快照，先保存一份当前值日表。</p>
        )}
      </div>
    </>
  );
}

function SnapshotRow({
  snapshot: { name, assignments, createdAt },
  disabled,
  onApply,
  onRename,
  onRemove,
}: {
  snapshot: DutyRosterSnapshot;
  disabled: boolean;
  onApply: () => void;
  onRename: (name: string, onRenamed: () => void) => void;
  onRemove: () => void;
}) {
  const [newName, setNewName] = useState<string | null>(null);
  const row = 'flex items-center gap-2 border-line border-t px-3 py-2 first:border-t-0';
  if (newName !== null) {
    return (
      <li className={row}>
        <form
          className="contents"
          onSubmit={(event) => {
            event.preventDefault();
            if (isName(newName) && !disabled) onRename(newName.trim(), () => setNewName(null));
          }}
        >
          <TextInput
            autoFocus
            aria-label={`${name}的新名称`}
            maxLength={LONGEST_DUTY_NAME}
            value={newName}
            onChange={(event) => setNewName(event.target.value)}
          />
          <Button type="submit" disabled={disabled || !isName(newName)}>
            确认
          </Button>
          <Button variant="secondary" disabled={disabled} onClick={() => setNewName(null)}>
            取消
          </Button>
        </form>
      </li>
    );
  }
  return (
    <li className={row}>
      <div className="min-w-0 flex-1">
        <p className="text-ink wrap-anywhere">{name}</p>
        <p className="text-ink-3 text-note">
          {assignments.length} 项安排 · {time.format(new Date(createdAt))}
        </p>
      </div>
      <Button variant="secondary" size="sm" disabled={disabled} onClick={onApply}>
        应用
      </Button>
      <IconButton size="icon-sm" label={`重命名${name}`} disabled={disabled} onClick={() => setNewName(name)}>
        <Pencil />
      </IconButton>
      <IconButton once size="icon-sm" label={`删除${name}`} disabled={disabled} onClick={onRemove}>
        <Trash2 />
      </IconButton>
    </li>
  );
}
