import { ComingSettings } from '../RegistryRows.tsx';

export function TeachingSettingsPanel() {
  return <ComingSettings group="teaching" />;
}
