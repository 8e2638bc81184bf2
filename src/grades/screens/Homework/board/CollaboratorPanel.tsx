import { X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { listCheckinCollaborators, setCheckinCollaboratorAccess } from '../../../client/checkin-tasks.ts';
import type { CheckinCollaborator, TaskAccess } from '../../../contract/checkin.ts';
import type { Say } from '../../../parts/use-message.ts';

const ACCESS_LABELS: Record<TaskAccess, string> = { NONE: '不授权', READ: '只读', MANAGE: '可管理' };

function describe({ role, access, effectiveAccess }: CheckinCollaborator): string {
  const kind = role === 'SUBJECT_TEACHER' ? '科任教师' : '协作教师';
  if (effectiveAccess === access) return kind;
  return `${kind} · 另有组织授权：${effectiveAccess === 'NONE' ? '无' : ACCESS_LABELS[effectiveAccess]}`;
}

/** What the class's other teachers may do with its tasks. */
export function CollaboratorPanel({ classId, say, onClose }: { classId: string; say: Say; onClose: () => void }) {
  const load = useLoad(['checkin', 'collaborators', classId], (signal) => listCheckinCollaborators(classId, signal));
  const [savingId, setSavingId] = useState<number>();
  const [refusal, setRefusal] = useState('');
  const message = refusal || (load.isError ? messageOf(load.error, '暂时无法读取科任权限') : '');

  // Its class may be left while a change is on its way.
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function change(collaborator: CheckinCollaborator, access: TaskAccess) {
    setSavingId(collaborator.userId);
    setRefusal('');
    try {
      await setCheckinCollaboratorAccess(classId, collaborator, access);
      if (!isShown.current) return;
      say('good', `已更新 ${collaborator.name} 的任务权限。`);
      await load.refetch();
    } catch (error) {
      setRefusal(messageOf(error, '科任权限更新失败，请稍后重试'));
    } finally {
      setSavingId((present) => (present === collaborator.userId ? undefined : present));
    }
  }

  return (
    <Sheet aria-label="科任教师任务权限">
      <SheetHead kicker="班级协作" title="科任教师任务权限">
        <IconButton label="关闭科任权限" onClick={onClose}>
          <X />
        </IconButton>
      </SheetHead>
      <p className="-mt-2 px-5 pb-3 text-small max-md:px-4">仅影响当前班级的任务与收集，不改变教师在其他班级的权限。</p>
      {message && (
        <SheetPart role="alert" className="flex items-center justify-between gap-3 text-bad text-small">
          {message}
          <Button
            variant="secondary"
            size="sm"
            onClick={() => {
              setRefusal('');
              void load.refetch();
            }}
          >
            重试
          </Button>
        </SheetPart>
      )}
      {load.isLoading && (
        <SheetPart role="status" className="text-ink-3">
          正在读取科任教师…
        </SheetPart>
      )}
      {load.data?.length === 0 && !message && (
        <SheetPart className="text-ink-3">当前班级还没有可分配权限的科任教师。</SheetPart>
      )}
      {load.data?.map((collaborator) => (
        <SheetPart key={collaborator.userId} className="flex items-center justify-between gap-3 py-2.5!">
          <div className="min-w-0">
            <p className="font-semibold text-ink">{collaborator.name}</p>
            <p className="text-note">{describe(collaborator)}</p>
          </div>
          <Select
            aria-label={`${collaborator.name}的任务权限`}
            title="任务权限"
            value={collaborator.access}
            disabled={savingId === collaborator.userId}
            onChange={(event) => void change(collaborator, event.target.value as TaskAccess)}
            className="w-30 shrink-0"
          >
            {Object.entries(ACCESS_LABELS).map(([access, label]) => (
              <option key={access} value={access}>
                {label}
              </option>
            ))}
          </Select>
        </SheetPart>
      ))}
    </Sheet>
  );
}
