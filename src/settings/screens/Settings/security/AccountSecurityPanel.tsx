import { ComingSettings } from '../RegistryRows.tsx';

export function AccountSecurityPanel() {
  return <ComingSettings group="account-security" />;
}
