import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { CadrePermissionsSection } from './CadrePermissionsSection.tsx';
import { ColleaguePermissionsSection } from './ColleaguePermissionsSection.tsx';
import { OrganizationPermissionsSection } from './OrganizationPermissionsSection.tsx';
import { ParentPermissionsSection } from './ParentPermissionsSection.tsx';

/** What colleagues, parents and student officers may see and do. The service decides who may change it. */
export function PermissionsPanel() {
  const { schoolContext } = useSession();
  return (
    <>
      {isDemoBuild || schoolContext?.organization.id ? <OrganizationPermissionsSection /> : null}
      <ColleaguePermissionsSection />
      <ParentPermissionsSection />
      <CadrePermissionsSection />
    </>
  );
}
