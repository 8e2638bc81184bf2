/*
 * Shows the user's invitation link, takes a friend's code and lists whom she has invited. One hook
 * holds the profile, the action under way and the messages; the inner component hands slices of
 * these to the form and the list, which keep only what was typed and whether the details are open.
 * Both act through the callbacks they are given, and the hook reads the profile again afterwards,
 * so the parts appear and vanish with what it says.
 */
import { Check, ChevronDown, Copy } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { BrandMark } from '#core/kit/BrandMark.tsx';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import type { InviteProfile, InviteReferral } from '#core/referral/referrals.ts';
import {
  cleanInviteCode,
  formatReferralTime,
  inviteLink,
  isInviteCode,
  referralLabels,
  rewardLabels,
} from './referral-texts.ts';
import { useReferral } from './use-referral.ts';

const partLook = 'border-line border-t pt-3';

/**
 * Holds no state of its own: the parent decides whether it is open and hears of closing as
 * `onOpenChange(false)`.
 */
export function ReferralInviteDialog({ open, onOpenChange }: { open: boolean; onOpenChange: (open: boolean) => void }) {
  return (
    <Dialog
      open={open}
      width="sm"
      onClose={() => onOpenChange(false)}
      title={
        <>
          <span role="img" aria-label="课岚网" className="mb-2 block">
            <BrandMark size={36} />
          </span>
          邀请好友使用 课岚网
        </>
      }
    >
      <Invitations />
    </Dialog>
  );
}

/** Lives only while the dialog is open, so that each opening begins anew. */
function Invitations() {
  // A single value tells which action is running, so at most one of the parts below shows itself
  // as busy.
  const { profile, running, error, bindResult, claimResult, bind, claim } = useReferral();
  const [copied, copy] = useCopied();
  // Undefined until the profile is there. The text and the button both depend on it, and a failed
  // first load leaves the button disabled.
  const link = profile && inviteLink(profile.code);
  // A refused copy and a failed request can stand side by side. Empty texts are filtered out, and
  // each remaining text serves as its own key in the list.
  const problems = [copied === 'refused' ? '复制失败，请手动复制邀请链接。' : '', error].filter(Boolean);
  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center gap-3">
        <p className="min-w-0 flex-1 select-all break-all text-note">
          {link ?? (running === 'loading' ? '正在生成邀请链接…' : '邀请码生成后即可分享')}
        </p>
        <Button disabled={!link || running === 'loading'} onClick={() => link && copy(link)}>
          {copied === 'copied' ? <Check /> : <Copy />}
          {copied === 'copied' ? '已复制' : '获取邀请链接'}
        </Button>
      </div>
      {profile?.claim?.eligible ? <FriendsCode binding={running === 'binding'} onBind={bind} /> : null}
      {bindResult ? (
        <p role="status" className="text-good text-small">
          {bindResult}
        </p>
      ) : null}
      {problems.map((problem) => (
        <p key={problem} role="alert" className="text-bad text-small">
          {problem}
        </p>
      ))}
      {profile?.referrals.total ? (
        <Referrals profile={profile} claiming={running === 'claiming'} claimResult={claimResult} onClaim={claim} />
      ) : null}
    </div>
  );
}

/**
 * Shown only while the profile says that a code may still be entered. Once a code is taken and the
 * profile read again, the form can disappear altogether.
 */
