/*
 * Lets an account work on the collaboration of one class at a time: its members, invitations and
 * the rights of each. The class is settled first, from the list of the account; its id then drives
 * the reading of the collaboration, and everything below the header is drawn from that result.
 * Without a class the page stops early at a loading, error or no-access panel. Which member is
 * being edited and whether the invite panel is open are kept here, since the header, the list and
 * the side column share them.
 */
import { RefreshCw, UserPlus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useClasses } from '#core/classes/use-classes.ts';
import { clearClassListCache } from '#core/classes/workspace-classes.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { PageHeader, PageShell, PhoneActions } from '#core/kit/PageShell.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { chooseClassContext, getSelectedClassId, pickClassContext } from '#core/request/request-context.ts';
import { SignInPanel } from '#core/request/SignInPanel.tsx';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import type { ClassCollaborationContext, CollaborationMember } from '../../../contract/collaboration.ts';
import type { CollaborationProps } from './ClassCollaborationPanel.tsx';
import { InvitationLinkCard } from './InvitationLinkCard.tsx';
import { InvitationRecords } from './InvitationRecords.tsx';
import { InvitePanel } from './InvitePanel.tsx';
import { MemberEditor } from './MemberEditor.tsx';
import { MemberList } from './MemberList.tsx';
import { OwnPlace } from './OwnPlace.tsx';
import { useCollaboration } from './use-collaboration.ts';

/** The classes of the account, and the one chosen here. What is chosen elsewhere meanwhile doesn't move the page. */
function useChosenClass(startClassId: string | null) {
  const load = useClasses(startClassId);
  const classes = load.data ?? [];
  // Handing over the function itself makes React call it on the first render only, so a later
  // change of the stored class is not noticed here.
  const [storedId] = useState(getSelectedClassId);
  const [pickedId, setPickedId] = useState('');
  const ids = classes.map(({ id }) => id);
  // A class picked here wins as long as the account still has it. At first pickedId is empty and
  // matches nothing, so the choice falls to the class from the address and the stored one; the
  // same happens if the picked class drops out of the list.
  const currentId = ids.includes(pickedId) ? pickedId : pickClassContext(ids, startClassId, storedId);

  function pick(classId: string) {
    setPickedId(classId);
    // The state above moves this page; this call passes the choice on to the shared request
    // context as well.
    chooseClassContext(classId);
  }
  // With no classes loaded, or none that fits, current is undefined, and the caller has to handle
  // that.
  return { load, classes, current: classes.find(({ id }) => id === currentId), pick };
}

