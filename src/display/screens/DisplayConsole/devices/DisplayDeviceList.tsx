import { Ellipsis, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Menu, MenuItem, MenuLine } from '#core/kit/Menu.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { DisplayDevice } from '../../../contract/displays.ts';
import { deviceDisplayName, isDeviceOnline } from '../../../model/displays.ts';
import { DeviceFactsDialog } from './DeviceFactsDialog.tsx';

export interface DisplayDeviceListProps {
  devices: readonly DisplayDevice[];
  /** The service's time. */
  now: number;
  showRefresh?: boolean;
  loading: boolean;
  refreshDisabled: boolean;
  /** A link or a display is being changed, or a command runs. */
  actionsDisabled: boolean;
  formatDate(time: string): string;
  onRefresh(): void;
  onWatch(device: DisplayDevice): void;
  onEditRemark(device: DisplayDevice): void;
  onRevoke(device: DisplayDevice): void;
  // These three concern the whole class.
  onQuietSettings(): void;
  onPhotoSettings(): void;
  onLockSettings(): void;
}

/** The displays paired with a class, a card for each. */
export function DisplayDeviceList(props: DisplayDeviceListProps) {
  const { devices, showRefresh = true, loading, refreshDisabled, formatDate, onRefresh } = props;
  const [detailed, setDetailed] = useState<DisplayDevice | null>(null);
  const [isDetailOpen, setDetailOpen] = useState(false);

  return (
    <div className="border-line border-t pt-4">
      <div className="mb-3 flex min-h-5 items-center justify-between px-5 max-md:px-4">
        <h3 className="font-semibold text-ink text-small">扫码授权设备</h3>
        {showRefresh ? (
          <Button
            variant="ghost"
            size="sm"
            aria-label="刷新扫码授权设备"
            disabled={refreshDisabled}
            loading={loading && !refreshDisabled}
            loadingText="刷新"
            onClick={onRefresh}
          >
            <RefreshCw />
            刷新
          </Button>
        ) : null}
      </div>
      {devices.length === 0 ? (
        <div className="px-5 pb-4 text-small max-md:px-4">
          {loading ? (
            <p className="text-ink-3">正在读取可信设备…</p>
          ) : (
            <>
              <p className="text-ink">当前班级没有扫码授权设备。</p>
              <p>打开扫码大屏，完成授权后即可在这里管理。</p>
            </>
          )}
        </div>
      ) : (
        <ul className="grid md:grid-cols-2">
          {devices.map((device) => (
            <DeviceCard
              key={device.id}
              device={device}
              {...props}
              onDetails={() => {
                setDetailed(device);
                setDetailOpen(true);
              }}
            />
          ))}
        </ul>
      )}
      {detailed ? (
        <DeviceFactsDialog
          open={isDetailOpen}
          device={detailed}
          formatDate={formatDate}
          onClose={() => setDetailOpen(false)}
        />
      ) : null}
    </div>
  );
}

function DeviceCard({
  device,
  now,
  actionsDisabled,
  onWatch,
  onEditRemark,
  onRevoke,
  onQuietSettings,
  onPhotoSettings,
  onLockSettings,
  onDetails,
}: DisplayDeviceListProps & { device: DisplayDevice; onDetails: () => void }) {
  const name = deviceDisplayName(device.label, device.id);
  const isOnline = isDeviceOnline(device.lastSeenAt, now);
  const actions = [
    ['千里眼', onPhotoSettings],
    ['安静检测', onQuietSettings],
    ['自动锁屏', onLockSettings],
    ['设备控制', () => onWatch(device)],
  ] as const;

  return (
    <li className="flex flex-col border-line border-t pt-4 first:border-t-0 first:pt-0 md:last:odd:col-span-2 md:[&:nth-child(2)]:border-t-0 md:[&:nth-child(2)]:pt-0 md:[&:nth-child(odd):not(:last-child)]:border-r">
      <div className="flex flex-1 gap-4 px-5 pb-4 max-md:px-4">
        <div
          className={classNames(
            'grid h-21 w-37 shrink-0 place-items-center rounded-control px-2 text-center text-note max-md:w-30',
            isOnline ? 'dark bg-canvas text-ink-2' : 'border border-line-strong border-dashed bg-sunken/55',
          )}
        >
          尚未获取设备桌面背景
        </div>
        <div className="flex min-w-0 flex-1 flex-col items-start gap-1">
          <div className="flex w-full items-start gap-2">
            <p title={name} className="line-clamp-2 min-w-0 flex-1 font-semibold text-ink [overflow-wrap:anywhere]">
              {name}
            </p>
            <Menu
              trigger={
                <IconButton label={`设备菜单：${name}`} size="icon-sm" className="-my-0.5 -mr-1.5">
                  <Ellipsis />
                </IconButton>
              }
            >
              <MenuItem onClick={onDetails}>设备详情</MenuItem>
              <MenuItem disabled={actionsDisabled} onClick={() => onEditRemark(device)}>
                编辑备注
              </MenuItem>
              <MenuLine />
              <MenuItem danger disabled={actionsDisabled} onClick={() => onRevoke(device)}>
                撤销授权
              </MenuItem>
            </Menu>
          </div>
          <StatusBadge tone={isOnline ? 'success' : 'muted'}>{isOnline ? '在线' : '离线'}</StatusBadge>
          <Button
            variant="secondary"
            size="sm"
            disabled={actionsDisabled}
            onClick={() => onWatch(device)}
            className="mt-auto"
          >
            查看大屏
          </Button>
        </div>
      </div>
      <div className="grid grid-cols-4 divide-x divide-dashed divide-line-strong border-line-strong border-t border-dashed">
        {actions.map(([label, onPress]) => (
          <button
            key={label}
            type="button"
            disabled={actionsDisabled}
            onClick={onPress}
            className="h-10 text-small transition-colors hover:bg-sunken hover:text-ink disabled:text-ink-3 max-md:h-11"
          >
            {label}
          </button>
        ))}
      </div>
    </li>
  );
}
