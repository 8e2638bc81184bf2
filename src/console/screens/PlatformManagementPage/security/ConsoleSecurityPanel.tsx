import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useLoad } from '#core/request/load.tsx';
import {
  fetchConsoleSecurityPolicy,
  listAdminSessionGrants,
  listConsoleAuditEvents,
  revokeAdminSessionGrant,
  updateConsoleSecurityPolicy,
} from '../../../client/console-management.ts';
import { SESSION_HOURS, type SessionHours } from '../../../contract/management.ts';
import { PlatformReauthDialog } from '../../../parts/PlatformReauthDialog.tsx';
import { refreshPlatformAccess, usePlatformAccess } from '../../../parts/platform-access.ts';
import { ServiceFailure } from '../../../parts/ServiceFailure.tsx';
import { useKeptFocus } from '../../../parts/use-kept-focus.ts';
import { WriteMessage } from '../../../parts/WriteMessage.tsx';
import { AuditTable } from './AuditTable.tsx';
import { GrantTable } from './GrantTable.tsx';

type PendingWrite = { kind: 'policy'; hours: SessionHours } | { kind: 'revocation'; id: string };

/** How long one stays in the console, who is inside, and what was done there. */
export function ConsoleSecurityPanel() {
  if (usePlatformAccess().canManageSecurity) return <Security />;
  return (
    <StatusPanel
      tone="permission"
      title="没有安全管理权限"
      description="当前账号可继续使用已授权的数据功能，不能读取或调整后台安全策略。"
    />
  );
}

function Security() {
  const [chosen, setChosen] = useState<SessionHours | null>(null);
  const [grantOffset, setGrantOffset] = useState(0);
  const [auditOffset, setAuditOffset] = useState(0);
  const [reads, setReads] = useState(0);
  const [pending, setPending] = useState<PendingWrite | null>(null);
  const [writes, setWrites] = useState(0);
  const grantSheet = useKeptFocus();
  const auditSheet = useKeptFocus();
  const { data, error } = useLoad(['console-security', grantOffset, auditOffset, reads], (signal) =>
    Promise.all([
      fetchConsoleSecurityPolicy(signal),
      listAdminSessionGrants(grantOffset, signal),
      listConsoleAuditEvents(auditOffset, signal),
    ]),
  );
  const readAgain = () => setReads((count) => count + 1);

  async function write(proofToken: string) {
    if (pending?.kind === 'policy') {
      await updateConsoleSecurityPolicy(pending.hours, proofToken);
      setChosen(null);
    }
    if (pending?.kind === 'revocation') await revokeAdminSessionGrant(pending.id, proofToken);
    setPending(null);
    setWrites((count) => count + 1);
    readAgain();
    refreshPlatformAccess();
  }

  const [policy, grants, audit] = data ?? [];
  return (
    <>
      {writes > 0 ? (
        <WriteMessage key={writes}>写入已完成，页面正在同步；若读取失败，请重新加载。</WriteMessage>
      ) : data || error ? null : (
        <p role="status" className="text-small max-md:px-4">
          正在读取安全策略与后台会话…
        </p>
      )}
      {error ? (
        <ServiceFailure
          error={error}
          fallback="安全策略暂不可用"
          action={
            <Button variant="secondary" onClick={readAgain}>
              重新加载
            </Button>
          }
        />
      ) : null}
      {policy && grants && audit ? (
        <>
          <Sheet aria-label="后台访问保护">
            <SheetHead title="后台访问保护" />
            <SheetPart>
              <p className="max-w-[60em] text-pretty text-small">
                后台授权独立于普通登录。撤销或到期后需要再次验证，不退出教学工作台。成员角色变化会在下一次请求重新判定。
              </p>
              <div className="my-4 flex flex-wrap items-end gap-2">
                <Field label="后台授权有效期" className="w-48">
                  <Select
                    value={chosen ?? policy.sessionHours}
                    onChange={(event) => setChosen(Number(event.target.value) as SessionHours)}
                  >
                    {SESSION_HOURS.map((hours) => (
                      <option key={hours} value={hours}>
                        {hours} 小时
                      </option>
                    ))}
                  </Select>
                </Field>
                <Button
                  disabled={chosen === null || chosen === policy.sessionHours}
                  onClick={() => chosen && setPending({ kind: 'policy', hours: chosen })}
                >
                  验证并保存
                </Button>
              </div>
              <p className="max-w-[60em] text-pretty text-ink-3 text-note">
                缩短有效期会限制已有授权剩余时长；延长仅影响后续验证。成员、安全和渠道凭据变更都需要单次操作验证。
              </p>
            </SheetPart>
          </Sheet>
          <GrantTable
            ref={grantSheet}
            grants={grants}
            offset={grantOffset}
            onPage={setGrantOffset}
            onRevoke={(id) => setPending({ kind: 'revocation', id })}
          />
          <AuditTable ref={auditSheet} audit={audit} offset={auditOffset} onPage={setAuditOffset} />
        </>
      ) : null}
      {pending ? (
        <PlatformReauthDialog
          action={pending.kind === 'policy' ? 'platform.security.update' : 'platform.security.revoke'}
          target={pending.kind === 'policy' ? 'policy' : pending.id}
          onVerified={write}
          onClose={() => setPending(null)}
        />
      ) : null}
    </>
  );
}
