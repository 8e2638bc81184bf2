import { ComingSettings } from '../RegistryRows.tsx';

export function DateTimeSettingsPanel() {
  return <ComingSettings group="datetime" />;
}
