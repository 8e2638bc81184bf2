/*
 * Holds the state of both login forms and runs their requests. A submission passes the check for a
 * running call, then consent, then validation, and goes through `login` to `run`, which reports
 * failures by toast and status line. Without consent it stops and opens the agreement dialog;
 * `confirmAgreement` then starts it again. On success the page reloads, or `onSignedIn` is called
 * in its place. The forms reach all this through the returned object, where `field` binds one
 * input to its value and error.
 */
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { validateIdentifier, validatePassword, validatePhone, validateSmsCode } from '#core/kit/form-validation.ts';
import { useFormValidation } from '#core/kit/use-form-validation.ts';
import { keepToast, toastError, toastSuccess } from '#core/toasts.tsx';
import type { LoginMode } from './login-mode.ts';
import { loginWithPassword, loginWithSmsCode, sendSmsCode } from './login-requests.ts';
import { useCountdown } from './use-countdown.ts';
import { allowWechatReload } from './wechat-reload.ts';

export type LoginMethod = 'password' | 'verification';
type LoginField = 'identifier' | 'password' | 'phone' | 'smsCode';

const validators = {
  identifier: validateIdentifier,
  password: validatePassword,
  phone: validatePhone,
  smsCode: validateSmsCode,
};

const noValues: Record<LoginField, string> = { identifier: '', password: '', phone: '', smsCode: '' };

/** What the dialog knows and does. It outlives closing: the countdown, and all fields but the password, stay. */
export function useLogin(mode: LoginMode, open: boolean, onSignedIn?: () => void) {
  const defaultMethod: LoginMethod = mode === 'platform' ? 'verification' : 'password';
  const [method, setMethod] = useState(defaultMethod);
  const [values, setValues] = useState(noValues);
  const [busy, setBusy] = useState<'login' | 'code' | null>(null);
  const [status, setStatus] = useState('');
  const [codeStatus, setCodeStatus] = useState('');
  const [accepted, setAccepted] = useState(false);
  const [isAskingAgreement, setIsAskingAgreement] = useState(false);
  const countdown = useCountdown();
  const form = useFormValidation<LoginField>((field, text) => validators[field](text));

  const [wasOpen, setWasOpen] = useState(open);
  // Compared while rendering, so React renders again with the reset state at once instead of first
  // showing the old one. Only closing resets.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (!open) {
      setMethod(defaultMethod);
      setBusy(null);
      setStatus('');
      setAccepted(false);
      setIsAskingAgreement(false);
      form.reset();
      // Closing forgets the password: classroom computers are shared, and the field can show its text.
      setValues({ ...values, password: '' });
    }
  }
  // An answer that comes after closing says nothing at the next opening.
  const opening = useRef(0);
  // The cleanup runs on closing. A request begun at 0 then finds 1, and `run` drops its failure
  // without toast or focus change.
  useEffect(() => {
    if (!open) return;
    return () => {
      opening.current += 1;
    };
  }, [open]);

  /** Runs one call at a time and gives the focus back that disabled fields lose. */
  async function run(kind: 'login' | 'code', call: () => Promise<void>, onFailure: (message: string) => void) {
    // Taken before `setBusy`, as the field loses the focus once it is disabled.
    const focused = document.activeElement;
    const startedIn = opening.current;
    setBusy(kind);
    try {
      await call();
      // `busy` stays set on success; the caller decides when to clear it. Unlike a failure, a
      // success counts even after closing.
      return true;
    } catch (error) {
      if (startedIn !== opening.current) return false;
      const message = error instanceof Error ? error.message : String(error);
      toastError(message);
      // Rendered at once: a field takes the focus only after it is enabled again.
      flushSync(() => {
        onFailure(message);
        setBusy(null);
      });
      if (focused instanceof HTMLElement) focused.focus();
      return false;
    }
  }

  async function login(call: () => Promise<void>) {
    setStatus('');
    if (!(await run('login', call, setStatus))) return;
    // Removes the mark of an earlier reload, so that a later WeChat scan may reload the page
    // again.
    allowWechatReload();
    if (onSignedIn) {
      // The page stays in this case, so the busy state has to be ended by hand.
      setBusy(null);
      return onSignedIn();
    }
    keepToast('success', '登录成功');
    location.reload(); // busy stays on until the page goes
  }

  async function submitPassword(hasAccepted = accepted) {
    if (busy || mode === 'platform') return;
    const identifier = values.identifier.trim();
    // Comes before consent and validation, as no login is tried here: ' Stu01 ' is trimmed and
    // goes to the student login as `account=Stu01`.
    if (/^stu/i.test(identifier)) {
      setStatus('学生账号请使用学生端登录，正在跳转…');
      location.assign(`/student/login?account=${encodeURIComponent(identifier)}`);
      return;
    }
    if (!hasAccepted) return setIsAskingAgreement(true);
    const { password } = values;
    if (Object.keys(form.validateFields({ identifier, password })).length > 0) return;
    await login(() => loginWithPassword(identifier, password));
  }

  async function submitSmsCode(hasAccepted = accepted) {
    if (busy) return;
    if (!hasAccepted) return setIsAskingAgreement(true);
    const { phone, smsCode } = values;
    if (Object.keys(form.validateFields({ phone, smsCode })).length > 0) return;
    await login(() => loginWithSmsCode(mode, phone, smsCode));
  }

  /** Says whether a code is on its way. */
  async function requestCode(): Promise<boolean> {
    const { phone } = values;
    // Validates the phone alone, so a code field that is still empty shows no error yet.
    if (busy || countdown.secondsLeft > 0 || Object.keys(form.validateFields({ phone })).length > 0) return false;
    setCodeStatus('');
    if (!(await run('code', () => sendSmsCode(mode, phone), setCodeStatus))) return false;
    // Rendered before returning, because the form focuses the code field next and a disabled field
    // refuses it.
    flushSync(() => setBusy(null));
    countdown.start(60);
    toastSuccess(mode === 'platform' ? '若该手机号允许登录后台，将收到验证码' : '验证码已发送');
    return true;
  }

  function confirmAgreement() {
    setAccepted(true);
    setIsAskingAgreement(false);
    // `accepted` in this closure is still the old value, so the consent is passed as true.
    void (method === 'verification' ? submitSmsCode(true) : submitPassword(true));
  }

  return {
    method,
    chooseMethod(next: LoginMethod) {
      setMethod(next);
      setStatus('');
    },
    busy,
    status,
    codeStatus,
    accepted,
    setAccepted,
    isAskingAgreement,
    cancelAgreement: () => setIsAskingAgreement(false),
    confirmAgreement,
    secondsLeft: countdown.secondsLeft,
    submitPassword,
    submitSmsCode,
    requestCode,
    /** Value, error and handlers of one field. */
    field: (name: LoginField) => ({
      value: values[name],
      error: form.getError(name),
      onChange: (value: string) => {
        form.onChange(name);
        // Builds on the current values, so changes to two fields before the next render, as by
        // autofill, are both kept.
        setValues((current) => ({ ...current, [name]: value }));
      },
      onBlur: () => void form.onBlur(name, values[name]),
    }),
  };
}

export type Login = ReturnType<typeof useLogin>;
