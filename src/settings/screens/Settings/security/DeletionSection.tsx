/*
 * Guides the teacher through deleting her account data. The first dialog collects a proof of
 * identity through `useReverification` and then the typed confirmation word; submitting it opens a
 * second dialog, whose button starts the deletion. The proof's `challenge` is what the request
 * carries, so nothing can be sent before it exists. On success this browser's data for the owner
 * is cleared and the page is left; on failure the first dialog is still there to show the message.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { useSession } from '#core/session/session.ts';
import { SettingRow } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { CONFIRMATION, forgetOwner, requestAccountDeletion } from './delete-account.ts';
import { ReverificationForm } from './ReverificationForm.tsx';
import { useReverification } from './use-reverification.ts';

/** Three steps lead out for good: a proof, a typed word, and a last look at what it means. */
export function DeletionSection() {
  const { session, availableAccounts } = useSession();
  // True if any of her accounts has the administrator role; it adds the paragraph about schools
  // closing to the last dialog.
  const runsSchool = availableAccounts.some(({ roles }) => roles.some(({ role }) => role === 'ORG_ADMIN'));
  const reverification = useReverification();
  const { challenge, isVerified } = reverification;
  const deleting = useSaving();
  const [isOpen, setOpen] = useState(false);
  // Belongs to the second dialog, which lies over the first; going back from it keeps the proof
  // and the typed word.
  const [isConfirming, setConfirming] = useState(false);
  const [typed, setTyped] = useState('');
  const word = useRef<HTMLInputElement>(null);
  // At once: a moment later the dialog would take the focus that the field of the proof leaves behind.
  useLayoutEffect(() => {
    if (isVerified) word.current?.focus();
  }, [isVerified]);
  // The word must match exactly, with no trimming: a trailing space keeps the button disabled.
  // This also turns false during the deletion, which blocks a second start.
  const isReady = isVerified && typed === CONFIRMATION && !deleting.isSaving;

  // Clears everything, proof included, so that reopening the dialog begins again at the first
  // step.
  function close() {
    setOpen(false);
    setConfirming(false);
    setTyped('');
    deleting.setMessage('');
    reverification.reset();
  }

  function deleteAccount() {
    // Checked again at the moment of the click, since the second dialog's button is not disabled
    // by these conditions.
    if (!isReady || !challenge || !session || isDemoBuild) return;
    // Closes the last look first, so that the dialog beneath can show the progress or an error.
    setConfirming(false);
    void deleting.save(async () => {
      // Has to succeed before anything local is forgotten: if it fails, the steps below are
      // skipped and she stays signed in with her data here.
      await requestAccountDeletion(challenge);
      // The account is already deleted by now, so a failed cleanup is swallowed and does not keep
      // her from leaving the page.
      await forgetOwner([String(session.id), session.publicId ?? '']).catch(() => undefined);
      location.assign('/workbench/');
      // The page stays as it is until the next one comes.
      await new Promise(() => {});
    }, '账号资料暂时无法删除');
  }

  return (
    <SettingsSection title="删除账号资料">
      <SettingRow label="立即退出并释放登录方式" description="旧资料隔离 60 天后清除。">
        <Button variant="danger" size="sm" disabled={isDemoBuild} onClick={() => setOpen(true)}>
          删除账号资料
        </Button>
      </SettingRow>
      <Dialog
        open={isOpen}
        onClose={close}
        busy={deleting.isSaving}
        title="删除账号资料"
        description="先完成安全验证，再输入“删除账号”继续。"
        onSubmit={() => (isReady ? setConfirming(true) : isVerified || reverification.runReverificationStep())}
        cancellable
        footer={
          <Button
            type="submit"
            variant="danger"
            data-armed={isReady ? '' : undefined}
            disabled={!isReady && !deleting.isSaving}
            loading={deleting.isSaving}
            loadingText="正在删除…"
          >
            下一步
          </Button>
        }
      >
        <div className="grid gap-4">
          <ReverificationForm reverification={reverification} />
          <Field label={`输入"${CONFIRMATION}"确认`}>
            <TextInput
              ref={word}
              autoComplete="off"
              disabled={!isVerified || deleting.isSaving}
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
            />
          </Field>
          {deleting.message ? (
            <p role="alert" className="text-bad text-small">
              {deleting.message}
            </p>
          ) : null}
        </div>
      </Dialog>
      <Dialog
        open={isConfirming}
        onClose={() => setConfirming(false)}
        title="确认删除账号资料？"
        footer={
          <>
            <Button variant="secondary" onClick={() => setConfirming(false)}>
              返回修改
            </Button>
            <Button variant="danger" data-armed="" onClick={deleteAccount}>
              确认删除
            </Button>
          </>
        }
      >
        <div className="grid gap-2 text-pretty">
          <p>提交后会立即退出所有设备，并解绑微信、邮箱和手机号。</p>
          <p>旧账号会隔离保留 60 天，之后清除其中的个人资料。期间重新注册会得到一个全新的 UUID，不会恢复任何旧资料。</p>
          {runsSchool ? <p>只有你一位教师的学校会随账号一起关闭，其中的班级和学生资料同样在 60 天后清除。</p> : null}
          <p>审计记录和组织的操作历史会以去标识化的形式保留，用于安全追溯。</p>
          <p className="font-semibold text-ink">此操作不可撤销，请确认你已了解影响。</p>
        </div>
      </Dialog>
    </SettingsSection>
  );
}
