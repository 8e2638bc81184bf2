/*
 * Draws the fields with which the teacher proves who she is, by password, WeChat scan or SMS code,
 * and picks what to show from the state that useReverification holds. It keeps no state of its
 * own: typed text leaves through change, a new method through choose. The button only submits, so
 * the surrounding form has to run the next step. With SMS that one button serves twice, first to
 * send the code and then to confirm it.
 */
import { Button } from '#core/kit/Button.tsx';
import { digitsOnly } from '#core/kit/form-validation.ts';
import { PasswordInput } from '#core/kit/PasswordInput.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import type { Reverification, ReverificationMethod } from './use-reverification.ts';

/**
 * `label` names the choice in the switcher; `action` is the button's text for the first step of
 * that method.
 */
const methods: { value: ReverificationMethod; label: string; action: string }[] = [
  { value: 'password', label: '输入密码', action: '验证密码' },
  { value: 'wechat', label: '微信扫码', action: '打开扫码验证' },
  { value: 'sms', label: '手机短信', action: '发送验证码' },
];
/**
 * Both the cut in the field and the readiness check use this number, so a code that fills the
 * field is also one that may be sent.
 */
const CODE_LENGTH = 6;

/** Inside a form, which runs the next step when it is sent. */
export function ReverificationForm({ reverification }: { reverification: Reverification }) {
  const { method, choose, challenge, isVerified, password, code, message, change, isBusy } = reverification;
  // True only between the sending of the code and its confirmation; it shows the code field and
  // turns the button into the confirming one.
  const isCodeAsked = method === 'sms' && challenge !== null && !isVerified;
  // WeChat, and SMS before a code is sent, have nothing to type and are ready at once. A password
  // must not be empty, and a code needs its full length: "12345" keeps the button disabled,
  // "123456" enables it.
  const isReady = isCodeAsked ? code.length === CODE_LENGTH : method !== 'password' || password !== '';
  return (
    <div className="grid gap-3">
      <Segmented ariaLabel="安全验证方式" options={methods} value={method} onChange={choose} className="w-full" />
      {method === 'password' && !challenge ? (
        <PasswordInput
          data-initial-focus
          name="current-password"
          autoComplete="current-password"
          aria-label="当前密码"
          placeholder="输入当前密码"
          value={password}
          onChange={({ target }) => change({ password: target.value })}
        />
      ) : null}
      {method === 'sms' && !challenge ? (
        <p className="text-small">点击“发送验证码”，验证码将发送到已绑定手机号。</p>
      ) : null}
      {isCodeAsked ? (
        <TextInput
          name="code"
          autoFocus
          inputMode="numeric"
          autoComplete="one-time-code"
          aria-label="短信验证码"
          placeholder="输入6位短信验证码"
          value={code}
          onChange={({ target }) => change({ code: digitsOnly(target.value).slice(0, CODE_LENGTH) })}
        />
      ) : null}
      {method === 'wechat' && challenge && !isVerified ? (
        <p className="text-small">扫码窗口已打开，完成验证后会自动更新状态。</p>
      ) : null}
      <p role="status" className="text-small empty:hidden">
        {message}
      </p>
      {!challenge || isCodeAsked ? (
        <Button
          type="submit"
          variant="secondary"
          className="justify-self-start"
          loading={isBusy}
          loadingText="请稍候…"
          disabled={isDemoBuild || !isReady}
        >
          {isCodeAsked ? '确认验证码' : methods.find(({ value }) => value === method)?.action}
        </Button>
      ) : null}
    </div>
  );
}
