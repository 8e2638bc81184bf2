import { ComingSettings } from '../RegistryRows.tsx';

export function AssignmentSettingsPanel() {
  return <ComingSettings group="assignments" />;
}
