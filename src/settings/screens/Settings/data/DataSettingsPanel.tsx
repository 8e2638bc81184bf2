import { ComingSettings } from '../RegistryRows.tsx';

export function DataSettingsPanel() {
  return <ComingSettings group="data" />;
}
