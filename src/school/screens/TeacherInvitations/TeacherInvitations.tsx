/*
 * Shows the page on which teachers are invited by mail and earlier invitations are sent again or
 * revoked. Everything it knows comes from one call of `useTeacherInvitations`, whose state is
 * handed down whole to the parts. Until that state says that inviting is allowed, `Access` takes
 * the place of form and records and explains why. The parts keep no state of their own and only
 * call back into the shared one.
 */
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Field } from '#core/kit/Field.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { ListSkeleton, TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { LONGEST_INVITATION_DAYS, type TeacherInvitation } from '../../contract/invitations.ts';
import { type TeacherInvitationsState, useTeacherInvitations } from './use-teacher-invitations.ts';

/**
 * A relationship that is not listed here is shown as 授权成员.
 */
const RELATIONSHIPS: Record<string, string> = { OWNER: '所有者', COLLABORATOR: '协作者', MEMBER: '成员' };
/**
 * Only statuses that are settled by themselves. One without an entry falls through to the two
 * below, where the mail decides.
 */
const STATUSES: Record<string, { label: string; tone: StatusBadgeTone }> = {
  ACCEPTED: { label: '已接受', tone: 'success' },
  REVOKED: { label: '已撤销', tone: 'muted' },
  EXPIRED: { label: '已过期', tone: 'warning' },
};
const pending = { label: '待接受', tone: 'info' } as const;
const unsent = { label: '邮件发送失败', tone: 'warning' } as const;

const dateFormat = new Intl.DateTimeFormat('zh-CN');

/** Invites teachers to the school by mail. */
export default function TeacherInvitations() {
  const state = useTeacherInvitations();
  // `mayInvite` is false for three reasons: still loading, failed or not permitted. `Access` tells
  // them apart.
  const { context, mayInvite } = state;
  // The badge joins what is known: with a context it reads like "name · 所有者", and before that it
  // holds 授权成员 alone, because the missing name is filtered out together with its dot.
  const header = (
    <PageHeader
      kicker="账号协作"
      title="邀请"
      description="邀请只授予组织账号中的教师准入，不会授予所有者、班级或教师档案管理权限。"
      actions={
        <>
          <StatusBadge className="self-center">
            {[context?.organizationName, RELATIONSHIPS[context?.relationship ?? ''] ?? '授权成员']
              .filter(Boolean)
              .join(' · ')}
          </StatusBadge>
          <Link to="/" className="self-center text-primary text-small hover:underline">
            返回工作台
          </Link>
        </>
      }
    />
  );
  return (
    <PageShell header={header}>
      {mayInvite ? (
        <>
          <InviteForm state={state} />
          <Records state={state} />
        </>
      ) : (
        <Access state={state} />
      )}
    </PageShell>
  );
}

function Access({ state: { isLoading, loadError, readAgain } }: { state: TeacherInvitationsState }) {
  // Loading is asked first, so that nobody reads of a missing permission before the answer is
  // there.
  if (isLoading) {
    return (
      <div role="status" aria-label="正在核验邀请权限" className="max-md:px-4">
        <TextSkeleton lines={3} />
      </div>
    );
  }
  // Neither loading nor failed: the question was answered, and the answer is no. Trying again
  // would not help, so there is no button here as there is for the error below.
  if (!loadError) {
    return (
      <StatusPanel
        tone="permission"
        title="当前工作范围不能邀请教师"
        description="当前账号未授予邀请权限。你仍可通过左下角账号管理切换到其他授权范围。"
      />
    );
  }
  return (
    <StatusPanel
      tone="error"
      title="邀请权限暂时无法核验"
      description={loadError}
      action={
        <Button variant="secondary" onClick={() => void readAgain()}>
          重新核验
        </Button>
      }
    />
  );
}

function InviteForm({ state }: { state: TeacherInvitationsState }) {
  // Address and days are held as the text that was typed, and `invite` takes no arguments, so it
  // works from the same shared state as the inputs.
  const { email, setEmail, days, setDays, isSending, notice, error, invite } = state;
  // `noValidate` switches off the browser's own complaints, so `min` and `max` guide the number
  // control but do not stop a submit. The status line is rendered even while empty: a screen
  // reader announces a change in a region it already knows more reliably than a region that has
  // just appeared.
  return (
    <Sheet>
      <SheetHead
        title="发送教师邀请"
        description="邀请链接默认 14 天有效。注册后系统会校验邀请并创建教师身份，不会自动授予额外角色。"
      />
      <SheetPart>
        <form
          noValidate
          className="grid items-end gap-3 md:grid-cols-[minmax(0,24rem)_8rem_auto_minmax(0,1fr)]"
          onSubmit={(event) => {
            // Without this the browser would submit the form and reload the page, losing the
            // state.
            event.preventDefault();
            invite();
          }}
        >
          <Field label="教师邮箱">
            <TextInput
              type="email"
              placeholder="teacher@school.cn"
              autoComplete="off"
              value={email}
              onChange={({ target }) => setEmail(target.value)}
            />
          </Field>
          <Field label="有效期（天）">
            <TextInput
              type="number"
              min={1}
              max={LONGEST_INVITATION_DAYS}
              value={days}
              onChange={({ target }) => setDays(target.value)}
            />
          </Field>
          <Button type="submit" loading={isSending} loadingText="发送中…">
            发送邀请
          </Button>
          {/* It has its place from the start: the rows below must not move under the pointer. */}
          <div className="min-h-[1lh] text-small md:flex md:min-h-control md:items-center">
            <p role="status" className={notice.isGood ? 'text-good' : 'text-warn'}>
              {notice.text}
            </p>
            {error ? (
              <p role="alert" className="text-bad">
                {error}
              </p>
            ) : null}
          </div>
        </form>
      </SheetPart>
    </Sheet>
  );
}

