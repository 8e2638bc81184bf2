/*
 * Lets a teacher issue invite codes for one student's guardians, and revoke codes and links.
 * Invites and links are loaded together; each write goes through `change`, which saves and then
 * reads both again, so the lists below the form follow the service. A new code is held only in
 * this component's state and is gone once it unmounts. Guest previews can look but not write.
 */
import { Check, Copy, RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { trackOutcome } from '#core/telemetry/track-outcome.ts';
import {
  createGuardianInvite,
  listGuardianInvites,
  listGuardianLinks,
  revokeGuardianInvite,
  revokeGuardianLink,
} from '../client/guardians.ts';
import {
  GUARDIAN_SCOPE_LABELS,
  GUARDIAN_SCOPES,
  type GuardianVisibleScope,
  INVITE_LIFETIMES,
  LONGEST_RELATION,
} from '../contract/guardians.ts';
import { GuardianInviteTable, GuardianLinkList } from './GuardianLists.tsx';

interface PanelProps {
  studentId: string;
  onBusyChange?: (isBusy: boolean) => void;
}

/** Begins afresh with each student: a code shown for one must never stand under the name of another. */
export function StudentGuardianInvitePanel(props: PanelProps) {
  // The key makes React discard the old state when the student changes: the code, the draft and
  // any message.
  return <GuardianInvites key={props.studentId} {...props} />;
}

function GuardianInvites({ studentId, onBusyChange }: PanelProps) {
  // Starts with every scope ticked and 168 hours, which is seven days. The scopes are copied, so
  // the draft never shares its array with the constant.
  const [draft, setDraft] = useState({ relation: '家长', visibleScopes: [...GUARDIAN_SCOPES], expiresInHours: 168 });
  const { isSaving: isBusy, message, setMessage, save } = useSaving();
  const [issuedCode, setIssuedCode] = useState('');
  const isDemo = isGuestPreview();
  // Both lists succeed or fail as one: if either request is rejected, neither list is taken from
  // that read. The signal goes to both, so that they can be cancelled together.
  const load = useLoad(['guardians', studentId], async (signal) => {
    const [invites, links] = await Promise.all([
      listGuardianInvites(studentId, true, signal),
      listGuardianLinks(studentId, true, signal),
    ]);
    return { invites, links };
  });
  // The empty defaults serve the link list and the button's label. The invite table gets
  // `load.data?.invites` instead, because it must tell an absent list from an empty one.
  const { invites = [], links = [] } = load.data ?? {};

  // Runs on mount too, so the parent hears the first state at once. It runs again when the
  // callback itself changes; a parent that passes a new function at each render is called after
  // each one.
  useEffect(() => onBusyChange?.(isBusy), [isBusy, onBusyChange]);

  /** Does the write and reads both lists again. */
  const change = (write: () => Promise<unknown>, failureMessage: string) =>
    save(async () => {
      // A failed write throws here, so the lists are not read again and `save` deals with the
      // failure.
      await write();
      // Awaited inside `save`, so that the action is not over before the lists have been read.
      // Later revocations then send the versions that came with that read.
      await load.refetch();
    }, failureMessage);

  function issue() {
    // Trimmed before the check, so a relation of mere spaces counts as missing.
    const relation = draft.relation.trim();
    if (!relation || draft.visibleScopes.length === 0) return setMessage('请填写家长关系并至少选择一个可见范围。');
    // Comes after the check and before the request: a refused form leaves the last code on the
    // screen, while a request that fails cannot leave an older code looking like its result.
    setIssuedCode('');
    return change(async () => {
      // `relation` stands after the spread so that the trimmed text replaces the one in the draft.
      const invite = { ...draft, relation, studentId };
      const { inviteCode = '' } = await trackOutcome('guardian_invited', () => createGuardianInvite(invite));
      // Set within the write, before the lists are read again, so the code does not have to wait
      // for that read.
      setIssuedCode(inviteCode);
    }, '邀请码签发失败');
  }

  function toggleScope(scope: GuardianVisibleScope) {
    const { visibleScopes } = draft;
    const isChosen = visibleScopes.includes(scope);
    if (isChosen && visibleScopes.length === 1) return; // a guardian who sees nothing needs no code
    // A scope ticked again goes to the end: with A, B and C chosen, unticking A and ticking it
    // again gives B, C, A. The checkboxes keep their own order, as they are drawn from
    // `GUARDIAN_SCOPES`.
    setDraft({
      ...draft,
      visibleScopes: isChosen ? visibleScopes.filter((chosen) => chosen !== scope) : [...visibleScopes, scope],
    });
  }

  const issueLabel = invites.some(({ status }) => status === 'PENDING') ? '再签发一个' : '签发邀请码';
  // Shown only when no message from a write is there, since the two share one line.
  const readFailure = load.isError ? messageOf(load.error, '暂时无法读取家长邀请码') : '';
  return (
    <section aria-label="家长邀请码" className="flex flex-col gap-4">
      <header className="flex items-start justify-between gap-3">
        <div>
          <h3 className="font-semibold text-ink text-lead">家长邀请码</h3>
          <p className="text-note">签发成功后仅显示一次；服务端只保存哈希，家长输入邀请码完成关联。</p>
        </div>
        <IconButton label="刷新邀请码" disabled={load.isFetching || isBusy} onClick={() => load.refetch()}>
          <RefreshCw className={load.isFetching ? 'animate-spin' : undefined} />
        </IconButton>
      </header>

      <form
        className="flex flex-col gap-3"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // React passes a submit event up through parent components, so a form around this panel
          // would otherwise take it for its own.
          event.stopPropagation();
          // Keeps a second submit from issuing another code while a write is still running.
          if (!isBusy) void issue();
        }}
      >
        <fieldset disabled={isDemo} className="grid gap-3 md:grid-cols-2">
          <Field label="关系">
            <TextInput
              value={draft.relation}
              maxLength={LONGEST_RELATION}
              onChange={(event) => setDraft({ ...draft, relation: event.target.value })}
            />
          </Field>
          <Field label="有效期">
            <Select
              value={draft.expiresInHours}
              onChange={(event) => setDraft({ ...draft, expiresInHours: Number(event.target.value) })}
            >
              {INVITE_LIFETIMES.map(({ hours, label }) => (
                <option key={hours} value={hours}>
                  {label}
                </option>
              ))}
            </Select>
          </Field>
          <fieldset className="md:col-span-2">
            <legend className="mb-1 text-small">家长可见范围</legend>
            <div className="flex flex-wrap gap-x-5 gap-y-1">
              {GUARDIAN_SCOPES.map((scope) => (
                <Checkbox key={scope} checked={draft.visibleScopes.includes(scope)} onChange={() => toggleScope(scope)}>
                  {GUARDIAN_SCOPE_LABELS[scope]}
                </Checkbox>
              ))}
            </div>
          </fieldset>
        </fieldset>
        <Button type="submit" disabled={isDemo} loading={isBusy} loadingText="处理中…" className="self-start">
          {isDemo ? '演示只读' : issueLabel}
        </Button>
      </form>

      {issuedCode && <IssuedCode key={issuedCode} code={issuedCode} />}
      {isDemo && <p className="text-note">演示模式不签发或撤销邀请码。</p>}
      {(message || readFailure) && (
        <p role="alert" className="text-bad text-small">
          {message || readFailure}
        </p>
      )}
      <GuardianLinkList
        links={links}
        disabled={isBusy || isDemo}
        onRevoke={({ id, version }) =>
          change(() => revokeGuardianLink(id, version, '教师撤销家长与学生绑定'), '家长绑定撤销失败')
        }
      />
      <GuardianInviteTable
        invites={load.data?.invites}
        isLoading={load.isPending}
        disabled={isBusy || isDemo}
        onRevoke={({ id, version }) =>
          change(() => revokeGuardianInvite(id, version, '教师撤销未使用的邀请码'), '邀请码撤销失败')
        }
      />
      <p className="text-ink-3 text-note">签发、接受和撤销均由 Core 审计；页面不保存邀请码明文。</p>
    </section>
  );
}

/**
 * Used with the code as its key, so a second code starts with a fresh button and not with the 已复制
 * of the one before.
 */
function IssuedCode({ code }: { code: string }) {
  const [copied, copy] = useCopied(Number.POSITIVE_INFINITY);
  return (
    <div role="status" className="flex flex-wrap items-center gap-4 rounded-control bg-primary-soft px-4 py-3">
      <div className="flex-1">
        <p className="text-note">请现在交给家长（仅本次显示）</p>
        <p className="font-mono font-semibold text-figure text-ink">{code}</p>
      </div>
      <Button variant="secondary" onClick={() => copy(code)}>
        {copied === 'copied' ? <Check /> : <Copy />}
        {copied === 'copied' ? '已复制' : '复制邀请码'}
      </Button>
    </div>
  );
}
