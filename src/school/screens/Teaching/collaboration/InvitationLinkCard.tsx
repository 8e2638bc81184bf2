/*
 * Offers one invitation link as a QR code and as text to copy. The mini program's address, if
 * there is one, takes over the code and gets a button of its own, while the web link keeps the
 * first button.
 */
import { Copy } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { QrCode } from '#core/kit/QrCode.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { momentText } from '#core/time/moment-text.ts';
import type { InvitationLink } from '../../../contract/collaboration.ts';
import { linkFromHere } from './link-from-here.ts';

/**
 * Handed to `useCopied` in milliseconds, here and in the rows of the invitation records, so that
 * both treat a copy alike.
 */
export const COPIED_MS = 1_800;

/** The link made last, for a colleague's phone or a chat. */
export function InvitationLinkCard({ link: { webUrl, miniProgramUrl, expiresAt } }: { link: InvitationLink }) {
  // Without a web address this stays empty, because `new URL('')` in `linkFromHere` would throw.
  // The copy button then does nothing.
  const link = webUrl ? linkFromHere(webUrl) : '';
  const [copied, copy] = useCopied(COPIED_MS);
  const copyText = miniProgramUrl ? '复制 Web 链接' : '复制邀请链接';
  return (
    <Sheet className="flex flex-col items-center gap-3 px-5 py-4 text-center">
      <QrCode text={miniProgramUrl || link} label="协作邀请二维码" className="size-34" />
      <div>
        <p className="font-semibold text-ink">扫码或复制链接邀请</p>
        <p className="text-note">
          有效至 {momentText(expiresAt)}。
          {miniProgramUrl ? '微信内打开会进入小程序。' : '浏览器打开链接后即可确认加入。'}
        </p>
      </div>
      <div className="flex flex-wrap justify-center gap-2">
        <Button variant="secondary" onClick={() => link && copy(link)}>
          <Copy />
          {copied === 'copied' ? '已复制' : copyText}
        </Button>
        {miniProgramUrl && (
          <Button variant="secondary" onClick={() => copy(miniProgramUrl)}>
            复制微信入口
          </Button>
        )}
      </div>
    </Sheet>
  );
}
