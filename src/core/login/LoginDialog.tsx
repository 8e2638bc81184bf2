/*
 * Picks one of two login modes from the address and lays out the dialog for it: the WeChat frame
 * on one side, the password or SMS form on the other, consent below. `useLogin` holds the state of
 * the forms, and its one object serves the form, the checkbox and the agreement dialog, so they
 * act on the same values. `useAuthConfig` tells which ways are offered. A form submitted without
 * consent can open the agreement dialog, whose confirmation resumes the submission.
 */
import { useLocation } from 'react-router';
import { BrandMark } from '#core/kit/BrandMark.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { type TabOption, Tabs } from '#core/kit/Tabs.tsx';
import { AgreementCheckbox, AgreementDialog } from './Agreement.tsx';
import { isPlatformLoginPath, type LoginMode, loginReturnPath } from './login-mode.ts';
import { PasswordForm } from './PasswordForm.tsx';
import { SmsForm } from './SmsForm.tsx';
import { useAuthConfig } from './use-auth-config.ts';
import { type LoginMethod, useLogin } from './use-login.ts';
import { WechatLogin } from './WechatLogin.tsx';

interface LoginDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Why one should sign in just here. */
  reason?: string;
  /** Is told of a finished login in place of loading the page anew. */
  onSignedIn?: () => void;
}

/**
 * Where everybody signs in; a finished login reloads the page. Keep it mounted after its first opening: the
 * countdown of an SMS code and what was typed survive closing.
 */
export function LoginDialog(props: LoginDialogProps) {
  const route = useLocation();
  // Either address may tell: the router's lies below `/workbench`, the window's is the full one.
  // `/workbench/admin/users` and `/platform` both count, `/administrator` does not, as the word
  // must be followed by a slash or the end.
  const isPlatform = isPlatformLoginPath(route.pathname) || isPlatformLoginPath(window.location.pathname);
  const mode: LoginMode = isPlatform ? 'platform' : 'teaching';
  // The key makes a new `ModeDialog` when the mode changes. Otherwise `useLogin` would keep the
  // method it began with, and 'password' has no tab in platform mode.
  return <ModeDialog key={mode} mode={mode} returnPath={loginReturnPath(mode, route, window.location)} {...props} />;
}

const smsTab: TabOption<LoginMethod> = { value: 'verification', label: '验证码登录' };
/**
 * Must contain the method that `useLogin` starts with in the same mode: 'verification' for
 * platform, 'password' for teaching.
 */
const tabs: Record<LoginMode, TabOption<LoginMethod>[]> = {
  platform: [smsTab],
  teaching: [{ value: 'password', label: '账号登录' }, smsTab],
};

function ModeDialog({
  mode,
  returnPath,
  open,
  onOpenChange,
  reason,
  onSignedIn,
}: LoginDialogProps & { mode: LoginMode; returnPath: string }) {
  const login = useLogin(mode, open, onSignedIn);
  // While `config` is null the two forms differ: `localAuthEnabled !== false` holds for undefined,
  // so the password form works at once, but `phoneLoginConfigured === true` fails, so the SMS form
  // waits. An empty configuration has the same effect.
  const { config, hasFailed, retry } = useAuthConfig(open);
  const isPlatform = mode === 'platform';
  return (
    <>
      <Dialog
        open={open}
        width="lg"
        title="登录课岚网"
        description={reason}
        busy={login.busy !== null}
        onClose={() => onOpenChange(false)}
      >
        <div className="grid gap-x-8 gap-y-6 pb-2 md:grid-cols-[200px_1fr] md:grid-rows-[auto_1fr] md:gap-y-2">
          <div className={classNames('flex flex-col items-center gap-2', !isPlatform && 'max-md:hidden')}>
            <p className="flex items-center gap-2 font-semibold text-dialog text-nav-ink max-md:hidden">
              <BrandMark />
              课岚网
            </p>
            {isPlatform && (
              <div className="text-center">
                <h3 className="font-semibold text-ink text-lead">管理后台登录</h3>
                <p className="text-pretty text-ink-3 text-note">支持微信或短信验证码，登录后仍需验证后台授权。</p>
              </div>
            )}
          </div>
          <div className="flex flex-col items-center gap-2 max-md:order-last">
            <WechatLogin
              config={config}
              hasFailed={hasFailed}
              onRetry={retry}
              returnPath={returnPath}
              onSignedIn={onSignedIn}
            />
          </div>
          <div className="flex min-w-0 flex-col gap-4 md:col-start-2 md:row-span-2 md:row-start-1">
            <Tabs tabs={tabs[mode]} value={login.method} onChange={login.chooseMethod} ariaLabel="登录方式" />
            {login.method === 'password' ? (
              <PasswordForm login={login} isEnabled={config?.localAuthEnabled !== false} />
            ) : (
              <SmsForm login={login} mode={mode} isEnabled={config?.phoneLoginConfigured === true} />
            )}
            <AgreementCheckbox accepted={login.accepted} onChange={login.setAccepted} />
            <p className="text-ink-3 text-note">
              {isPlatform ? '请使用已获后台权限的账号；不支持密码登录。' : '新用户可使用微信扫码或手机号登录/注册'}
            </p>
            {!isPlatform && <OtherEntries />}
          </div>
        </div>
      </Dialog>
      <AgreementDialog
        open={login.isAskingAgreement}
        onCancel={login.cancelAgreement}
        onConfirm={login.confirmAgreement}
      />
    </>
  );
}

/**
 * `name` replaces the visible label for screen readers; entries without it are read by their
 * label.
 */
const entries = [
  { href: '/student/', label: '学生登录' },
  { href: '/parent/', label: '家长登录' },
  { href: '/student/screen', label: '班级大屏' },
  { href: '/sso', label: '学校 SSO', name: '学校 SSO 登录' },
];

function OtherEntries() {
  return (
    <nav aria-label="其他入口" className="flex flex-wrap gap-x-4 gap-y-1 border-line border-t pt-3 text-small">
      {entries.map(({ href, label, name }) => (
        <a key={href} href={href} aria-label={name} className="text-ink-2 hover:text-primary">
          {label}
        </a>
      ))}
    </nav>
  );
}
