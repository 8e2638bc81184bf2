import { ComingSettings } from '../RegistryRows.tsx';

export function PluginsSettingsPanel() {
  return <ComingSettings group="plugins" />;
}
