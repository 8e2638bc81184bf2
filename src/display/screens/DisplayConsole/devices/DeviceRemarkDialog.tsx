export interface DeviceRemarkDialogProps {
  name: string;
  value: string;
  busy: boolean;
  error: string;
  onChange(remark: string): void;
  onClose(): void;
  onSave(): void;
}

export function DeviceRemarkDialog(_props: DeviceRemarkDialogProps) {
  return null;
}
