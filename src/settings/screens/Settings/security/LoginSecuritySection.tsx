/*
 * Edits how long a sign-in lasts and lists the devices that are signed in. A preference is sent to
 * the account first and then copied into the browser, from where `usePreference` supplies it;
 * during the save `chosen` stands in for it. Signing out a device goes to the server, and then the
 * parent removes it from the list it owns. The two kinds of request have separate saving states
 * but share one line for errors.
 */
import { useState } from 'react';
import { type LoginSession, revokeLoginSession, saveLoginPreferences } from '#core/account/account-security.ts';
import type { LoginSecurity } from '#core/account/login-security.ts';
import { Button } from '#core/kit/Button.tsx';
import { Switch } from '#core/kit/Checkbox.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { momentText } from '#core/time/moment-text.ts';
import { storePreferenceLocally } from '#shell/preferences/browser-copies.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';

/**
 * The choices in the order in which they are shown; null is a real value meaning no automatic
 * sign-out, not a missing one.
 */
const times: [LoginSecurity['autoLogoutMinutes'], string][] = [
  [null, '不自动退出'],
  [30, '30分钟'],
  [40, '40分钟'],
  [50, '50分钟'],
  [60, '1小时'],
];

/** How long a sign-in lasts, and where there is one. */
export function LoginSecuritySection({
  ownerId,
  devices,
  onRefresh,
  onSignedOut,
}: {
  ownerId: string | null;
  devices: readonly LoginSession[];
  onRefresh: () => void;
  /**
   * Called after the server has ended the session, so that the owner of the list can drop the
   * device.
   */
  onSignedOut: (sessionId: string) => void;
}) {
  const stored = usePreference(ownerId, 'personal.loginSecurity').value;
  // Null except around a save, when it holds the complete new preference so that the controls
  // change at once.
  const [chosen, setChosen] = useState<LoginSecurity | null>(null);
  const { rememberSession, autoLogoutMinutes } = chosen ?? stored;
  const saving = useSaving();
  const signingOut = useSaving();
  // What is saved for a moment keeps the keyboard's focus.
  const locks = { disabled: isDemoBuild, 'aria-disabled': saving.isSaving };

  // `aria-disabled` doesn't stop a click, so the check inside is what keeps a second choice from
  // starting during a save.
  function choose(change: Partial<LoginSecurity>) {
    if (saving.isSaving || isDemoBuild) return;
    // Both values are sent each time, with the change laid over them: from `true` and null, a
    // click on 40分钟 gives `true` and 40.
    const next = { rememberSession, autoLogoutMinutes, ...change };
    setChosen(next);
    // The error line prefers one message over the other, so each action clears the other's old
    // text before it starts.
    signingOut.setMessage('');
    void saving
      .save(async () => {
        await saveLoginPreferences(next);
        // Waits for the server: a refused change never reaches the browser's copy, and the
        // controls return to the stored value when `chosen` is cleared.
        storePreferenceLocally(ownerId, 'personal.loginSecurity', next);
      }, '登录偏好保存失败')
      .then(() => setChosen(null));
  }

  // One sign-out at a time: while it runs, the buttons of all other devices are disabled too.
  function signOut(sessionId: string) {
    if (signingOut.isSaving || isDemoBuild) return;
    saving.setMessage('');
    void signingOut.save(async () => {
      await revokeLoginSession(sessionId);
      // Skipped when the request fails, so the device stays listed and can be tried again.
      onSignedOut(sessionId);
    }, '设备退出失败');
  }

  const failure = saving.message || signingOut.message;
  return (
    <SettingsSection title="登录安全" description="管理登录设备与临时登录偏好。">
      <SettingRows>
        <SettingRow label="保存登录状态" description="保存登录状态最长 1 个月；关闭后浏览器关闭即退出">
          <Switch
            aria-label="保存登录状态"
            checked={rememberSession}
            {...locks}
            onChange={({ target }) => choose({ rememberSession: target.checked })}
          />
        </SettingRow>
        <SettingRow label="自动退出">
          {times.map(([minutes, label]) => (
            <Chip
              key={label}
              pressed={minutes === autoLogoutMinutes}
              {...locks}
              onClick={() => choose({ autoLogoutMinutes: minutes })}
            >
              {label}
            </Chip>
          ))}
        </SettingRow>
      </SettingRows>
      {failure ? (
        <p role="alert" className="pb-3 text-bad text-small">
          {failure}
        </p>
      ) : null}
      <div className="border-line border-t pt-3">
        <header className="flex items-center justify-between gap-3">
          <h4 className="text-ink">
            登录设备 <span className="text-ink-3 text-note">当前 {devices.length} 台</span>
          </h4>
          <Button variant="ghost" size="sm" onClick={onRefresh}>
            刷新
          </Button>
        </header>
        {devices.length === 0 ? <p className="py-2 text-ink-3 text-small">暂无可显示的登录设备</p> : null}
        <ul className="divide-y divide-line">
          {devices.map(({ id, deviceName, createdAt, expiresAt, current }) => (
            <li key={id}>
              <SettingRow
                label={current ? `${deviceName} · 当前设备` : deviceName}
                description={`登录于 ${momentText(createdAt)} · 有效至 ${momentText(expiresAt)}`}
              >
                {current ? (
                  <StatusBadge tone="success">使用中</StatusBadge>
                ) : (
                  <Button
                    once
                    variant="secondary"
                    size="sm"
                    aria-label={`退出 ${deviceName}`}
                    disabled={signingOut.isSaving || isDemoBuild}
                    onClick={() => signOut(id)}
                  >
                    退出
                  </Button>
                )}
              </SettingRow>
            </li>
          ))}
        </ul>
      </div>
    </SettingsSection>
  );
}