export function CollaborationWorkbench({
  viewSwitch,
  foundation,
  startClassId,
  startNotice,
}: CollaborationProps & { startClassId: string | null; startNotice: string }) {
  const { load: classLoad, classes, current, pick } = useChosenClass(startClassId);
  // The hook has to run on every render, so it gets an empty id while there is no class. What it
  // returns beyond the named parts, such as the error and the refresh, stays together in page.
  const { collaboration, link, isReading, notice, ...page } = useCollaboration(current?.id ?? '', startNotice);
  const [isInviting, setInviting] = useState(false);
  // The class is remembered with the member because the page can move to another class while the
  // editor is open. In the same class the member is looked up afresh: if she is gone the editor
  // disappears, and if her version changed, say from 3 to 4, the changed key mounts a new editor.
  // For another class the copy stored here is used.
  const [edited, setEdited] = useState<{ classId: string; member: CollaborationMember }>();
  // As the class has her by now: an older version could never be saved.
  const editedMember =
    edited && edited.classId === collaboration?.classId
      ? collaboration.context.members.find(({ id }) => id === edited.member.id)
      : edited?.member;
  // False until the collaboration has been read, so the invite button appears only once the class
  // is known to allow it.
  const canInvite = collaboration?.context.allowedActions.includes('INVITE') ?? false;
  const catalog = foundation.data?.catalog;
  // A failed list is not mentioned while it is being read again. Either false or the text to show.
  const classError = classLoad.isError && !classLoad.isFetching && messageOf(classLoad.error, '班级列表暂时无法读取');
  // An error of the collaboration itself goes before one of the class list, as there is room for
  // one.
  const error = page.error || classError;

  // Starts three separate reads without waiting for any of them, so a slow or failing one doesn't
  // hold up the others. The class list cache is cleared before its read begins, not after.
  function refresh() {
    clearClassListCache();
    void classLoad.refetch();
    void foundation.refetch();
    page.refresh();
  }

  // Loading is tested first, because an empty list means "no access" only after the read has ended
  // without an error. Below this block a class is certain. If a later read of the list fails while
  // a class is still known, the page stays and the error is a line at its top.
  if (!current) {
    return (
      <PageShell header={<PageHeader title="教师协作" actions={viewSwitch} />}>
        {notice && <Notice>{notice}</Notice>}
        {classLoad.isFetching ? (
          <StatusPanel tone="loading" title="正在读取可协作班级" />
        ) : classError ? (
          <StatusPanel
            tone="error"
            title="班级协作暂时无法读取"
            description={classError}
            action={
              <Button variant="secondary" onClick={refresh}>
                重新加载
              </Button>
            }
          />
        ) : (
          <StatusPanel
            tone="permission"
            title="当前没有可见班级"
            description="请先在当前账号中获得班级名册查看权限，或切换到有授权的账号。"
          />
        )}
      </PageShell>
    );
  }

  const header = (
    <PageHeader
      kicker="班级协作工作台"
      title={current.name}
      description="在一个页面管理协作成员、邀请和班级访问权限。"
      actions={
        <>
          {viewSwitch}
          <PageClassSelect
            classes={classes}
            current={current}
            onChange={(classId) => {
              // The error belongs to the class being left and would otherwise stand above the next
              // one.
              page.clearError();
              pick(classId);
            }}
          />
          <IconButton variant="secondary" label="刷新" disabled={isReading} onClick={refresh}>
            <RefreshCw className={classNames(isReading && 'animate-spin')} />
          </IconButton>
          {canInvite && (
            <PhoneActions>
              <Button
                once
                variant={isInviting ? 'secondary' : 'primary'}
                aria-expanded={isInviting}
                onClick={() => setInviting(!isInviting)}
              >
                <UserPlus />
                邀请教师
              </Button>
            </PhoneActions>
          )}
        </>
      }
    />
  );

  // Comes after all hooks, as React needs them in the same order on every render. A guest keeps
  // the header, with the class select, but gets the sign-in panel as the body.
  if (isGuestPreview()) {
    return (
      <PageShell header={header}>
        <SignInPanel />
      </PageShell>
    );
  }
  return (
    <PageShell header={header}>
      {error && (
        <p role="alert" className="rounded-control bg-bad-soft px-4 py-2.5 text-bad text-small max-md:rounded-none">
          {error}
        </p>
      )}
      {notice && <Notice>{notice}</Notice>}
      {!collaboration && isReading && (
        <div role="status" aria-label="正在读取班级协作成员" className="max-md:px-4">
          <ListSkeleton rows={4} />
        </div>
      )}
      {collaboration && (
        <>
          <Overview context={collaboration.context} />
          <div className="grid items-start gap-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_20rem]">
            <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
              {edited && editedMember && (
                <MemberEditor
                  key={`${editedMember.id} ${editedMember.version}`}
                  classId={edited.classId}
                  member={editedMember}
                  catalog={catalog}
                  collaboration={collaboration}
                  onClose={() => setEdited(undefined)}
                />
              )}
              <MemberList
                collaboration={collaboration}
                subjects={catalog?.subjects ?? []}
                onEdit={(member) => setEdited({ classId: current.id, member })}
              />
            </div>
            <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
              {isInviting && canInvite && (
                <InvitePanel collaboration={collaboration} onClose={() => setInviting(false)} />
              )}
              {link && <InvitationLinkCard key={link.webUrl} link={link} />}
              <OwnPlace context={collaboration.context} />
              <InvitationRecords collaboration={collaboration} canInvite={canInvite} />
            </div>
          </div>
        </>
      )}
    </PageShell>
  );
}

/**
 * Counts by status and not by length: five members of whom four are ACTIVE give 4, and invitations
 * no longer PENDING are left out. A class without an owner gets a wording in place of the name.
 */
function Overview({ context: { owner, members, invitations } }: { context: ClassCollaborationContext }) {
  return (
    <section aria-label="协作概览">
      <FigureGrid columns={3}>
        <Figure label="班级负责人" value={owner?.displayName ?? '尚未配置'}>
          负责成员与权限维护
        </Figure>
        <Figure label="有效成员" value={members.filter(({ status }) => status === 'ACTIVE').length}>
          当前班级协作成员
        </Figure>
        <Figure label="待处理邀请" value={invitations.filter(({ status }) => status === 'PENDING').length}>
          等待对方确认
        </Figure>
      </FigureGrid>
    </section>
  );
}

/**
 * The status role lets a screen reader announce the text without interrupting, unlike the alert
 * role used for errors above.
 */
function Notice({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="rounded-control bg-good-soft px-4 py-2.5 text-good text-small max-md:rounded-none">
      {children}
    </p>
  );
}
