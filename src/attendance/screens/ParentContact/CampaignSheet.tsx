/*
 * Creates an invitation for a whole class and shows the ways in to the teacher. The usual lifetime
 * and scopes come from two policies, and what the teacher picks lies over them without changing
 * them. The request runs through the shared write of guardians; its answer is kept in local state
 * and handed to Invitation, which builds the link for QR code, sharing and poster from the token.
 * The campaign list, also from guardians, serves to notice that the invitation has ended.
 */
import { Check, Copy, Download, Share2 } from 'lucide-react';
import { useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { QrCode } from '#core/kit/QrCode.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { GUARDIAN_SCOPES, type GuardianVisibleScope, INVITE_LIFETIMES } from '#roster/contract/guardians.ts';
import { createGuardianCampaign, fetchGuardianPolicy } from '../../client/guardian-contact.ts';
import type { CampaignSecrets, GuardianCampaign } from '../../contract/guardian-campaigns.ts';
import { SCOPE_LABELS } from '../../model/guardian-campaigns.ts';
import { saveInvitationPoster } from './invitation-poster.ts';
import type { ClassGuardians } from './use-class-guardians.ts';

/** Invites all parents of the class at once. */
export function CampaignSheet({ guardians, className }: { guardians: ClassGuardians; className: string }) {
  // The className beside guardians is the name of the school class, not a CSS class; it ends up in
  // the share title and on the poster.
  const { classId, load, isBusy, write } = guardians;
  const policies = useLoad(['guardian-policies'], async () => {
    // Both policies are asked for at once and count as one: if either request fails, the whole
    // load fails, and without data no invitation can be made.
    const [hours, scopes] = await Promise.all([
      fetchGuardianPolicy('guardian.invite.defaultExpiresInHours'),
      fetchGuardianPolicy('guardian.visibleScopes'),
    ]);
    return { hours, scopes };
  });
  /** What the teacher has chosen instead of the usual; no hours: none chosen. */
  const [choice, setChoice] = useState<{ hours?: number | null; scopes?: GuardianVisibleScope[] }>({});
  // Undefined means untouched and falls back to the policy, while null means the teacher chose the
  // empty option, since Number('') || null is null. With ?? that choice would be lost: for a
  // policy of 72, picking the empty option must give null, which disables the button, and not 72
  // again.
  const hours = choice.hours === undefined ? policies.data?.hours : choice.hours;
  // Here ?? is enough: unticking every box leaves [], which is not nullish, so the policy's scopes
  // do not come back.
  const scopes = choice.scopes ?? policies.data?.scopes ?? [];
  // The server's answer and the local time it came. The time keeps an older list from ending the
  // invitation: opened at 1000, a list read at 900 cannot contain it yet and is ignored, but one
  // read at 1200 without its id hides it.
  const [opened, setOpened] = useState<GuardianCampaign & Partial<CampaignSecrets> & { openedAt: number }>();
  // The ways in stand nowhere else: they stay until a list read since then lacks them, as after a withdrawal.
  const isOver =
    opened && load.dataUpdatedAt > opened.openedAt && !load.data?.campaigns.some(({ id }) => id === opened.id);

  function open() {
    // Stops on undefined, null and 0 alike, and narrows hours to a number for the request.
    if (!hours) return;
    // The former invitation leaves the screen before the request starts, so a failed attempt does
    // not leave its codes standing as if they were new.
    setOpened(undefined);
    const campaign = { groupId: classId, expiresInHours: hours, visibleScopes: scopes };
    void write(
      () => createGuardianCampaign(campaign),
      (made) => {
        // Kept even when no token came. Invitation is then not rendered, and the error toast is
        // what tells the teacher.
        setOpened({ ...made, openedAt: Date.now() });
        if (made.token) toastSuccess('邀请已生成，请复制链接、口令或数字码交给家长。');
        else toastError('邀请已生成，但服务端未返回分享链接，请重新生成。');
      },
      '创建家长邀请失败',
    );
  }

  // Also true without hours, because the empty option covers that case. If the policy says 100 and
  // no listed lifetime has 100 hours, the select gets an extra option for it; otherwise its value
  // would match no option.
  const isUsual = !hours || INVITE_LIFETIMES.some((lifetime) => lifetime.hours === hours);
  return (
    <Sheet className="max-xl:-order-1">
      <SheetHead title="发起班级邀请" />
      <SheetPart className="flex flex-col gap-3">
        <p className="text-note">家长扫码或打开链接后，先登录再声明孩子和关系。</p>
        {policies.isError && (
          <p role="alert" className="text-bad text-small">
            {messageOf(policies.error, '家长接入默认策略暂时无法读取')}
          </p>
        )}
        <Field label="有效期">
          <Select
            disabled={policies.isPending}
            value={hours ?? ''}
            onChange={(event) => setChoice({ ...choice, hours: Number(event.target.value) || null })}
          >
            <option value="">{policies.isPending ? '正在读取策略…' : '未配置'}</option>
            {!isUsual && <option value={hours}>{hours} 小时</option>}
            {INVITE_LIFETIMES.map((lifetime) => (
              <option key={lifetime.hours} value={lifetime.hours}>
                {lifetime.label}
              </option>
            ))}
          </Select>
        </Field>
        <fieldset disabled={policies.isPending}>
          <legend className="mb-1 text-small">家长可查看{policies.isPending && '（正在读取策略）'}</legend>
          <div className="flex flex-wrap gap-x-5 gap-y-1">
            {GUARDIAN_SCOPES.map((scope) => {
              const isChosen = scopes.includes(scope);
              // Ticking and unticking both store a full list: from [A, B], unticking A stores [B]
              // and ticking C stores [A, B, C]. The first click thus copies the policy's scopes
              // into choice, and from then on the policy no longer affects them.
              const others = scopes.filter((chosen) => chosen !== scope);
              return (
                <Checkbox
                  key={scope}
                  checked={isChosen}
                  onChange={() => setChoice({ ...choice, scopes: isChosen ? others : [...scopes, scope] })}
                >
                  {SCOPE_LABELS[scope]}
                </Checkbox>
              );
            })}
          </div>
        </fieldset>
        <Button
          once
          loading={isBusy}
          loadingText="处理中…"
          disabled={isGuestPreview() || !policies.data || !hours || scopes.length === 0}
          onClick={open}
          className="md:max-xl:self-start"
        >
          生成邀请
        </Button>
      </SheetPart>
      {opened?.token && !isOver && (
        <Invitation
          key={opened.id}
          secrets={{ ...opened, token: opened.token }}
          className={className}
          expiresAt={opened.expiresAt}
        />
      )}
    </Sheet>
  );
}

interface InvitationProps {
  /**
   * The codes may be absent but the token may not, as the link is built from it. The caller checks
   * the token and passes it again by name so that the type holds.
   */
  secrets: Partial<CampaignSecrets> & { token: string };
  className: string;
  /**
   * Needed for the poster alone; the sheet itself does not show it.
   */
  expiresAt: string;
}

/** The ways in, shown this once. */
function Invitation({ secrets: { token, passcode, classCode }, className, expiresAt }: InvitationProps) {
  // The token is encoded because a character such as & or + would otherwise change the query. QR
  // code, copy button, sharing and poster all use this one string, so they lead to the same place.
  const link = `${window.location.origin}/parent/join?token=${encodeURIComponent(token)}`;
  // Used by the copy button and by the fallback in share, so a copy made by either shows on the
  // button.
  const [copied, copy] = useCopied(Number.POSITIVE_INFINITY);

  async function share() {
    const title = `${className}家长邀请`;
    try {
      // Not every browser has navigator.share. Where it is missing, the link is copied instead,
      // and a toast says so.
      if (navigator.share) {
        await navigator.share({ title, text: '打开链接，登录后声明孩子和关系，等待老师审核。', url: link });
        toastSuccess('分享面板已打开。');
      } else if (await copy(link)) toastSuccess('当前浏览器不支持系统分享，邀请链接已复制。');
      else toastError('分享邀请失败');
    } catch (error) {
      // Closing the system's share panel rejects the promise with an abort error. That is the
      // user's choice and not a failure, so no toast appears.
      if (!isAbortError(error)) toastError(messageOf(error, '分享邀请失败'));
    }
  }

  // Either code may be missing from the answer; the rendering below then leaves out its button.
  const codes = [
    { name: '班级口令', code: passcode },
    { name: '数字班级码', code: classCode },
  ];
  return (
    <SheetPart className="flex flex-col gap-3">
      <figure className="self-center text-center">
        <QrCode text={link} label="家长邀请二维码" className="size-[210px]" />
        <figcaption className="mt-1 text-ink-3 text-note">扫码进入家长接入页</figcaption>
      </figure>
      <div>
        <p className="text-note">本次邀请链接（明文只在创建后显示）</p>
        <p className="mt-1 select-all break-all rounded-control bg-sunken px-2.5 py-1.5 text-ink text-small">{link}</p>
        <p className="mt-2 text-small">发给家长前，请先用自己的手机扫码：页面说家长端还没有开放时，家长还不能申请。</p>
      </div>
      <div className="grid grid-cols-2 gap-2">
        <Button variant="secondary" onClick={() => copy(link)}>
          {copied === 'copied' ? <Check /> : <Copy />}
          {copied === 'copied' ? '已复制链接' : '复制链接'}
        </Button>
        <Button variant="secondary" onClick={share}>
          <Share2 />
          分享邀请
        </Button>
        <Button
          variant="secondary"
          className="col-span-2"
          onClick={() => saveInvitationPoster({ className, link, expiresAt })}
        >
          <Download />
          下载邀请海报
        </Button>
      </div>
      <div className="grid grid-cols-2 gap-2">
        {codes.map(({ name, code }) => code && <SecretCode key={name} name={name} code={code} />)}
      </div>
      <p className="text-ink-3 text-note">
        链接、二维码、口令和数字码都指向同一轮邀请，撤销或过期后会一起失效。系统分享不可用时可直接复制链接。
      </p>
    </SheetPart>
  );
}

/**
 * Has its own copy state, so copying one code does not mark the other. After a copy the name gives
 * way to the confirmation, while the code stays readable.
 */
function SecretCode({ name, code }: { name: string; code: string }) {
  const [copied, copy] = useCopied();
  return (
    <button
      type="button"
      aria-label={`${name} ${code}，复制`}
      onClick={() => copy(code)}
      className="rounded-control border border-line-strong border-dashed px-3 py-2 text-left transition-colors hover:bg-sunken"
    >
      <span className="block text-ink-3 text-note">{copied === 'copied' ? '已复制' : name}</span>
      <span className="block font-mono font-semibold text-ink text-lead">{code}</span>
    </button>
  );
}
