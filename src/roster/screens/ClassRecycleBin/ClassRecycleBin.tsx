import { useQueryClient } from '@tanstack/react-query';
import { ArrowLeft, Clock, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useOpening } from '#core/kit/use-opening.ts';
import { messageOf } from '#core/request/errors.ts';
import { Loaded, useLoad } from '#core/request/load.tsx';
import { listClassRecycleBin, purgeClass, restoreClass } from '../../client/classes.ts';
import type { ClassRecycleBinItem } from '../../contract.ts';
import { PurgeClassDialog } from './PurgeClassDialog.tsx';

const shanghaiTime = new Intl.DateTimeFormat('zh-CN', {
  dateStyle: 'medium',
  timeStyle: 'short',
  timeZone: 'Asia/Shanghai',
});
const timeText = (time: string) => shanghaiTime.format(new Date(time));

const QUERY_KEY = ['class-recycle-bin'];

export default function ClassRecycleBin() {
  const queryClient = useQueryClient();
  const load = useLoad(QUERY_KEY, listClassRecycleBin);
  const [busyIds, setBusyIds] = useState<ReadonlySet<string>>(new Set());
  const [lastResult, setLastResult] = useState<string>();
  const { subject: purged, ...purging } = useOpening<ClassRecycleBinItem>();
  const [purgeFailure, setPurgeFailure] = useState('');

  /** Takes the class out of the list, or returns why `change` failed. Other rows stay usable meanwhile. */
  async function removeBy(
    change: typeof restoreClass,
    item: ClassRecycleBinItem,
    texts: { done: string; failed: string },
  ) {
    setBusyIds((busy) => new Set(busy).add(item.id));
    try {
      await change(item.classId, item.version);
      queryClient.setQueryData<ClassRecycleBinItem[]>(QUERY_KEY, (items) => items?.filter(({ id }) => id !== item.id));
      setLastResult(texts.done);
    } catch (error) {
      const failure = messageOf(error, texts.failed);
      setLastResult(failure);
      return failure;
    } finally {
      setBusyIds((busy) => new Set([...busy].filter((id) => id !== item.id)));
    }
  }

  async function purge(item: ClassRecycleBinItem) {
    setPurgeFailure('');
    const texts = { done: `“${item.name}”及其班级数据已永久删除。`, failed: '永久删除失败。' };
    const failure = await removeBy(purgeClass, item, texts);
    if (failure) setPurgeFailure(failure);
    else purging.close();
  }

  return (
    <PageShell
      header={
        <>
          <Link to="/class/roster" className={classNames(buttonLook('ghost', 'sm'), 'max-md:ml-1.5 md:-ml-2.5')}>
            <ArrowLeft />
            返回学生名册
          </Link>
          <PageHeader
            title="班级回收站"
            description="个人班级保留 7 天，组织班级保留 3 个月；到期后系统自动永久删除。"
          />
        </>
      }
    >
      <p role="status" className="text-small max-md:px-4">
        {lastResult ?? loadText(load)}
      </p>
      <Loaded
        load={load}
        name="回收站"
        skeleton={<ListSkeleton />}
        empty={<StatusPanel title="没有待恢复的班级" description="移入回收站的班级会显示在这里。" />}
      >
        {(items) => (
          <Sheet>
            <ul className="divide-y divide-line">
              {items.map((item) => (
                <li key={item.id} className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 py-3 max-md:px-4">
                  <div className="min-w-0 flex-1">
                    <p className="flex items-center gap-2 font-semibold text-ink">
                      {item.name}
                      <Tag>{item.workspaceKind === 'PERSONAL' ? '个人账号' : '组织账号'}</Tag>
                    </p>
                    <p className="text-note">
                      删除于 {timeText(item.deletedAt)}
                      {item.reason && ` · ${item.reason}`}
                    </p>
                    <p className="flex items-center gap-1 text-note text-warn">
                      <Clock className="size-3.5" />
                      {timeText(item.purgeAfter)} 后自动永久删除
                    </p>
                  </div>
                  <Button
                    once
                    variant="secondary"
                    size="sm"
                    disabled={busyIds.has(item.id)}
                    onClick={() =>
                      removeBy(restoreClass, item, {
                        done: `“${item.name}”已恢复到班级列表。`,
                        failed: '班级恢复失败。',
                      })
                    }
                  >
                    恢复
                  </Button>
                  <Button
                    variant="danger"
                    size="sm"
                    disabled={busyIds.has(item.id)}
                    onClick={() => {
                      setPurgeFailure('');
                      purging.open(item);
                    }}
                  >
                    <Trash2 />
                    永久删除
                  </Button>
                </li>
              ))}
            </ul>
          </Sheet>
        )}
      </Loaded>
      {purged && (
        <PurgeClassDialog
          name={purged.name}
          open={purging.isOpen}
          isBusy={busyIds.has(purged.id)}
          failure={purgeFailure}
          onClose={purging.close}
          onConfirm={() => purge(purged)}
        />
      )}
    </PageShell>
  );
}

function loadText({ data, error }: { data?: ClassRecycleBinItem[]; error: unknown }) {
  if (error) return messageOf(error, '回收站暂时不可用。');
  if (!data) return '正在读取回收站…';
  return data.length > 0 ? `回收站中有 ${data.length} 个班级。` : '回收站是空的。';
}
