import { useRef, useState } from 'react';
import type { BusinessAccount } from '#core/account/accounts.ts';
import { listWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { messageOf } from '#core/request/errors.ts';
import {
  chooseContext,
  isRequestContextCurrent,
  pickFirstClass,
  readRequestContext,
} from '#core/request/request-context.ts';
import { resolveAccountContext } from '#core/session/account-context.ts';
import { pageKindOf } from '#core/session/page-kind.ts';
import { getSchoolFoundationContext } from '#core/session/school-context.ts';
import { toastError } from '#core/toasts.tsx';

/** Changes the account, or the role within it. A change ends with the page loaded afresh, so nothing old stays. */
export function useAccountSwitch() {
  const running = useRef(false);
  const [switching, setSwitching] = useState(false);

  async function switchTo(account: BusinessAccount, chosenRoleId?: string): Promise<void> {
    if (running.current) return;
    running.current = true;
    setSwitching(true);
    const context = readRequestContext();
    const isCurrent = () => isRequestContextCurrent(context);
    try {
      const target = chosenRoleId
        ? await resolveRoleContext(account, chosenRoleId, isCurrent)
        : await resolveAccountContext(account, null, isCurrent);
      // Asked before anything changes: a page that stays would go on in the other account, without what was typed.
      if (target && mayLeavePage({ byReload: true })) {
        const { roleContextId, classContextId } = target;
        chooseContext({ accountId: account.id, roleContextId, classContextId });
        // Whoever scanned a display's code changes to the account of its class, and still needs the code.
        const { pathname, search } = location;
        location.replace(pageKindOf(location).displayAuthorization ? pathname + search : '/workbench/');
        return;
      }
    } catch (error) {
      const failed = chosenRoleId ? '角色切换失败，请保留当前账号后重试。' : '账号切换失败，请保留当前账号后重试。';
      if (isCurrent()) toastError(messageOf(error, failed));
    }
    running.current = false;
    setSwitching(false);
  }

  return { switching, switchTo };
}

/** Nothing once the selection has changed meanwhile: that change wins over this one. */
async function resolveRoleContext(account: BusinessAccount, roleContextId: string, isCurrent: () => boolean) {
  const scope = { accountId: account.id, roleContextId };
  const school = await getSchoolFoundationContext(scope);
  if (!isCurrent()) return undefined;
  if (!school) throw new Error('暂时无法读取目标角色的授权范围');
  const listed = await listWorkspaceClasses(undefined, scope);
  if (!isCurrent()) return undefined;
  if (listed.kind !== 'ready') throw new Error(listed.message || '暂时无法读取目标角色的班级');
  return { roleContextId, classContextId: pickFirstClass(listed.classes.map((record) => record.id)) };
}
