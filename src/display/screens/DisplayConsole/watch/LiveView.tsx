import { Camera } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { deviceDisplayName } from '../../../model/displays.ts';
import { isFrameFresh, watchStatusText } from '../../../model/watch.ts';
import type { DisplayDeviceDetailProps } from './DisplayDeviceDetail.tsx';

const clock = new Intl.DateTimeFormat('zh-CN', {
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
  hourCycle: 'h23',
});

/** The display's own picture, and who is looking. */
export function LiveView({
  device,
  liveFrame,
  liveView,
  liveVideoRef,
  liveConnected,
  teacherName,
  loading,
  busy,
  error,
  onLiveViewToggle,
  now,
  isOnline,
  canControl,
}: DisplayDeviceDetailProps & { now: number; isOnline: boolean; canControl: boolean }) {
  const freshFrame = isFrameFresh(liveFrame, now) ? liveFrame : null;
  const isConnected = liveConnected || freshFrame !== null;
  const pictureName = `${deviceDisplayName(device.label, device.id)}实时画面`;

  return (
    <section aria-label="大屏实时画面" className="dark overflow-clip rounded-control bg-sheet text-ink-2">
      <p className="px-3 py-2 text-note">
        {liveView ? `实时查看 · ${teacherName} · ${clock.format(now)}` : '画面仅供当前已授权教师查看'}
      </p>
      <div className="grid aspect-video place-items-center bg-canvas">
        {liveConnected ? (
          <video
            ref={liveVideoRef}
            aria-label={pictureName}
            autoPlay
            playsInline
            muted
            className="size-full object-contain"
          />
        ) : liveView && freshFrame ? (
          <img src={freshFrame.contentPath} alt={pictureName} className="size-full object-contain" />
        ) : (
          <p className="flex flex-col items-center gap-2 px-4 text-center text-small">
            <Camera className="size-6 text-ink-3" />
            {liveView ? '等待大屏回传临时画面…' : '点击下方“巡视画面”开始查看'}
          </p>
        )}
      </div>
      <div className="flex items-center gap-2 px-3 py-2">
        <span
          className={classNames('size-2 shrink-0 rounded-full', liveView && isConnected ? 'bg-primary' : 'bg-field')}
        />
        <span role="status" className="min-w-0 flex-1 text-ink text-small">
          {watchStatusText({ liveView, isConnected, isOnline, isReading: loading, error })}
        </span>
        <Button variant="secondary" size="sm" paused={busy || !(liveView || canControl)} onClick={onLiveViewToggle}>
          {liveView ? '停止巡视' : '开始巡视'}
        </Button>
      </div>
    </section>
  );
}
