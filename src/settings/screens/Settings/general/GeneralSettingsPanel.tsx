import { ComingSettings } from '../RegistryRows.tsx';

export function GeneralSettingsPanel() {
  return <ComingSettings group="general" />;
}
