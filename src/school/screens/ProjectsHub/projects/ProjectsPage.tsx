/*
 * Loads the list that belongs to the view, shows one project of it in detail, and creates new
 * ones. List and detail are separate reads: the project found in the list decides which detail is
 * fetched. Changes and creations alike pass through write, which caches the returned detail,
 * chooses that project and reads again. What is being typed and the draft are kept here, so they
 * outlast the panels that show them.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { HubActions } from '#core/kit/HubFrame.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useLoad } from '#core/request/load.tsx';
import {
  createTaskCollection,
  getTaskCollection,
  listCompetitionsAndActivities,
  listTaskCollections,
} from '../../../client/task-collections.ts';
import type { TaskCollectionDetail } from '../../../contract/task-collections.ts';
import {
  type CollectionDraft,
  collectionStates,
  kindLabels,
  newestFirst,
  phaseLabel,
  readCollectionDraft,
} from '../../../model/task-collections.ts';
import type { ProjectView } from '../ProjectsHub.tsx';
import { EntryRow, FailurePanel, ListAndDetail, Loading, NoticePanel } from '../panels.tsx';
import { useNoticedWrites } from '../use-noticed-writes.ts';
import { CreateCollectionForm } from './CreateCollectionForm.tsx';
import { ProjectDetail, type TypedTexts } from './ProjectDetail.tsx';
import { usePersonalStudentOptions } from './use-personal-student-options.ts';

/**
 * Shared by the detail's read and by the cache entry that a write fills, so both name a project
 * the same way.
 */
const detailKey = (id: string) => ['task-collection', id];

/** Projects, competitions and activities: one page, of which each view shows another side. */
export function ProjectsPage({ view, isPersonal }: { view: ProjectView; isPersonal: boolean }) {
  const queryClient = useQueryClient();
  const options = usePersonalStudentOptions(isPersonal);
  const isAboutCompetitions = view === 'competitions';
  const [shownId, setShownId] = useState('');
  const [isCreating, setCreating] = useState(false);
  const [typed, setTyped] = useState<TypedTexts>({ record: '', title: '', studentId: '' });
  // The view sets the kind only when the page mounts; later the form alone changes it.
  const [draft, setDraft] = useState<CollectionDraft>({
    kind: isAboutCompetitions ? 'COMPETITION' : 'PROJECT',
    title: '',
    category: '',
    description: '',
  });

  // The view is part of the key, so each view has its own list, even where two views ask for the
  // same one.
  const load = useLoad(['task-collections', view], async (signal) =>
    newestFirst(
      await (isAboutCompetitions ? listCompetitionsAndActivities(signal) : listTaskCollections(undefined, signal)),
    ),
  );
  const collections = load.data ?? [];
  // An id that is not in the list falls back to the first project: with b and a loaded and shownId
  // '', b is shown. An empty list gives undefined, which leads to the empty state below.
  const shown = collections.find(({ id }) => id === shownId) ?? collections[0];
  const id = shown?.id ?? '';
  // With no project shown there is no id to ask for, so the last argument holds this read back.
  const detail = useLoad(detailKey(id), (signal) => getTaskCollection(id, signal), id !== '');
  const readAgain = () => {
    void load.refetch();
    if (id) void detail.refetch();
  };
  // Also called after a 409, when the server's state no longer fits the write: the data is read
  // again although the write failed.
  const writes = useNoticedWrites('项目操作失败，请稍后重试。', readAgain);

  // Resolves to whether it worked. If a is listed and b is created, b's detail is cached and its
  // id chosen at once, but a stays on screen until the list, read again, contains b.
  async function write(steps: () => Promise<TaskCollectionDetail>, done: string): Promise<boolean> {
    // Runs within the noticed write: if steps throws, neither the cache nor the choice is touched.
    const show = async () => {
      const changed = await steps();
      queryClient.setQueryData(detailKey(changed.id), changed);
      setShownId(changed.id);
    };
    const isDone = await writes.write(show, done);
    if (isDone) readAgain();
    return isDone;
  }

  async function create() {
    const read = readCollectionDraft(draft);
    // Nothing is sent; the reason appears as a notice, and the form stays open with its draft.
    if ('error' in read) return writes.refuse(read.error);
    await write(() => createTaskCollection(read.collection), '项目已创建。');
    setDraft({ ...draft, title: '', category: '', description: '' });
    setCreating(false);
  }

  // The order of the cases matters: a failed or pending list has no shown project either, and
  // would otherwise be reported as empty. The form stands before them, so it can be used in each
  // case.
  return (
    <>
      <HubActions>
        <Button
          once
          variant={isCreating ? 'secondary' : 'primary'}
          aria-expanded={isCreating}
          onClick={() => setCreating(!isCreating)}
        >
          <Plus />
          新建
        </Button>
      </HubActions>
      <p className="mb-4 text-small max-md:mb-2 max-md:px-4">
        项目、竞赛与活动共享阶段、参与者、过程、作品和成果事实链。
      </p>
      <NoticePanel writes={writes} />
      {isCreating && (
        <CreateCollectionForm draft={draft} isBusy={writes.isBusy} onChange={setDraft} onCreate={create} />
      )}
      {load.isError ? (
        <FailurePanel error={load.error} fallback="项目列表暂时不可用。" onRetry={() => void load.refetch()} />
      ) : load.isPending ? (
        <Sheet>
          <Loading label="正在读取项目" />
        </Sheet>
      ) : !shown ? (
        <StatusPanel
          className="max-md:mx-4"
          title="暂无项目数据"
          description="可新建项目；页面不会展示模拟数量。"
          action={
            !isCreating && (
              <Button variant="secondary" onClick={() => setCreating(true)}>
                新建项目
              </Button>
            )
          }
        />
      ) : (
        <ListAndDetail
          label="项目列表"
          chosenId={shownId}
          entries={collections.map((collection) => {
            const { label, tone } = collectionStates[collection.status];
            // Compared with shown, not shownId, so the first row is marked even before anything is
            // chosen.
            return (
              <EntryRow
                key={collection.id}
                title={collection.title}
                note={`${kindLabels[collection.kind]} · ${phaseLabel(collection.phase)} · 参与 ${collection.participantCount} · 记录 ${collection.recordCount}`}
                badge={<StatusBadge tone={tone}>{label}</StatusBadge>}
                isShown={collection === shown}
                onShow={() => setShownId(collection.id)}
              />
            );
          })}
        >
          {detail.isError ? (
            <FailurePanel error={detail.error} fallback="项目详情暂时不可用。" onRetry={() => void detail.refetch()} />
          ) : detail.data ? (
            <ProjectDetail
              view={view}
              collection={detail.data}
              isPersonal={isPersonal}
              options={options}
              typed={typed}
              onType={(change) => setTyped((texts) => ({ ...texts, ...change }))}
              isBusy={writes.isBusy}
              onWrite={write}
            />
          ) : (
            <Sheet>
              <Loading label="正在读取项目详情" />
            </Sheet>
          )}
        </ListAndDetail>
      )}
    </>
  );
}
