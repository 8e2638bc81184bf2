/*
 * Reads the state of a student's login and issues or resets it for a parent's phone number. The
 * issued login goes into the page context and from then on takes the place of the state that was
 * read, which isn't loaded again here. Guests get a line of text in place of the form.
 */
import { useEffect, useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { PhoneInput } from '#core/kit/PhoneInput.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { getStudentCredential, issueStudentCredential } from '../../../client/student-credentials.ts';
import type { IssuedStudentCredential, StudentCredentialState } from '../../../contract/student-credentials.ts';
import { useStudentPage } from '../student-page.ts';

interface PanelProps {
  studentId: string;
  /**
   * Needed where something around the panel has to know of a running request, as the phone drawer
   * does; on the page it is left out.
   */
  onBusyChange?: (isBusy: boolean) => void;
}

/** Without a sheet around it: it stands in one on the page, and in a drawer on phones. */
export function StudentCredentialPanel(props: PanelProps) {
  // The guest test stands outside `Credentials`, so for a guest that component isn't mounted and
  // its request isn't made.
  return (
    <section aria-label="学生登录凭证" className="flex flex-col gap-3">
      <header>
        <h3 className="font-semibold text-ink text-lead in-[[role=dialog]]:sr-only">学生登录凭证</h3>
        <p className="text-small">为班干部创建学生登录账号，输入家长手机号后生成一次性临时密码；首次登录必须修改。</p>
      </header>
      {isGuestPreview() ? (
        <p className="text-small">本地演示只展示布局，不签发或重置学生凭证。</p>
      ) : (
        <Credentials {...props} />
      )}
    </section>
  );
}

function Credentials({ studentId, onBusyChange }: PanelProps) {
  // Kept by the page and not in this component, because the password would otherwise be lost when
  // the panel is unmounted, for example on a change between phone and wide layout.
  const { issuedLogin, setIssuedLogin } = useStudentPage();
  // The student's id is part of the key, so the states of two students are kept apart.
  const load = useLoad(['student-credentials', studentId], (signal) => getStudentCredential(studentId, signal));
  const [parentPhone, setParentPhone] = useState('');
  const { isSaving: isBusy, message, setMessage, save } = useSaving();
  // Also runs after the first render and reports false then.
  useEffect(() => onBusyChange?.(isBusy), [isBusy, onBusyChange]);

  function issue() {
    // A number of nothing but spaces is refused here, before any request, and the message appears
    // where failures do.
    if (!parentPhone.trim()) return setMessage('请填写家长手机号。');
    // The login is stored only after the request has succeeded. If it fails, a login issued
    // earlier stays on view beside the error.
    return save(
      async () => setIssuedLogin(await issueStudentCredential(studentId, parentPhone.trim())),
      '学生凭证签发失败',
    );
  }

  // A message from issuing goes before a failed reading of the state, so only one of them is
  // shown.
  const error = message || (load.isError ? messageOf(load.error, '学生凭证状态读取失败') : '');
  return (
    <>
      <form
        className="flex flex-wrap items-end gap-2"
        onSubmit={(event) => {
          // Keeps the browser from sending the form itself and loading the page anew.
          event.preventDefault();
          // Enter in the phone field submits too, so a second request is held off here as well as
          // by the button's loading state.
          if (!isBusy) void issue();
        }}
      >
        <Field label="家长手机号" className="w-52 max-sm:flex-1">
          <PhoneInput value={parentPhone} autoComplete="off" placeholder="请输入手机号" onChange={setParentPhone} />
        </Field>
        <Button type="submit" variant="secondary" loading={isBusy} loadingText="正在签发…">
          {issuedLogin || load.data?.loginAlias ? '重置凭证' : '签发凭证'}
        </Button>
      </form>
      {load.isLoading && <p className="text-small">正在读取凭证状态…</p>}
      {issuedLogin ? <IssuedLogin issued={issuedLogin} /> : load.data?.loginAlias && <PresentLogin state={load.data} />}
      {error && (
        <p role="alert" className="text-bad text-small">
          ⚠ {error}
        </p>
      )}
      {!issuedLogin && !error && !load.isLoading && (
        <p className="text-ink-3 text-note">重置会撤销学生现有会话，并重新启用首次改密屏障。</p>
      )}
    </>
  );
}

/**
 * Shown for a login that existed before this visit: it gives the account and whether the temporary
 * password can still be used, but not the password itself.
 */
function PresentLogin({ state }: { state: StudentCredentialState }) {
  return (
    <div className="text-small">
      <p className="text-ink-3 text-note">当前学生账号</p>
      <p className="font-semibold text-ink text-lead">{state.loginAlias}</p>
      <p>
        {state.temporaryPasswordAvailable
          ? '临时密码尚可成功登录一次；为安全起见不会再次显示。'
          : '临时密码已使用；如需重新签发，请填写家长手机号后重置凭证。'}
      </p>
    </div>
  );
}

/** Shown this once: nobody can read the password again. */
function IssuedLogin({ issued: { loginAlias, temporaryPassword } }: { issued: IssuedStudentCredential }) {
  // `result` changes the button's label after copying, and on a refusal asks for the login to be
  // written down by hand. Account and password therefore stay readable as text.
  const [result, copy] = useCopied(Number.POSITIVE_INFINITY);
  return (
    <div role="status" className="rounded-control bg-primary-soft px-4 py-3 text-small">
      <p className="text-note">交给学生使用</p>
      <p className="font-semibold text-ink text-lead">{loginAlias}</p>
      <p className="font-semibold text-figure text-ink tracking-widest">{temporaryPassword}</p>
      <p>临时密码仅可成功登录一次，不按时间过期。</p>
      <Button
        variant="secondary"
        size="sm"
        className="my-2"
        onClick={() => copy(`账号：${loginAlias}\n临时密码：${temporaryPassword}`)}
      >
        {result === 'copied' ? '已复制' : '复制凭证'}
      </Button>
      {result === 'refused' && <p className="text-warn">当前浏览器不能复制，请手动抄写。</p>}
      <p>学生使用上方账号和本次签发的临时密码登录；进入业务页前必须设置自己的新密码。</p>
    </div>
  );
}
