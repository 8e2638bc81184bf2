import { OrganizationConsole } from '../OrganizationConsole/OrganizationConsole.tsx';

/** The console on its own: here members are appointed and removed. */
export default function Organization() {
  return <OrganizationConsole />;
}
