/*
 * Draws the scan dialog from the state of useDetailAccess and keeps none of its own. As long as
 * the token is blank the ticket is still to come, so a waiting line shows and the footer is left
 * out. With a token the QR code and the confirm button appear; an error line can stand above
 * either.
 */
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { QrCode } from '#core/kit/QrCode.tsx';
import type { DetailAccess } from './use-detail-access.ts';

/** The phone opens the address without the workbench's own path; the service leads on. */
const confirmationAddress = (token: string) =>
  `${window.location.origin}/profile-access/confirm?token=${encodeURIComponent(token)}`;

export function DetailAccessDialog({ access }: { access: DetailAccess }) {
  // `isLinked` may be null when the link has not been read or could not be, so the warning below
  // compares with false and stays away when nothing is known. `close` hides the dialog without
  // ending the wait: a confirmation on the phone can still unlock the page.
  const { isOpen, token, isReading, error, isLinked, confirm, close } = access;
  return (
    <Dialog
      open={isOpen}
      onClose={close}
      title="微信扫码解锁档案"
      description="用已绑定微信的账号扫码并在微信内确认后，可查看该学生的敏感信息；授权 5 分钟内有效，确认后自动解锁。"
      footer={
        token && (
          <>
            <Button variant="secondary" onClick={close}>
              取消
            </Button>
            <Button onClick={() => void confirm()}>我已在微信确认</Button>
          </>
        )
      }
    >
      <div className="flex flex-col items-center gap-3 text-center">
        {error && (
          <p role="alert" className="text-bad text-small">
            ⚠ {error}
          </p>
        )}
        {token ? (
          <>
            <QrCode text={confirmationAddress(token)} label="微信扫码解锁二维码" className="size-49" />
            <p className="text-small">打开微信「扫一扫」识别二维码，在微信内确认查看。</p>
            {isLinked === false && (
              <div className="rounded-control bg-warn-soft px-3 py-2 text-small">
                <p className="text-warn">当前账号尚未绑定微信，请先绑定微信后再扫码确认。</p>
                <Link to="/settings" className="text-primary">
                  前往「个人与账号 → 登录方式」绑定微信
                </Link>
              </div>
            )}
            {isReading && <p role="status">正在读取敏感档案…</p>}
          </>
        ) : (
          <p role="status">正在生成授权二维码…</p>
        )}
      </div>
    </Dialog>
  );
}
