import { useCallback, useEffect, useRef, useState } from 'react';
import { mergeChanges } from '#core/merge-changes.ts';
import { usePageSeen } from '#core/page/use-page-seen.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { useSession } from '#core/session/session.ts';
import { useLatest } from '#core/use-latest.ts';
import {
  getPowerPolicy,
  getWatchSnapshot,
  listWatchMedia,
  savePowerPolicy,
  sendWatchAction,
} from '../../../client/announcements-api.ts';
import { serviceNow } from '../../../client/service-time.ts';
import type { ViewerToken, WatchedDisplay } from '../../../contract/displays.ts';
import type { PowerPolicy } from '../../../contract/power-policy.ts';
import type { WatchAction, WatchMedia, WatchQuota } from '../../../contract/watch.ts';
import { isDeviceOnline } from '../../../model/displays.ts';
import type { DisplayDeviceDetailProps } from './DisplayDeviceDetail.tsx';
import { askForFrames, watchLiveVideo } from './live-view.ts';

interface WatchSurroundings {
  /** As last read: a display is online by what stands there. */
  displays: readonly ViewerToken[];
  /** A link is being made, or a display revoked. */
  isLinkBusy: boolean;
}

interface Watch {
  device: WatchedDisplay;
  isOpen: boolean;
  liveView: boolean;
  snapshot: WatchQuota | null;
  liveFrame: WatchMedia | null;
  powerPolicy: PowerPolicy | null;
  isReading: boolean;
  content: string;
  notice: string;
  error: string;
}

const untouched = {
  liveView: false,
  snapshot: null,
  liveFrame: null,
  powerPolicy: null,
  isReading: false,
  content: '',
  notice: '',
  error: '',
};

export interface RemoteWatchController {
  /** A command runs, or the policy is being saved. */
  busy: boolean;
  open(display: WatchedDisplay): void;
  /** Counts the openings: the panel begins afresh with each. */
  opening: number;
  /** Everything that the panel takes; null before the first opening. */
  detail: DisplayDeviceDetailProps | null;
}

function confirmationOf(action: WatchAction, label: string): string | undefined {
  switch (action) {
    case 'SHUTDOWN':
    case 'RESTART':
      return `${label}会让大屏立即执行系统操作，课堂画面可能中断。确认继续吗？`;
    case 'WINDOWS_LOCK':
      return '这会锁定 Windows 系统会话，只能使用 Windows 账户解锁；二维码不能解除系统锁定。确认继续吗？';
    case 'EXIT_APP':
      return '确认后会关闭班级大屏程序；如已开启登录自启，下次 Windows 登录时会自动启动。';
    default:
      return undefined;
  }
}

/** Each of the three may fail alone: what came is shown. */
async function readWatch(deviceId: string, signal: AbortSignal) {
  const [quota, media, policy] = await Promise.allSettled([
    getWatchSnapshot(deviceId, signal),
    listWatchMedia(deviceId, signal),
    getPowerPolicy(deviceId, signal),
  ]);
  let error = '';
  if (quota.status === 'rejected') error = messageOf(quota.reason, '掌上看班状态读取失败。');
  else if (media.status === 'rejected') error = '额度状态已读取，但最近媒体暂时不可用，请稍后刷新。';
  else if (policy.status === 'rejected') error = '设备状态已读取，但自动开关机策略暂时不可用。';
  return {
    snapshot: quota.status === 'fulfilled' ? quota.value : null,
    liveFrame: (media.status === 'fulfilled' && media.value.find(({ kind }) => kind === 'LIVE_FRAME')) || null,
    powerPolicy: policy.status === 'fulfilled' ? policy.value : null,
    error,
  };
}

