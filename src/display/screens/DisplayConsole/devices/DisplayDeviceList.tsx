import type { DisplayDevice } from '../../../contract/displays.ts';

export interface DisplayDeviceListProps {
  devices: readonly DisplayDevice[];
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

export function DisplayDeviceList(_props: DisplayDeviceListProps) {
  return null;
}
