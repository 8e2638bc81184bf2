/*
 * Shows whether a WeChat account is bound and, if none is, offers to bind one. The work is done by
 * useWechatLink, whose message goes below the row and whose busy state brings up the cancel
 * button. A finished binding is handed to the parent through onLinked; once the parent passes the
 * new status down, the buttons disappear.
 */
import type { AccountSecurityStatus } from '#core/account/account-security.ts';
import { Button } from '#core/kit/Button.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { SignInRow } from './SignInRow.tsx';
import { useWechatLink } from './use-wechat-link.ts';

export function WechatRow({
  status,
  unread,
  onLinked,
}: {
  status: AccountSecurityStatus | null;
  unread: string;
  onLinked: (status: AccountSecurityStatus) => void;
}) {
  const { isBusy, message, link, cancel } = useWechatLink(onLinked);
  // Without a status the binding is unknown, which is not the same as unbound, so the parent's own
  // text stands in and the bind button stays disabled.
  const state = status ? (status.wechatLinked ? '已绑定' : '未绑定') : unread;
  return (
    <SignInRow
      label="微信"
      value={state}
      badge={status?.wechatMiniLinked ? <span className="text-ink-3">小程序已关联</span> : null}
      message={message}
      actions={
        status?.wechatLinked ? null : (
          <>
            <Button
              variant="secondary"
              size="sm"
              disabled={isDemoBuild || !status}
              loading={isBusy}
              loadingText="等待扫码确认"
              onClick={link}
            >
              绑定微信
            </Button>
            {isBusy ? (
              <Button variant="ghost" size="sm" onClick={cancel}>
                取消
              </Button>
            ) : null}
          </>
        )
      }
    />
  );
}
