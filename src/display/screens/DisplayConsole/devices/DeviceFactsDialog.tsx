import { Dialog } from '#core/kit/Dialog.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import type { DisplayDevice } from '../../../contract/displays.ts';
import { deviceDisplayName } from '../../../model/displays.ts';

export function DeviceFactsDialog({
  open,
  device: { id, label, remark, lastSeenAt, createdAt, expiresAt },
  formatDate,
  onClose,
}: {
  open: boolean;
  device: DisplayDevice;
  formatDate(time: string): string;
  onClose(): void;
}) {
  return (
    <Dialog open={open} title="设备详情" description={deviceDisplayName(label, id)} onClose={onClose}>
      <Facts>
        <Fact label="备注">{remark || '未设置'}</Fact>
        <Fact label="最近连接">{lastSeenAt ? formatDate(lastSeenAt) : '尚未连接'}</Fact>
        <Fact label="授权时间">{formatDate(createdAt)}</Fact>
        <Fact label="授权有效期">{formatDate(expiresAt)}</Fact>
        <Fact label="完整设备号">
          <span className="break-all">{id}</span>
        </Fact>
      </Facts>
    </Dialog>
  );
}
