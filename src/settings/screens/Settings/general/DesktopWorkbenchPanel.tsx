/*
 * Renders the desktop part of the general settings: the connection state, buttons to reconnect and
 * to open the offline data, and the update row where the bridge offers `updates`. The connection
 * state comes from useDesktopNetwork, which joins one initial question with a running
 * subscription. The two window actions are sent off through `quietly`, so this panel neither waits
 * for them nor reports their failure.
 */
import { RefreshCw, ShieldCheck } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { DesktopBridge } from '#core/desktop/bridge.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { DesktopUpdates } from './DesktopUpdates.tsx';

/** What the desktop app around the workbench can do. */
export function DesktopWorkbenchPanel({ desktop }: { desktop: DesktopBridge }) {
  const isOnline = useDesktopNetwork(desktop);
  return (
    <SettingsSection title="桌面工作台">
      <SettingRows>
        <SettingRow label="连接状态" description={connectionText(isOnline)}>
          <span className="inline-flex items-center gap-2">
            <span aria-hidden="true" className={classNames('size-2 rounded-full', isOnline ? 'bg-good' : 'bg-warn')} />
            {isOnline ? '在线' : '离线'}
          </span>
        </SettingRow>
        <SettingRow
          label="离线资料"
          description="成功读取的课表、名册和座位布局在本机加密保留 7 天。退出账号时会清除。"
        >
          <span className="inline-flex items-center gap-1.5">
            <ShieldCheck aria-hidden="true" />
            设备保护
          </span>
        </SettingRow>
        <SettingRow label="重新连接" description="保留当前页面和草稿，重新尝试连接教师工作台。">
          <Button variant="secondary" size="sm" onClick={() => quietly(desktop.window.reconnect())}>
            <RefreshCw />
            重新连接
          </Button>
        </SettingRow>
        <SettingRow label="离线资料" description="打开本机最近七天的只读课表、名册和座位资料。">
          <Button variant="secondary" size="sm" onClick={() => quietly(desktop.window.showOffline())}>
            打开离线资料
          </Button>
        </SettingRow>
        {desktop.updates ? <DesktopUpdates updates={desktop.updates} /> : null}
      </SettingRows>
    </SettingsSection>
  );
}

/** The app itself shows what comes of it. */
const quietly = (asked: Promise<unknown>) => void asked.catch(() => undefined);

/**
 * Undefined has a sentence of its own, so the description does not speak of offline data before
 * the first answer is in.
 */
function connectionText(isOnline: boolean | undefined): string {
  if (isOnline === undefined) return '正在读取连接状态。';
  return isOnline ? '在线工作台可以继续使用。' : '当前显示离线资料，联网后可重新连接。';
}

/** Undefined until the app has answered. */
function useDesktopNetwork({ network }: DesktopBridge): boolean | undefined {
  const [isOnline, setOnline] = useState<boolean>();
  useEffect(() => {
    let isShown = true;
    // Drops whatever arrives after the cleanup, and an undefined state as well. The test is on the
    // state object and not on its `online`, so { online: false } still gets through and is stored.
    const take = (state: { online: boolean } | undefined) => isShown && state && setOnline(state.online);
    // A refused or rejected answer changes nothing: the state stays undefined until onChange
    // reports one.
    network.getState().then(
      (answer) => answer.ok && take(answer.value),
      () => undefined,
    );
    const stopListening = network.onChange(take);
    return () => {
      // The pending getState promise cannot be called back, so this flag makes `take` ignore its
      // late answer; stopListening ends the events.
      isShown = false;
      stopListening();
    };
  }, [network]);
  return isOnline;
}
