import { useState } from 'react';
import { hasStatus } from '#core/request/errors.ts';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { listDisplayDevices, updateDeviceRemark } from '../../../client/announcements-api.ts';
import type { DisplayDevice } from '../../../contract/displays.ts';
import { deviceDisplayName } from '../../../model/displays.ts';
import type { useClassDisplays } from '../use-class-displays.ts';
import type { DeviceRemarkDialogProps } from './DeviceRemarkDialog.tsx';

/** The device as it stands now, when somebody else has changed it. */
async function readAgain({ id, classGroupId }: DisplayDevice): Promise<DisplayDevice | undefined> {
  const devices = await listDisplayDevices(classGroupId).catch(() => []);
  return devices.find((device) => device.id === id);
}

/** The note that teachers keep with a display. What is typed outlives every failure. */
export function useRemarkEditor(
  { change }: Pick<ReturnType<typeof useClassDisplays>, 'change'>,
  onSaved: (notice: string) => void,
) {
  const [target, setTarget] = useState<DisplayDevice | null>(null);
  const [isOpen, setOpen] = useState(false);
  const [text, setText] = useState('');
  const { isSaving: isBusy, message: error, setMessage: setError, save } = useSaving();
  // Repeated after a lost answer, it is the same save.
  const [keeper] = useState(() => createIdempotencyKeeper());

  async function saveRemark(device: DisplayDevice) {
    const key = keeper.keyFor(JSON.stringify([device.id, device.version, text.trim()]));
    const { id, remark, version } = await updateDeviceRemark(device.id, text, device.version, key).catch(
      async (refusal) => {
        const current = hasStatus(refusal, 409) ? await readAgain(device) : undefined;
        if (!current) throw refusal;
        setTarget(current);
        throw new Error(`设备信息已更新。当前备注：${current.remark || '无'}。你的输入已保留，请核对后重新保存。`);
      },
    );
    await change(({ devices, links }) => ({
      devices: devices.map((one) => (one.id === id ? { ...one, remark, version } : one)),
      links,
    }));
    setOpen(false);
    onSaved(remark ? '设备备注已保存。' : '设备备注已清除。');
  }

  /** Null before the first opening. */
  const dialog: DeviceRemarkDialogProps | null = target && {
    open: isOpen,
    name: deviceDisplayName(target.label, target.id),
    value: text,
    busy: isBusy,
    error,
    onChange: setText,
    onClose: () => setOpen(false),
    onSave: () => save(() => saveRemark(target), '保存失败，输入已保留，请重试。'),
  };

  return {
    isBusy,
    dialog,
    open(device: DisplayDevice) {
      keeper.forget();
      setTarget(device);
      setOpen(true);
      setText(device.remark ?? '');
      setError('');
    },
  };
}
