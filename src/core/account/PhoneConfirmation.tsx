import { ShieldCheck } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { Button, buttonLook } from '../kit/Button.tsx';
import { Sheet } from '../kit/Sheet.tsx';
import { readWechatLink } from './wechat-link.ts';

/** A page that a phone opens by scanning a code on another screen. */
export function PhonePage({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Sheet className="mx-auto mt-8 flex w-full max-w-100 flex-col items-center gap-3 px-6 py-8 text-center max-md:mt-0">
      <ShieldCheck className="size-10 text-primary" />
      <h1 className="font-semibold text-dialog text-ink">{title}</h1>
      {children}
    </Sheet>
  );
}

interface PhoneConfirmationProps {
  /** What the other screen then shows, as 查看成绩. */
  purpose: string;
  question: string;
  confirmLabel: string;
  done: string;
  confirm: (token: string) => Promise<unknown>;
}

/** The person who asked on another device says yes on this one. The address brings the token. */
export function PhoneConfirmation({ purpose, question, confirmLabel, done, confirm }: PhoneConfirmationProps) {
  const [query] = useSearchParams();
  const token = query.get('token') ?? '';
  // Undefined when it can't be read: then the button stays, and the service refuses if need be.
  const isLinked = useLoad(['wechat-link'], readWechatLink, token !== '').data;
  const [isConfirmed, setConfirmed] = useState(false);
  const { isSaving, message, save } = useSaving();

  if (!token) return <p>无效的授权链接。</p>;
  if (isConfirmed) return <p role="status">{done}</p>;
  if (isLinked === false) {
    return (
      <>
        <p>当前账号尚未绑定微信。请先绑定微信后再确认{purpose}。</p>
        <Link to="/settings" className={buttonLook('primary')}>
          前往「个人与账号 → 登录方式」绑定微信
        </Link>
        <p className="text-ink-3 text-note">绑定完成后，重新扫描二维码即可确认。</p>
      </>
    );
  }
  return (
    <>
      <p>{question}</p>
      {message ? (
        <p role="alert" className="text-bad text-small">
          ⚠️ {message}
        </p>
      ) : null}
      <Button
        size="lg"
        block
        loading={isSaving}
        loadingText="确认中…"
        onClick={() =>
          save(async () => {
            await confirm(token);
            setConfirmed(true);
          }, '确认失败，请稍后重试')
        }
      >
        {confirmLabel}
      </Button>
    </>
  );
}