function FriendsCode({ binding, onBind }: { binding: boolean; onBind: (code: string) => Promise<boolean> }) {
  const [code, setCode] = useState('');
  // The browser's own submit would load the page anew, hence `preventDefault`. Enter in the field
  // comes here as well as the button.
  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // Emptied only when the code was taken. After a refusal the text stays, so that a mistyped
    // letter can be corrected.
    if (await onBind(code)) setCode('');
  }
  return (
    <form className={partLook} onSubmit={(event) => void submit(event)}>
      <p className="font-semibold text-ink text-small">有好友邀请码？</p>
      <p className="text-note">注册后 3 天内可填写一次，绑定后双方获得奖励。</p>
      <div className="mt-2 flex gap-2">
        <TextInput
          aria-label="好友邀请码"
          placeholder="输入 6–16 位邀请码"
          autoComplete="off"
          value={code}
          onChange={(event) => {
            // An input method's own letters stay as they are until it hands them over.
            const isComposing = (event.nativeEvent as InputEvent).isComposing;
            // Cleaning in the midst of composing would change the text under the input method, for
            // it turns letters into capitals and drops whatever is not a letter or digit. The end
            // of the composition cleans what was held back, so the state ends up clean either way.
            setCode(isComposing ? event.target.value : cleanInviteCode(event.target.value));
          }}
          onCompositionEnd={(event) => setCode(cleanInviteCode(event.currentTarget.value))}
        />
        <Button
          type="submit"
          variant="secondary"
          loading={binding}
          loadingText="提交中…"
          disabled={binding || !isInviteCode(code)}
        >
          绑定邀请码
        </Button>
      </div>
    </form>
  );
}

/**
 * Rendered only when the total is above zero. The counts always show; the rewards and the single
 * invitations wait until the user opens them or claims.
 */
function Referrals({
  profile,
  claiming,
  claimResult,
  onClaim,
}: {
  profile: InviteProfile;
  claiming: boolean;
  /**
   * Shown inside the details, which is why claiming opens them.
   */
  claimResult: string;
  /**
   * Expected not to reject: the button chains on it without a `catch`, and a failure arrives
   * through the hook's error text instead.
   */
  onClaim: () => Promise<void>;
}) {
  // Closed at first. It opens after a claim whether or not that claim succeeded, since the promise
  // resolves in both cases.
  const [expanded, setExpanded] = useState(false);
  // The total may be above zero while the list is absent or empty. The default keeps `map`
  // working, and a line below then says that the details are still on their way.
  const { total, bound, items = [] } = profile.referrals;
  // Absent rewards count as zero days, which hides the part about days still to be claimed: with 7
  // granted and 0 claimable, only the 7 is shown.
  const claimableDays = profile.rewards?.claimableDays ?? 0;
  return (
    <section className={partLook}>
      <p className="text-ink text-small">
        已邀请 {bound} 人 · 共 {total} 人
      </p>
      <div className="mt-2 flex gap-2">
        <Button variant="secondary" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          {expanded ? '收起状态' : '查看邀请状态'}
          <ChevronDown className={classNames('transition-transform', expanded && 'rotate-180')} />
        </Button>
        <Button
          variant="secondary"
          loading={claiming}
          loadingText="获取中…"
          onClick={() => void onClaim().then(() => setExpanded(true))}
        >
          获取奖励
        </Button>
      </div>
      {expanded ? (
        <div className="mt-3">
          <p className="text-note">
            奖励已到账 {profile.rewards?.grantedDays ?? 0} 天{claimableDays > 0 ? ` · 待获取 ${claimableDays} 天` : ''}
          </p>
          <ul className="mt-2 max-h-44 divide-y divide-line overflow-y-auto">
            {items.map((referral) => (
              <ReferralRow key={referral.id} referral={referral} />
            ))}
          </ul>
          {items.length === 0 ? <p className="text-ink-3 text-note">状态明细正在同步，请稍后刷新。</p> : null}
          <p role="status" className="text-good text-note">
            {claimResult}
          </p>
        </div>
      ) : null}
    </section>
  );
}

/**
 * Two statuses meet here: that of the invitation stands beside the time, that of the reward picks
 * the badge. With `BOUND` and `AVAILABLE` the row reads 已绑定 and carries a warning badge 待获取.
 */
function ReferralRow({ referral }: { referral: InviteReferral }) {
  const reward = rewardLabels[referral.reward.status];
  return (
    <li className="flex items-center gap-2 py-2">
      <span className="min-w-0 flex-1">
        <span className="block truncate text-ink text-small">{referral.referee.displayName}</span>
        <span className="text-ink-3 text-note">
          {referralLabels[referral.status]} · {formatReferralTime(referral.createdAt)}
        </span>
      </span>
      <StatusBadge tone={reward.tone}>{reward.label}</StatusBadge>
    </li>
  );
}