/** Remote watch of one display of the console: what is known of it, its live view and its commands. */
export function useRemoteWatchController({ displays, isLinkBusy }: WatchSurroundings): RemoteWatchController {
  const { session } = useSession();
  const isPageSeen = usePageSeen();
  const [watch, setWatch] = useState<Watch | null>(null);
  const [opening, setOpening] = useState(0);
  const [stream, setStream] = useState<MediaStream | null>(null);
  /** The read under way: its answer counts until it is aborted. */
  const reading = useRef<AbortController>(null);

  const show = useCallback((change: Partial<Watch>) => setWatch((now) => now && { ...now, ...change }), []);
  const { isSaving: busy, save } = useSaving({ say: (error) => show({ error }) });

  async function read({ id }: WatchedDisplay) {
    reading.current?.abort();
    reading.current = new AbortController();
    const { signal } = reading.current;
    show({ isReading: true, error: '' });
    const { error, ...known } = await readWatch(id, signal);
    if (!signal.aborted) show({ ...known, ...(error && { error }), isReading: false });
  }
  useEffect(() => () => reading.current?.abort(), []);

  const refresh = useLatest(() => {
    if (watch?.isOpen && !busy) void read(watch.device);
  });

  // A forgotten tab must not look into a classroom all day.
  const live = watch?.isOpen && watch.liveView && isPageSeen ? watch.device.id : null;

  useEffect(() => {
    if (live === null) return;
    const leaving = new AbortController();
    void watchLiveVideo(live, setStream, leaving.signal);
    return () => {
      leaving.abort();
      setStream(null);
    };
  }, [live]);

  const needsFrames = stream === null;
  useEffect(() => {
    if (live === null || !needsFrames) return;
    const leaving = new AbortController();
    const events = {
      onAccepted: () => show({ error: '' }),
      onRefused: (error: string) => show({ error }),
      onFrameDue: refresh,
    };
    askForFrames(live, events, leaving.signal);
    return () => leaving.abort();
  }, [live, needsFrames, refresh, show]);

  const liveVideoRef = useCallback(
    (video: HTMLVideoElement | null) => {
      if (video) video.srcObject = stream;
    },
    [stream],
  );

  /** One at a time, for the display that is open. False when it came to nothing. */
  async function operate(steps: (device: WatchedDisplay) => Promise<void>, failure: string): Promise<boolean> {
    if (!watch?.isOpen) return false;
    return save(async () => {
      show({ notice: '', error: '' });
      await steps(watch.device);
    }, failure);
  }

  function open(device: WatchedDisplay) {
    if (isLinkBusy || busy) return;
    setWatch({ ...untouched, device, isOpen: true });
    setOpening((count) => count + 1);
    void read(device);
  }

  const detail = watch && {
    ...watch,
    device: { ...watch.device, lastSeenAt: displays.find(({ id }) => id === watch.device.id)?.lastSeenAt ?? null },
    teacherName: session?.displayName?.trim() || '教师',
    liveVideoRef,
    liveConnected: stream !== null,
    loading: watch.isReading,
    busy,
  };

  return {
    busy,
    open,
    opening,
    detail: detail && {
      ...detail,
      onContentChange: (content) => show({ content }),
      onRefresh: refresh,
      onAction(action, payload, label) {
        const question = confirmationOf(action, label);
        if (busy || (question && !window.confirm(question))) return;
        void operate(async (device) => {
          await sendWatchAction(device.id, action, payload, randomUuidV4());
          show({
            notice: `${label}指令已发送；设备离线时请在 2 分钟内恢复连接。`,
            ...(action === 'SHOUT' && { content: '' }),
          });
          void read(device);
        }, `${label}失败。`);
      },
      onSavePowerPolicy: (policy) =>
        operate(async ({ id }) => {
          const merged = mergeChanges(watch.powerPolicy ?? policy, policy, await getPowerPolicy(id));
          const powerPolicy = await savePowerPolicy(id, merged, randomUuidV4());
          const isOnline = isDeviceOnline(detail.device.lastSeenAt, serviceNow());
          show({
            powerPolicy,
            notice: isOnline
              ? '设备策略已保存，并已下发到大屏。'
              : '设备当前离线，策略已保存到云端，恢复连接后会自动同步。',
          });
        }, '设备策略保存失败。'),
      onLiveViewToggle: () => show({ liveView: !watch.liveView }),
      onClose() {
        if (busy) return;
        reading.current?.abort();
        // The rest stays while the dialog fades.
        show({ isOpen: false, liveView: false });
      },
    },
  };
}
