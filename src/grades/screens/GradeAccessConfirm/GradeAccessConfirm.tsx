import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { getAccountSecurity } from '#core/account/account-security.ts';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { useLoad } from '#core/load.tsx';
import { useSaving } from '#core/use-saving.ts';
import { confirmGradeAccess } from '../../client/grade-access.ts';
import { GRADE_ACCESS_QR_ENABLED } from '../../contract/grade-access.ts';

/** Opened by the phone that has scanned the code of the grade centre. */
export default function GradeAccessConfirm() {
  return (
    <Sheet className="mx-auto mt-8 flex w-full max-w-100 flex-col items-center gap-3 px-6 py-8 text-center max-md:mt-0">
      <ShieldCheck className="size-10 text-primary" />
      <h1 className="font-semibold text-dialog text-ink">确认查看成绩中心</h1>
      {GRADE_ACCESS_QR_ENABLED ? <Confirmation /> : <p>成绩扫码授权暂未开放，请直接返回成绩中心。</p>}
    </Sheet>
  );
}

function Confirmation() {
  const [query] = useSearchParams();
  const token = query.get('token') ?? '';
  // Where it can't be read, the service decides.
  const security = useLoad(['grade-access', 'account-security'], getAccountSecurity);
  const [isConfirmed, setConfirmed] = useState(false);
  const { isSaving, message, save } = useSaving();

  if (!token) return <p>无效的授权链接。</p>;
  if (isConfirmed) return <p role="status">已确认授权，请返回成绩中心查看成绩。</p>;
  if (security.data?.wechatLinked === false) {
    return (
      <>
        <p>当前账号尚未绑定微信。请先绑定微信后再确认查看成绩。</p>
        <Link to="/settings" className={buttonLook('primary')}>
          前往「个人与账号 → 登录方式」绑定微信
        </Link>
        <p className="text-ink-3 text-note">绑定完成后，重新扫描二维码即可确认。</p>
      </>
    );
  }
  return (
    <>
      <p>成绩包含学生个人学习表现，请确认你已获得授权，并仅为教学需要查看。</p>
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
            await confirmGradeAccess(token);
            setConfirmed(true);
          }, '确认失败，请稍后重试')
        }
      >
        确认查看成绩
      </Button>
    </>
  );
}
