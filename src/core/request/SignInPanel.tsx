import { requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { SIGN_IN_FIRST } from './describe-service-error.ts';

/** Stands for a guest where a teacher sees her own class. */
export function SignInPanel({ compact }: { compact?: boolean }) {
  return (
    <StatusPanel
      tone="permission"
      {...SIGN_IN_FIRST}
      compact={compact}
      action={
        <Button size={compact ? 'sm' : 'md'} onClick={requestGuestLogin}>
          登录
        </Button>
      }
    />
  );
}
