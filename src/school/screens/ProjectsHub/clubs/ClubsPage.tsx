/*
 * Lists the clubs of one status beside the details of the one shown, and lets a new club be made
 * in a dialog. The club shown is derived from the loaded list at each render. Creating a club and
 * the changes made in `ClubDetail` share one `writes` and so one notice. A change in the details
 * reads clubs and people again, a new club just the list.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { HubActions } from '#core/kit/HubFrame.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useLoad } from '#core/request/load.tsx';
import { createClub, listClubs } from '../../../client/clubs.ts';
import { type ClubState, SHORTEST_CLUB_NAME } from '../../../contract/clubs.ts';
import { EntryRow, FailurePanel, ListAndDetail, Loading, NoticePanel } from '../panels.tsx';
import { useNoticedWrites } from '../use-noticed-writes.ts';
import { ClubDetail, RELATIONS } from './ClubDetail.tsx';
import { CreateClubDialog } from './CreateClubDialog.tsx';

const STATES = [
  { value: 'ACTIVE', label: '在用社团' },
  { value: 'ARCHIVED', label: '已归档' },
] as const;

/** Groups that gather students of several classes. */
export function ClubsPage() {
  const [status, setStatus] = useState<ClubState>('ACTIVE');
  // Keeps the id and not the club, so that after a reload the details get the club as it was last
  // read, with its current `allowedActions`.
  const [shownId, setShownId] = useState('');
  const [isCreating, setCreating] = useState(false);
  const load = useLoad(['clubs', status], (signal) => listClubs(status, signal));
  const queryClient = useQueryClient();
  /** Reads the members, too: else one whom somebody has changed elsewhere could never be changed here. */
  const readAgain = () => {
    void load.refetch();
    // Keys are matched by their beginning, so this single entry covers the people of whichever
    // club and member state has been loaded.
    void queryClient.refetchQueries({ queryKey: [RELATIONS] });
  };
  const writes = useNoticedWrites('社团操作失败，请稍后重试。', readAgain);
  const clubs = load.data ?? [];
  // With 'b' chosen from 'a' and 'b', archiving it leaves a list of just 'a', and 'a' is shown
  // instead. The result is undefined only when the list is empty, which has a panel of its own
  // below.
  const shown = clubs.find(({ id }) => id === shownId) ?? clubs[0];

  // Resolves to true only if the club was made. A name that is too short is refused before any
  // request goes out and gives false, as does a failed write.
  async function create(name: string): Promise<boolean> {
    if (name.length < SHORTEST_CLUB_NAME) {
      writes.refuse('社团名称至少 2 个字。');
      return false;
    }
    const isDone = await writes.write(() => createClub(name), '社团已创建。');
    // Not awaited, so the dialog gets its answer without waiting for the list.
    if (isDone) void load.refetch();
    return isDone;
  }

  function beginCreating() {
    // The dialog shows the same notice as the page, so what an earlier write left there is cleared
    // before it opens.
    writes.clearNotice();
    setCreating(true);
  }

  // Drawn in two places: as primary among the hub's actions, and as secondary in the panel for an
  // empty list of active clubs.
  const newClubButton = (variant: 'primary' | 'secondary') => (
    <Button variant={variant} onClick={beginCreating}>
      <Plus />
      新建社团
    </Button>
  );

  return (
    <>
      <HubActions>{newClubButton('primary')}</HubActions>
      <NoticePanel writes={writes} />
      <Segmented
        options={STATES}
        value={status}
        onChange={setStatus}
        ariaLabel="社团状态"
        className="mb-4 max-md:mx-4 max-md:mb-2"
      />
      {load.isError ? (
        <FailurePanel error={load.error} fallback="社团列表暂时不可用。" onRetry={() => void load.refetch()} />
      ) : load.isPending ? (
        <Sheet>
          <Loading label="正在读取社团" />
        </Sheet>
      ) : !shown ? (
        <StatusPanel
          className="max-md:mx-4"
          title={status === 'ACTIVE' ? '暂无在用社团' : '暂无已归档社团'}
          description={status === 'ACTIVE' ? '可新建社团，或确认当前组织账号。' : '归档后的社团会保留成员与过程事实。'}
          action={status === 'ACTIVE' && newClubButton('secondary')}
        />
      ) : (
        <ListAndDetail
          label="社团列表"
          chosenId={shownId}
          entries={clubs.map((club) => (
            <EntryRow
              key={club.id}
              title={club.name}
              note={`在社 ${club.activeMemberCount} 人 · 归档 ${club.archivedMemberCount} 人`}
              badge={
                <StatusBadge tone={club.status === 'ACTIVE' ? 'success' : 'muted'}>
                  {club.status === 'ACTIVE' ? '在用' : '归档'}
                </StatusBadge>
              }
              isShown={club === shown}
              onShow={() => setShownId(club.id)}
            />
          ))}
        >
          <ClubDetail club={shown} writes={writes} onChanged={readAgain} />
        </ListAndDetail>
      )}
      <CreateClubDialog
        open={isCreating}
        isBusy={writes.isBusy}
        notice={writes.notice}
        onClose={() => setCreating(false)}
        onCreate={create}
      />
    </>
  );
}
