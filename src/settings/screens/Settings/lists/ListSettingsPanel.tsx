import { ComingSettings } from '../RegistryRows.tsx';

export function ListSettingsPanel() {
  return <ComingSettings group="lists" />;
}
