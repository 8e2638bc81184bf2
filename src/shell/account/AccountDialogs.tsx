/*
 * Holds the dialogs that the account menu opens by name: the teachers' community, the agreements
 * and the invitation. A dialog is open for as long as it is mounted, so closing means calling
 * onClose and letting the parent stop rendering it. The parent therefore owns which one is shown,
 * and no open state is kept here.
 */
import { Check, Copy, Smartphone } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { communityWechatId } from '../site-settings.ts';
import { ReferralInviteDialog } from './referral/ReferralInviteDialog.tsx';

/**
 * Adding a name here needs a branch in AccountDialogs as well, since whatever is neither 'invite'
 * nor 'community' ends up at the agreements.
 */
export type AccountDialogName = 'community' | 'agreements' | 'invite';

/** The dialogs behind the account menu. */
export function AccountDialogs({ name, onClose }: { name: AccountDialogName; onClose: () => void }) {
  if (name === 'invite') return <ReferralInviteDialog open onOpenChange={onClose} />;
  return name === 'community' ? <CommunityDialog onClose={onClose} /> : <AgreementsDialog onClose={onClose} />;
}

function CommunityDialog({ onClose }: { onClose: () => void }) {
  // The button's icon and words follow this state: 'copied' confirms, 'refused' asks her to copy
  // by hand, and anything else offers the copy. The ID in the text below is select-all, so one
  // click marks it whole for copying by hand.
  const [copied, copy] = useCopied();
  return (
    <Dialog
      open
      width="sm"
      onClose={onClose}
      title="加入 Kelvo 教师交流群"
      description="与全国中小学及高校教师交流教学排课经验，获取最新功能更新。"
      footer={
        <>
          {communityWechatId ? (
            <Button variant="secondary" onClick={() => copy(communityWechatId ?? '')}>
              {copied === 'copied' ? <Check /> : <Copy />}
              {copied === 'copied' ? '已复制微信号' : copied === 'refused' ? '复制失败，请手动复制' : '一键复制微信号'}
            </Button>
          ) : null}
          <Button onClick={onClose}>知道了</Button>
        </>
      }
    >
      <div className="mx-auto grid size-40 place-content-center justify-items-center gap-2 rounded-sheet border border-line-strong border-dashed text-ink-3 text-note">
        <Smartphone aria-hidden="true" className="size-8" />
        微信社群二维码
      </div>
      <p className="mt-3 text-center text-small">
        官方微信号：
        <span className="select-all font-mono text-ink">{communityWechatId ?? '尚未设置'}</span>
      </p>
    </Dialog>
  );
}

/**
 * Pairs of title and address. The address is also the React key, so it must not occur twice. These
 * are plain links that open in a new tab, which leaves the workbench and this dialog as they were.
 */
const agreements = [
  ['用户服务协议', '/terms.html'],
  ['隐私政策', '/privacy.html'],
  ['儿童/青少年个人信息保护规则', '/children-privacy.html'],
];

function AgreementsDialog({ onClose }: { onClose: () => void }) {
  return (
    <Dialog
      open
      width="sm"
      onClose={onClose}
      title="Kelvo 服务协议"
      description="请以官网公布的最新版协议为准。"
      footer={<Button onClick={onClose}>我已阅读并同意</Button>}
    >
      <ul className="divide-y divide-line">
        {agreements.map(([title, href]) => (
          <li key={href}>
            <a
              href={href}
              target="_blank"
              rel="noreferrer"
              className="flex items-center justify-between gap-3 py-2.5 text-ink hover:text-primary focus-visible:-outline-offset-2"
            >
              {title}
              <span className="shrink-0 text-ink-3 text-note">打开最新版 ↗</span>
            </a>
          </li>
        ))}
      </ul>
    </Dialog>
  );
}
