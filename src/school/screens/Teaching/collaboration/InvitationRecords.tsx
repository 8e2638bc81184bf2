/*
 * Lists the class's invitations and lets whoever may invite copy, renew or revoke those still
 * pending. The rows keep no copy of an invitation: they call the server through the shared
 * `collaboration`, and its fresh read of the class brings the new state back as props. Renewing
 * goes through `makeLink` or `write`, which report and read again by themselves; revoking does
 * both on its own.
 */
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { messageOf } from '#core/request/errors.ts';
import { resendCollaborationInvitation, revokeCollaborationInvitation } from '../../../client/teacher-collaboration.ts';
import type { CollaborationInvitation } from '../../../contract/collaboration.ts';
import { collaborationState, dutyLabels } from '../../../model/collaboration.ts';
import { COPIED_MS } from './InvitationLinkCard.tsx';
import { linkFromHere } from './link-from-here.ts';
import type { Collaboration } from './use-collaboration.ts';

/**
 * Kept outside the components because building a formatter costs far more than using one, and each
 * row needs it.
 */
const day = new Intl.DateTimeFormat('zh-CN');
const dayText = (instant: string) => {
  const time = new Date(instant);
  // `format` throws a RangeError on an invalid date, which would break the whole list. Text that
  // can't be parsed is therefore shown as it came.
  return Number.isNaN(time.getTime()) ? instant : day.format(time);
};

export function InvitationRecords({ collaboration, canInvite }: { collaboration: Collaboration; canInvite: boolean }) {
  const { invitations } = collaboration.context;
  return (
    <Sheet>
      <SheetHead title="邀请记录" description="邀请、接受、拒绝和撤回均保留审计记录。" />
      {invitations.length === 0 ? (
        <StatusPanel
          compact
          className="mx-5 mb-4 max-md:mx-4"
          title="还没有班级协作邀请"
          description={canInvite ? '从上方邀请第一位协作教师。' : '当前账号只能查看班级协作状态。'}
        />
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {invitations.map((invitation) => (
            <InvitationRow
              key={invitation.id}
              invitation={invitation}
              collaboration={collaboration}
              canInvite={canInvite}
            />
          ))}
        </ul>
      )}
    </Sheet>
  );
}

function InvitationRow({
  invitation: { id, email, inviteMode, duty, expiresAt, status, webUrl },
  collaboration: { classId, isSaving, refuse, write, makeLink, readAgain },
  canInvite,
}: {
  invitation: CollaborationInvitation;
  collaboration: Collaboration;
  canInvite: boolean;
}) {
  // Each row has its own copied state, so copying one link doesn't change the label on the others.
  const [copied, copy] = useCopied(COPIED_MS);
  const isOpenLink = inviteMode === 'OPEN_LINK';
  // The link mode is looked at first, so a duty on an open link isn't shown. Other invitations
  // show the label of their duty, or the general words if they have none.
  const kind = isOpenLink ? '邀请链接 · 仅限一人' : duty ? dutyLabels[duty] : '班级协作';
  const { label, tone } = collaborationState(status);

  function renew() {
    // Only wrapped here, not called: the request has to start inside `write`, which gives it the
    // saving state and the failure text.
    const steps = () => resendCollaborationInvitation(classId, id);
    const failed = '邀请链接生成失败，请稍后重试';
    // A renewed open link has to go through `makeLink`, which keeps the reply so that the new link
    // can be shown. For the other kind the reply is dropped and just the notice appears.
    if (isOpenLink) void makeLink(steps, { done: '旧邀请已失效，新的邀请链接 24 小时内有效。', failed });
    else void write(async () => void (await steps()), { done: '协作邀请已重新发送。', failed });
  }

  async function revoke() {
    // An open link has no email, so the question speaks of the link instead. Cancelling returns
    // before anything is sent.
    if (!window.confirm(`撤回发给「${email ?? '该链接'}」的协作邀请？链接会立即失效，无法恢复。`)) return;
    try {
      await revokeCollaborationInvitation(classId, id);
      // This request doesn't run through `write`, so the list must be read again here, or the row
      // would go on showing the invitation as pending.
      readAgain();
    } catch (error) {
      refuse(messageOf(error, '邀请撤回失败，请稍后重试'));
    }
  }

  return (
    <li className="px-5 py-3 max-md:px-4">
      <div className="flex items-center justify-between gap-3">
        <div className="min-w-0">
          <p className="text-ink wrap-anywhere">{email ?? '开放邀请链接'}</p>
          <p className="text-ink-3 text-note">
            {kind} · {dayText(expiresAt)} 前
          </p>
        </div>
        <StatusBadge tone={tone}>{label}</StatusBadge>
      </div>
      {status === 'PENDING' && canInvite && (
        <div className="mt-2 flex flex-wrap gap-2">
          {webUrl && (
            <Button variant="secondary" size="sm" onClick={() => copy(linkFromHere(webUrl))}>
              {copied === 'copied' ? '已复制' : '复制'}
            </Button>
          )}
          <Button once variant="secondary" size="sm" disabled={isSaving} onClick={renew}>
            {isOpenLink ? '重新生成' : '重发'}
          </Button>
          <Button once variant="danger" size="sm" onClick={revoke}>
            撤回
          </Button>
        </div>
      )}
    </li>
  );
}
