import { RefreshCw } from 'lucide-react';
import { type ReactNode, type RefCallback, useRef, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import type { WatchedDisplay } from '../../../contract/displays.ts';
import type { PowerPolicy } from '../../../contract/power-policy.ts';
import type { WatchAction, WatchMedia, WatchPayloads, WatchQuota } from '../../../contract/watch.ts';
import { isInForce } from '../../../model/class-displays.ts';
import { deviceDisplayName, isDeviceOnline } from '../../../model/displays.ts';
import { shoutQuotaText } from '../../../model/watch.ts';
import { useServiceClock } from '../use-service-clock.ts';
import { LiveView } from './LiveView.tsx';
import { PowerPolicySection } from './PowerPolicySection.tsx';
import { ShoutComposer } from './ShoutComposer.tsx';

export interface DisplayDeviceDetailProps {
  isOpen: boolean;
  device: WatchedDisplay;
  snapshot: WatchQuota | null;
  powerPolicy: PowerPolicy | null;
  liveFrame: WatchMedia | null;
  teacherName: string;
  liveView: boolean;
  /** Gives the video its picture. */
  liveVideoRef: RefCallback<HTMLVideoElement>;
  liveConnected: boolean;
  loading: boolean;
  busy: boolean;
  /** What is to be shouted. */
  content: string;
  notice: string;
  error: string;
  onContentChange(content: string): void;
  onRefresh(): void;
  onAction<Action extends WatchAction>(action: Action, payload: WatchPayloads[Action], label: string): void;
  onSavePowerPolicy(policy: PowerPolicy): Promise<boolean>;
  onLiveViewToggle(): void;
  onClose(): void;
}

const CLOCK_MS = 1_000;

/** One display, watched and steered. Begins afresh with each opening. */
export function DisplayDeviceDetail(props: DisplayDeviceDetailProps) {
  const { isOpen, busy, onClose } = props;
  const [isComposing, setComposing] = useState(false);
  const composer = useRef<HTMLTextAreaElement>(null);
  const now = useServiceClock(isOpen ? CLOCK_MS : null);

  const { device, snapshot, loading, notice, error, onAction } = props;
  const isOnline = isDeviceOnline(device.lastSeenAt, now) && isInForce(device, now);
  const canControl = snapshot !== null && !loading && isOnline;
  // The state is read every few seconds: the keyboard's focus must outlive it.
  const isOff = busy || !canControl;

  function compose() {
    setComposing(true);
    requestAnimationFrame(() => {
      composer.current?.focus();
      composer.current?.closest('section')?.scrollIntoView({ block: 'nearest' });
    });
  }

  return (
    <Dialog
      open={isOpen}
      leadsBack
      closeLabel="返回设备列表"
      title="设备详情"
      description={<span className="sr-only">查看和控制已授权的班级千里眼设备。</span>}
      busy={busy}
      onClose={onClose}
      footer={
        <div className="grid w-full grid-cols-4 gap-2 max-md:gap-1.5 max-md:[&>button]:px-0">
          <Button
            variant="secondary"
            paused={isOff}
            onClick={() => onAction('SHUTDOWN', { confirmed: true }, '关机设备')}
          >
            关机
          </Button>
          <Button
            variant="secondary"
            paused={isOff}
            onClick={() => onAction('RESTART', { confirmed: true }, '重启设备')}
          >
            重启
          </Button>
          <Button variant="secondary" paused={isOff} onClick={() => onAction('LOCK', {}, '锁定大屏')}>
            锁屏
          </Button>
          <Button paused={isOff} onClick={compose}>
            文字喊话
          </Button>
        </div>
      }
    >
      <p className="text-note">班级千里眼</p>
      <p className="font-semibold text-ink text-lead [overflow-wrap:anywhere]">
        {deviceDisplayName(device.label, device.id)}
      </p>
      {device.remark ? <p className="text-small">{device.remark}</p> : null}
      <div className="mt-3">
        <LiveView {...props} now={now} isOnline={isOnline} canControl={canControl} />
      </div>
      {error || notice ? (
        // In sight from every button that leads to it.
        <div className="sticky top-0 z-10 -mx-6 bg-sheet px-6 pt-2 text-small max-md:-mx-4 max-md:px-4">
          {error ? (
            <p role="alert" className="pb-1 text-bad">
              {error}
            </p>
          ) : null}
          {notice ? (
            <p role="status" className="pb-1 text-good">
              {notice}
            </p>
          ) : null}
        </div>
      ) : null}
      <ul className="mt-2 mb-4 text-note">
        <li>· 录像和自动照片只保存在教室大屏本机，教师端不能查看或下载</li>
        <li>· 实时查看由教师主动发起，通过实时服务传输画面，不生成云端录像</li>
      </ul>
      <PanelSection>
        <PowerPolicySection
          policy={props.powerPolicy}
          busy={busy}
          canControl={canControl}
          onSave={props.onSavePowerPolicy}
        />
      </PanelSection>
      {isComposing ? (
        <PanelSection label="发送消息">
          <ShoutComposer
            ref={composer}
            content={props.content}
            busy={busy}
            canSend={canControl && snapshot.shout.available}
            onChange={props.onContentChange}
            onSend={(payload) => onAction('SHOUT', payload, '喊话')}
          />
        </PanelSection>
      ) : null}
      {snapshot ? (
        <PanelSection label="设备控制额度">
          <div className="flex items-center gap-2">
            <div className="min-w-0 flex-1">
              <h3 className="font-semibold text-ink">远程喊话额度</h3>
              <p className="text-note">实时查看不会生成云端录像。</p>
            </div>
            <p className="text-small">
              喊话·今日 <span className="font-semibold text-ink text-lead">{shoutQuotaText(snapshot.shout)}</span>
            </p>
            <IconButton label="刷新" size="icon-sm" paused={busy || loading} onClick={props.onRefresh}>
              <RefreshCw />
            </IconButton>
          </div>
        </PanelSection>
      ) : null}
      <PanelSection label="更多控制">
        <h3 className="font-semibold text-ink">更多控制</h3>
        <div className="my-2 flex flex-wrap gap-2">
          <Button variant="secondary" size="sm" paused={isOff} onClick={() => onAction('UNLOCK', {}, '解除锁定')}>
            解除大屏锁定
          </Button>
          <Button
            variant="secondary"
            size="sm"
            paused={isOff}
            onClick={() => onAction('WINDOWS_LOCK', { confirmed: true }, 'Windows 锁定')}
          >
            Windows 锁定
          </Button>
          <Button
            variant="secondary"
            size="sm"
            paused={isOff}
            onClick={() => onAction('EXIT_APP', { confirmed: true }, '退出大屏')}
          >
            退出大屏
          </Button>
        </div>
        <p className="text-note">
          Windows 锁定会进入系统登录界面，需输入 Windows 账户解锁；课间遮罩仍可扫码解锁。退出大屏需要教师账号确认。
        </p>
      </PanelSection>
    </Dialog>
  );
}

function PanelSection({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <section aria-label={label} className="-mx-6 border-line border-t px-6 py-4 max-md:-mx-4 max-md:px-4">
      {children}
    </section>
  );
}