function Records({ state }: { state: TeacherInvitationsState }) {
  // The count is that of the rows at hand, so it is 0 while the first reading is under way.
  const { invitations } = state;
  return (
    <Sheet>
      <SheetHead title="邀请记录" description="只显示当前账号有权管理的组织邀请。">
        <StatusBadge>{invitations.length} 条</StatusBadge>
      </SheetHead>
      <div className="border-line border-t">
        <RecordList state={state} />
      </div>
    </Sheet>
  );
}

function RecordList({ state }: { state: TeacherInvitationsState }) {
  const { invitations, isLoading, loadError, readAgain } = state;
  // The skeleton is for the first reading only. When rows are there already they stay while they
  // are read again, and the list does not flicker.
  if (isLoading && invitations.length === 0) return <ListSkeleton label="正在读取邀请记录" />;
  // An error goes before the rows, even when earlier ones are still at hand.
  if (loadError) {
    return (
      <StatusPanel
        compact
        tone="error"
        title="邀请记录暂时无法读取"
        description={loadError}
        className="m-5 max-md:m-4"
        action={
          <Button variant="secondary" size="sm" onClick={() => void readAgain()}>
            重新加载
          </Button>
        }
      />
    );
  }
  // Must come after loading and error, since the list is empty in those cases as well.
  if (invitations.length === 0) {
    return (
      <StatusPanel
        compact
        title="还没有教师邀请"
        description="从上方填写邮箱，邀请第一位协作教师。"
        className="m-5 max-md:m-4"
      />
    );
  }
  // Each row gets the whole state: `isActing` is shared, so one action under way disables the
  // buttons in every row.
  return (
    <ul>
      {invitations.map((invitation) => (
        <Invitation key={invitation.id} invitation={invitation} state={state} />
      ))}
    </ul>
  );
}

function Invitation({
  invitation,
  state: { context, isActing, act },
}: {
  invitation: TeacherInvitation;
  state: TeacherInvitationsState;
}) {
  const { email, organizationName, expiresAt, status, emailSent } = invitation;
  // The status goes first, and the mail counts only where it has no entry: ACCEPTED stays 已接受
  // although its mail failed, while PENDING with `emailSent` false becomes 邮件发送失败. The strict
  // comparison keeps an unknown result, null or undefined, at 待接受.
  const { label, tone } = STATUSES[status] ?? (emailSent === false ? unsent : pending);
  // PENDING can be sent again and revoked, EXPIRED only sent again, and the other statuses offer
  // nothing. The box for the buttons is then truly empty, and `empty:hidden` removes it along with
  // its gap. Revoking asks for confirmation first, sending again does not. A pending invitation
  // whose mail failed keeps both buttons, as they follow the status and not the badge.
  return (
    <li className="flex min-h-14 flex-wrap items-center gap-x-3 gap-y-1 border-line border-t px-5 py-2.5 first:border-t-0 max-md:px-4">
      <div className="min-w-0 flex-1 basis-52">
        <p className="break-all font-semibold text-ink">{email}</p>
        <p className="text-note">
          {organizationName || context?.organizationName} · 有效至 {dateFormat.format(new Date(expiresAt))}
        </p>
      </div>
      <StatusBadge tone={tone}>{label}</StatusBadge>
      <div className="flex gap-2 empty:hidden max-md:-ml-2.5">
        {status === 'PENDING' || status === 'EXPIRED' ? (
          <Button
            variant="ghost"
            size="sm"
            aria-label={`重发给 ${email}`}
            disabled={isActing}
            onClick={() => act(invitation, 'resend')}
          >
            重发
          </Button>
        ) : null}
        {status === 'PENDING' ? (
          <ConfirmButton
            variant="ghost"
            size="sm"
            disabled={isActing}
            confirmText="确认撤销邀请？"
            onConfirm={() => act(invitation, 'revoke')}
          >
            撤销
          </ConfirmButton>
        ) : null}
      </div>
    </li>
  );
}
