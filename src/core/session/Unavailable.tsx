/*
 * Tells why the workbench can't open and offers another check. Only when the reason is
 * `NO_ACCOUNT` does it also offer to sign out, since another sign-in may help there; otherwise the
 * advice is to try later.
 */
import { Button } from '#core/kit/Button.tsx';
import { GateError, GateSheet } from './GateSheet.tsx';
import type { SessionGateModel, SessionGateState } from './gate.ts';

interface UnavailableProps {
  gate: SessionGateModel;
  state: Extract<SessionGateState, { kind: 'unavailable' }>;
  busy: boolean;
  errorLine: string | null;
}

export function Unavailable({ gate, state, busy, errorLine }: UnavailableProps) {
  const hasNoAccount = state.reason === 'NO_ACCOUNT';
  const advice = hasNoAccount ? '你可以重新检查，或切换账号后再次登录。' : '请稍后重试；这不会影响已有登录状态。';
  // The advice follows the message directly, so a message without a closing 。 gets one, and one
  // that has it doesn't get two.
  return (
    <GateSheet title={hasNoAccount ? '账号初始化未完成' : '工作台暂不可用'}>
      <p className="mt-2 text-pretty text-body">
        {state.message.endsWith('。') ? state.message : `${state.message}。`}
        {advice}
      </p>
      <GateError message={errorLine} />
      <div className="mt-6 flex justify-end gap-2">
        {hasNoAccount && (
          <Button variant="secondary" loading={busy} loadingText="正在退出…" onClick={() => gate.signOutAndRestart()}>
            切换账号
          </Button>
        )}
        <Button disabled={busy} onClick={gate.restart}>
          {hasNoAccount ? '重新检查' : '重试'}
        </Button>
      </div>
    </GateSheet>
  );
}
