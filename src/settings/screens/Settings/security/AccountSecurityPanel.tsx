/*
 * Lays out the ways to sign in, the signed-in devices and the deletion of the account. One
 * `useAccountSecurity` call supplies the status and the device list, so the rows read from the
 * same state. Phone and password changes ask for a reload, while the WeChat row hands over a new
 * status directly.
 */
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { DeletionSection } from './DeletionSection.tsx';
import { EmailRow } from './EmailRow.tsx';
import { LoginSecuritySection } from './LoginSecuritySection.tsx';
import { PasswordRow } from './PasswordRow.tsx';
import { PhoneRow } from './PhoneRow.tsx';
import { useAccountSecurity } from './use-account-security.ts';
import { WechatRow } from './WechatRow.tsx';

export function AccountSecurityPanel() {
  const { session } = useSession();
  // `status` is null until known, and the rows then show `unread`. After a device is signed out,
  // the list is filtered here by its id, without another read from the server.
  const { status, setStatus, loadError, devices, setDevices, readDevices, reload } = useAccountSecurity();
  /** In place of a state that isn't known. */
  const unread = loadError ? '状态读取失败' : '正在读取…';
  return (
    <>
      <SettingsSection title="登录方式" description="登录时可以使用邮箱或手机号；微信与邮箱验证链接也可用于登录。">
        {loadError ? (
          <p role="alert" className="text-bad text-small">
            {loadError}
          </p>
        ) : null}
        <SettingRows>
          <EmailRow status={status} unread={unread} />
          <PhoneRow status={status} unread={unread} onChanged={reload} />
          <PasswordRow status={status} unread={unread} onChanged={reload} />
          <WechatRow status={status} unread={unread} onLinked={setStatus} />
        </SettingRows>
      </SettingsSection>
      <LoginSecuritySection
        ownerId={session ? sessionOwnerId(session) : null}
        devices={devices}
        onRefresh={readDevices}
        onSignedOut={(id) => setDevices((listed) => listed.filter((device) => device.id !== id))}
      />
      <DeletionSection />
    </>
  );
}
