/*
 * Shows a received invitation and sends the teacher's answer. Both buttons go through `answer`,
 * which holds the running state and the error line, while `accept` and `decline` supply the
 * request and what follows it. Accepting ends in a full page load if the reply names a class, and
 * otherwise in a notice to the parent, as declining does. Without ACCEPT among the allowed
 * actions, `WhatNow` stands in for the buttons and picks its text from the session's classes and
 * the invitation's status.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { messageOf } from '#core/request/errors.ts';
import { setSelectedClassId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { momentText } from '#core/time/moment-text.ts';
import {
  acceptCollaborationInvitation,
  declineCollaborationInvitation,
} from '../../../client/teacher-collaboration.ts';
import type { ReceivedCollaborationInvitation } from '../../../contract/collaboration.ts';
import { collaborationState } from '../../../model/collaboration.ts';

/** An invited teacher decides whether to join a class. */
export function InvitationCard({
  invitation,
  token,
  onAnswered,
}: {
  invitation: ReceivedCollaborationInvitation;
  token: string;
  onAnswered: (notice: string) => void;
}) {
  const { id, className, expiresAt, status, allowedActions } = invitation;
  // Tells which answer is under way, since the two buttons react differently: while 'accept' runs,
  // that button shows loading and the other is disabled. Undefined means that neither runs.
  const [answering, setAnswering] = useState<'accept' | 'decline'>();
  const [error, setError] = useState('');

  async function answer(kind: 'accept' | 'decline', steps: () => Promise<unknown>, fallback: string) {
    setAnswering(kind);
    setError('');
    try {
      await steps();
    } catch (failure) {
      // `messageOf` gets the fallback that belongs to the button pressed, so the line can tell a
      // failed acceptance from a failed refusal.
      setError(messageOf(failure, fallback));
      // Only a failure frees the buttons. After success they stay blocked while the page is
      // replaced or the parent acts on the notice, so a second answer can't follow the first.
      setAnswering(undefined);
    }
  }

  async function accept() {
    const { classId } = await acceptCollaborationInvitation(id, token);
    // With no class in the reply there is nothing to select or to put in the address, so the
    // parent is told instead and the page stays.
    if (!classId) return onAnswered('已接受班级协作邀请，正在刷新你的班级权限。');
    // Has to come before the page is replaced, as that ends this page's work.
    setSelectedClassId(classId);
    // The workbench starts anew with the class that she may work in now, and without the invitation in its address.
    location.replace(`${location.pathname}?classId=${encodeURIComponent(classId)}`);
  }

  async function decline() {
    // Awaited so that a refused request throws into `answer`; the parent then hears nothing and
    // the card stays with its error.
    await declineCollaborationInvitation(id, token);
    onAnswered('已拒绝班级协作邀请。');
  }

  return (
    <Sheet aria-label="班级协作邀请" className="mx-auto w-full max-w-120 px-6 py-6 max-md:px-4">
      <p className="text-ink-3 text-note">班级协作邀请</p>
      <h2 className="mt-0.5 font-semibold text-dialog text-ink">加入「{className || '个人班级'}」</h2>
      <p className="mt-2 text-small">你将使用自己的 Kelvo 账号加入这个班级。接受前不会读取班级名册、考勤或学生事实。</p>
      <ul className="mt-4 flex flex-col gap-1 border-line-strong border-y border-dashed py-3 text-ink">
        <li>默认权限：协作教师 / 日常协作</li>
        <li>邀请有效期至：{momentText(expiresAt)}</li>
        <li>当前状态：{collaborationState(status).label}</li>
      </ul>
      {error && (
        <p role="alert" className="mt-4 text-bad text-small">
          {error}
        </p>
      )}
      {allowedActions.includes('ACCEPT') ? (
        <div className="mt-6 flex justify-end gap-2 max-md:flex-col-reverse">
          <Button
            once
            variant="secondary"
            disabled={answering !== undefined}
            onClick={() => answer('decline', decline, '拒绝协作邀请失败，请稍后重试')}
          >
            拒绝邀请
          </Button>
          <Button
            once
            disabled={answering === 'decline'}
            loading={answering === 'accept'}
            loadingText="处理中…"
            onClick={() => answer('accept', accept, '接受协作邀请失败，请稍后重试')}
          >
            接受并加入班级
          </Button>
        </div>
      ) : (
        <WhatNow invitation={invitation} />
      )}
    </Sheet>
  );
}

/** For whoever opens a link that she can't accept, often her own of last week. */
function WhatNow({ invitation: { classId, status } }: { invitation: ReceivedCollaborationInvitation }) {
  // If the session has no class list this is undefined, and the reader gets one of the texts
  // below, as someone outside the class does.
  const isMember = useSession().initialClasses?.some(({ id }) => id === classId);
  if (isMember) {
    return (
      <p className="mt-4 text-ink">
        你已经在这个班级。
        <a href={`${location.pathname}?classId=${classId}`} className="text-primary underline">
          打开班级
        </a>
      </p>
    );
  }
  // An open one is refused only to members.
  if (status === 'PENDING') return <p className="mt-4 text-ink">你已经在这个班级，切换账号后即可打开。</p>;
  return <p className="mt-4 text-ink">这个链接不能再使用，请联系邀请你的教师重新生成。</p>;
}
