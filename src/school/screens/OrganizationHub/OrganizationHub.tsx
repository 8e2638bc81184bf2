import { HubFrame } from '#core/kit/HubFrame.tsx';
import { lazy } from '#core/lazy.tsx';
import { OrganizationConsole } from '../OrganizationConsole/OrganizationConsole.tsx';

const DomainPreview = lazy(async () => (await import('#shell/stand-ins/DomainPreview.tsx')).default);

const VIEWS = [
  { value: 'organization', label: '组织' },
  { value: 'approvals', label: '审批迁移' },
];

/** The console beside what is still to come. Both read `?view=`: what names no view here names a section there. */
export default function OrganizationHub() {
  return (
    <HubFrame
      title="组织管理"
      description="组织资料与审批迁移统一入口；权限语义仍由 allowedActions 决定。"
      views={VIEWS}
    >
      {(view) => (view === 'approvals' ? <DomainPreview routeId="admin.approvals" /> : <OrganizationConsole />)}
    </HubFrame>
  );
}
