import { useRef } from 'react';
import type { ViewerToken, WatchedDisplay } from '../../../contract/displays.ts';
import type { DisplayDeviceDetailProps } from './DisplayDeviceDetail.tsx';

interface WatchSurroundings {
  /** As last read: a display is online by what stands there. */
  displays: readonly ViewerToken[];
  /** A link is being made, or a display revoked. */
  isLinkBusy: boolean;
}

export interface RemoteWatchController {
  /** A command runs, or the policy is being saved. */
  busy: boolean;
  open(display: WatchedDisplay): void;
  close(): void;
  /** Everything that the panel takes; give it `device.id` as its key. */
  detail: DisplayDeviceDetailProps;
}

const nothing = () => {};

/** Remote watch of one display of the console: what is known of it, its live view and its commands. */
export function useRemoteWatchController(_surroundings: WatchSurroundings): RemoteWatchController {
  const liveVideoRef = useRef<HTMLVideoElement>(null);
  return {
    busy: false,
    open: nothing,
    close: nothing,
    detail: {
      device: null,
      snapshot: null,
      powerPolicy: null,
      liveFrame: null,
      teacherName: '',
      liveView: false,
      liveVideoRef,
      liveConnected: false,
      loading: false,
      busy: false,
      content: '',
      notice: '',
      error: '',
      onContentChange: nothing,
      onRefresh: nothing,
      onAction: nothing,
      onSavePowerPolicy: nothing,
      onLiveViewToggle: nothing,
      onClose: nothing,
    },
  };
}
