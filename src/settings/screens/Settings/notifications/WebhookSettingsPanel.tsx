import { ComingSettings } from '../RegistryRows.tsx';

export function WebhookSettingsPanel() {
  return <ComingSettings group="notifications" />;
}
