/*
 * Draws the steps that `useReauthentication` keeps, and holds no state of its own. One submit
 * button serves them all: the first press fetches a challenge, a later one verifies it, and its
 * words change with that. The dialog and the part below the select read the same `steps` object,
 * so choosing another method also takes away the challenge that was drawn for the one before.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { type ConfirmedAction, type ReauthMethod, useReauthentication } from './use-reauthentication.ts';

/**
 * Asks the operator for a code or a scan, never for a password, before one action. Open as long as it is mounted: take
 * it away when `onVerified` has done its work.
 */
export function PlatformReauthDialog({ onClose, ...confirmed }: ConfirmedAction & { onClose: () => void }) {
  // `onClose` stays here and the rest goes to the hook, which thus has no way to close the dialog.
  const steps = useReauthentication(confirmed);
  // While `methods` is null there is no footer, and the body says that they are being read or,
  // once `unreadable` is filled, why they can't be. With methods but none bound, `isAvailable` is
  // false: a hint replaces the select and the submit button is disabled.
  const { methods, unreadable, method, isAvailable, challenge, isBusy, error } = steps;
  return (
    <Dialog
      open
      title="验证后台操作"
      description={
        unreadable
          ? undefined
          : '请使用本人绑定的微信或手机短信验证码，不支持密码验证。验证仅用于本次操作，不会更改或退出教学端登录。'
      }
      busy={isBusy}
      onClose={onClose}
      onSubmit={steps.submit}
      footer={
        methods ? (
          <>
            <Button variant="secondary" disabled={isBusy} onClick={onClose}>
              取消
            </Button>
            <Button
              type="submit"
              autoFocus
              data-initial-focus
              disabled={!isAvailable}
              loading={isBusy}
              loadingText="正在验证…"
            >
              {challenge ? '验证并继续' : method === 'sms' ? '发送验证码' : '获取微信验证'}
            </Button>
          </>
        ) : null
      }
    >
      {methods ? (
        <div className="flex flex-col gap-3">
          {isAvailable ? (
            <Field label="验证方式">
              <Select
                value={method}
                disabled={isBusy}
                onChange={(event) => steps.startAnew(event.target.value as ReauthMethod)}
              >
                {methods.wechatLinked ? <option value="wechat">绑定微信扫码</option> : null}
                {methods.phoneBound ? <option value="sms">绑定手机短信</option> : null}
              </Select>
            </Field>
          ) : (
            <p role="alert" className="text-bad text-small">
              当前账号未绑定网页微信或手机，请先在教学端个人登录安全中完成绑定；后台不提供密码替代方式。
            </p>
          )}
          {challenge ? <Challenge steps={steps} /> : null}
          {error ? (
            <p role="alert" className="text-bad text-small">
              {error}
            </p>
          ) : null}
        </div>
      ) : (
        <p role={unreadable ? 'alert' : 'status'} className={unreadable ? 'text-bad' : 'text-ink-3'}>
          {unreadable || '正在读取可用验证方式…'}
        </p>
      )}
    </Dialog>
  );
}

/**
 * Drawn only while there is a challenge. For SMS it is the field for the code, which takes the
 * focus when it appears; for WeChat it is a link to the page for the scan, which opens in another
 * window so that the dialog stays.
 */
function Challenge({ steps }: { steps: ReturnType<typeof useReauthentication> }) {
  const { method, challenge, code, isBusy } = steps;
  // `startAnew` is called without an argument to keep the method. Given to `onClick` directly, it
  // would take the click event for the method.
  return (
    <>
      {method === 'sms' ? (
        <Field label="短信验证码" required>
          <TextInput
            ref={(field) => field?.focus()}
            inputMode="numeric"
            autoComplete="one-time-code"
            maxLength={6}
            placeholder="6 位验证码"
            value={code}
            disabled={isBusy}
            onChange={(event) => steps.setCode(event.target.value)}
          />
        </Field>
      ) : (
        <a href={challenge?.authorizeUrl} target="_blank" rel="noopener noreferrer" className="self-start text-primary">
          打开微信扫码验证窗口
        </a>
      )}
      <div className="flex items-center justify-between gap-3 text-ink-3 text-note">
        {method === 'sms' ? '最多 5 次错误后需要重新获取验证码。' : '验证过期时可重新获取。'}
        <Button variant="ghost" size="sm" disabled={isBusy} onClick={() => steps.startAnew()}>
          重新获取
        </Button>
      </div>
    </>
  );
}
