import { useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { ErrorBoundary } from '#core/kit/ErrorBoundary.tsx';
import { lazy } from '#core/lazy.tsx';
import { listSettingsGroups } from '#core/registries/settings-items.ts';
import { setSelectedClassId } from '#core/request/request-context.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { useSettingsState } from '#shell/navigation/use-settings-link.ts';
import { GroupList } from './GroupList.tsx';
import { SettingsRegistryRows } from './RegistryRows.tsx';
import { SettingsWindow } from './SettingsWindow.tsx';
import { settingsPanels } from './settings-panels.tsx';

const CreateOrganizationDialog = lazy(
  async () => (await import('./organization/CreateOrganizationDialog.tsx')).CreateOrganizationDialog,
);

/** All settings in one window, over the page that they were called from. */
export default function SettingsDialog() {
  const { session } = useSession();
  const { pathname, search, hash } = useLocation();
  const navigate = useNavigate();
  const state = useSettingsState();
  const [groups] = useState(listSettingsGroups);
  const [activeId, setActiveId] = useShownGroup(state.activeGroupId);
  const [creating, setCreating] = useState(state.openCreateOrganization === true);
  const [openedToCreate] = useState(creating);
  const active = groups.find(({ id }) => id === activeId) ?? groups[0];
  const Panel = settingsPanels[active?.id ?? '']?.Panel;

  // Who goes back or loads the page again is not asked to create a school once more.
  useEffect(() => {
    if (!state.openCreateOrganization) return;
    navigate({ pathname, search, hash }, { replace: true, state: { ...state, openCreateOrganization: false } });
  }, [state, pathname, search, hash, navigate]);

  useEffect(() => keepPageClass, []);

  const close = () => (state.backgroundLocation ? navigate(-1) : navigate('/'));

  if (!active) return null;
  return (
    <SettingsWindow onClose={close}>
      <GroupList activeId={active.id} onChange={setActiveId} />
      <div
        key={active.id}
        id={`settings-panel-${active.id}`}
        role="tabpanel"
        aria-labelledby={`settings-tab-${active.id}`}
        className="min-h-0 min-w-0 flex-1 overflow-y-auto overscroll-contain px-4 pb-4 [--top-bar:0px] lg:px-6 lg:pb-6 lg:[--top-bar:3.25rem]"
      >
        <h2 className="z-10 -ml-1 bg-sheet pt-4 pr-10 pl-1 font-semibold text-dialog text-ink lg:sticky lg:top-0 lg:pt-6 lg:pb-0.5">
          {active.label}
        </h2>
        <p className="mb-4 text-small">按功能集中管理个人设置；未接入项目只显示占位状态。</p>
        <ErrorBoundary>
          <div>
            {Panel ? (
              <Panel
                ownerId={session ? sessionOwnerId(session) : null}
                showGroup={setActiveId}
                createOrganization={() => setCreating(true)}
              />
            ) : (
              <SettingsRegistryRows group={active.id} onClose={close} />
            )}
          </div>
        </ErrorBoundary>
      </div>
      {creating ? (
        <CreateOrganizationDialog
          open
          onOpenChange={setCreating}
          onDismiss={openedToCreate ? close : undefined}
          onCreated={async (id) => (await import('./organization/enter-organization.ts')).enterOrganization(id)}
        />
      ) : null}
    </SettingsWindow>
  );
}

/** The settings may have looked at other classes: a page that names its class in the address goes on with that one. */
function keepPageClass(): void {
  const classId = new URLSearchParams(window.location.search).get('classId');
  if (classId) setSelectedClassId(classId);
}

/** The group that was chosen last: in the list, or by a link that names one. */
function useShownGroup(asked: string | undefined) {
  const { key } = useLocation();
  const [chosen, setChosen] = useState({ id: asked ?? 'account-security', key });
  const activeId = chosen.key === key ? chosen.id : (asked ?? chosen.id);
  return [activeId, (id: string) => setChosen({ id, key })] as const;
}
