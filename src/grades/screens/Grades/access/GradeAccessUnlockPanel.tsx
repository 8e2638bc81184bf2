import { Lock, LockOpen } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { QrCode } from '#core/kit/QrCode.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { useLatest } from '#core/use-latest.ts';
import { getGradeAccessStatus, unlockGradeAccess } from '../../../client/grade-access.ts';

const POLL_MS = 2_000;
const RETRY_MS = 3_000;

/** The phone opens the address without the workbench's own path; the service leads on. */
const confirmationAddress = (token: string) =>
  `${window.location.origin}/grade-access/confirm?token=${encodeURIComponent(token)}`;

/** Grades are shown once the teacher has confirmed on a phone. */
export function GradeAccessUnlockPanel({
  unlocked,
  onUnlocked,
}: {
  unlocked: boolean;
  /** Gets the confirmed token, or an empty one to lock the page again. */
  onUnlocked: (token: string) => void;
}) {
  const [token, setToken] = useState('');
  const { isSaving, message, setMessage, save } = useSaving();
  const unlock = useLatest(onUnlocked);

  useEffect(() => {
    if (!token || unlocked) return;
    const leaving = new AbortController();
    let timer: ReturnType<typeof setTimeout>;
    async function ask() {
      let wait = POLL_MS;
      try {
        const { status } = await getGradeAccessStatus(token, leaving.signal);
        if (leaving.signal.aborted) return;
        if (status === 'CONFIRMED') return unlock(token);
        if (status === 'EXPIRED' || status === 'REVOKED') return setMessage('二维码已失效，请重新生成。');
      } catch (error) {
        if (leaving.signal.aborted || isAbortError(error)) return;
        setMessage(messageOf(error, '授权状态读取失败'));
        wait = RETRY_MS;
      }
      timer = setTimeout(ask, wait);
    }
    void ask();
    return () => {
      leaving.abort();
      clearTimeout(timer);
    };
  }, [token, unlocked, unlock, setMessage]);

  function drop() {
    setToken('');
    setMessage('');
  }

  if (unlocked) {
    return (
      <Sheet className="flex flex-wrap items-center gap-3 px-5 py-2.5 text-small max-md:px-4">
        <LockOpen className="text-primary" />
        成绩明细已解锁，本次授权 5 分钟内有效
        <Button
          variant="secondary"
          size="sm"
          className="ml-auto"
          onClick={() => {
            drop();
            onUnlocked('');
          }}
        >
          重新扫码
        </Button>
      </Sheet>
    );
  }
  return (
    <Sheet className="flex flex-wrap items-center gap-x-6 gap-y-4 px-5 py-4 max-md:px-4">
      {token ? (
        <>
          <QrCode text={confirmationAddress(token)} label="微信扫码解锁成绩二维码" className="size-44 shrink-0" />
          <div className="flex flex-col items-start gap-1">
            <p className="font-semibold text-ink">请用已绑定微信的账号扫码</p>
            <p className="text-small">在微信内确认后，当前页面会自动解锁；二维码有效期 5 分钟。</p>
            <Button variant="secondary" size="sm" className="mt-2" onClick={drop}>
              取消二维码
            </Button>
          </div>
        </>
      ) : (
        <>
          <div className="min-w-0 flex-1 max-md:basis-full">
            <h2 className="flex items-center gap-2 font-semibold text-ink text-lead">
              <Lock className="text-warn" />
              成绩属于隐私数据
            </h2>
            <p className="mt-1 text-small">
              查看成绩明细、分析和修订记录前，需要用已绑定微信的教师账号扫码确认。授权只在当前页面内存中保留 5 分钟。
            </p>
          </div>
          <Button
            loading={isSaving}
            loadingText="生成中…"
            onClick={() => save(async () => setToken((await unlockGradeAccess()).token), '无法生成成绩授权二维码')}
          >
            扫码解锁成绩
          </Button>
        </>
      )}
      {message ? (
        <p role="alert" className="basis-full text-bad text-small">
          {message}
        </p>
      ) : null}
    </Sheet>
  );
}
