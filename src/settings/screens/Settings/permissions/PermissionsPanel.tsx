import { ComingSettings } from '../RegistryRows.tsx';

export function PermissionsPanel() {
  return <ComingSettings group="permissions" />;
}
