import type { RefObject } from 'react';
import type { WatchedDisplay } from '../../../contract/displays.ts';
import type { PowerPolicy } from '../../../contract/power-policy.ts';
import type { WatchAction, WatchMedia, WatchPayloads, WatchQuota } from '../../../contract/watch.ts';

export interface DisplayDeviceDetailProps {
  /** Null closes the dialog. */
  device: WatchedDisplay | null;
  snapshot: WatchQuota | null;
  powerPolicy: PowerPolicy | null;
  liveFrame: WatchMedia | null;
  teacherName: string;
  liveView: boolean;
  liveVideoRef: RefObject<HTMLVideoElement | null>;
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
  onSavePowerPolicy(policy: PowerPolicy): void;
  onLiveViewToggle(): void;
  onClose(): void;
}

export function DisplayDeviceDetail(_props: DisplayDeviceDetailProps) {
  return null;
}
