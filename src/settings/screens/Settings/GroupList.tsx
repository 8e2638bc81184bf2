import { useEffect } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Leaf } from '#core/kit/Leaf.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { listSettingsGroups } from '#core/registries/settings-items.ts';
import { settingsPanels } from './settings-panels.tsx';

const preload = (id: string) => void settingsPanels[id]?.Panel.preload().catch(() => undefined);

/** The groups: beside the panel, or above it where there is no room. */
export function GroupList({ activeId, onChange }: { activeId: string; onChange: (id: string) => void }) {
  const groups = listSettingsGroups().map(({ id, label }) => ({ id, label, Icon: settingsPanels[id]?.icon }));
  useEffect(() => {
    document.getElementById(`settings-tab-${activeId}`)?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }, [activeId]);
  return (
    <>
      <div className="lg:hidden">
        <p className="px-4 pt-3.5 pb-1 font-semibold text-dialog text-ink">设置</p>
        <Tabs
          id="settings"
          ariaLabel="设置导航"
          value={activeId}
          onChange={onChange}
          onPoint={preload}
          className="px-4"
          tabs={groups.map(({ id, label, Icon }) => ({
            value: id,
            label: (
              <>
                {Icon ? <Icon aria-hidden="true" /> : null}
                {label}
              </>
            ),
          }))}
        />
      </div>
      <div className="w-50 shrink-0 overflow-y-auto border-line border-r bg-canvas px-3 py-6 max-lg:hidden">
        <p className="mb-3 px-2.5 font-semibold text-dialog text-ink">设置</p>
        <nav aria-label="设置导航" className="flex flex-col gap-0.5">
          {groups.map(({ id, label, Icon }) => (
            <button
              key={id}
              type="button"
              aria-current={id === activeId ? 'page' : undefined}
              onPointerEnter={() => preload(id)}
              onFocus={() => preload(id)}
              onClick={() => onChange(id)}
              className={classNames(
                'flex h-8.5 items-center gap-2.5 rounded-control px-2.5 text-left text-body transition-colors',
                id === activeId ? 'bg-primary-soft font-semibold text-primary' : 'hover:bg-sunken hover:text-ink',
              )}
            >
              {Icon ? <Icon aria-hidden="true" /> : null}
              {label}
              {id === activeId ? <Leaf className="ml-auto size-2.5" /> : null}
            </button>
          ))}
        </nav>
      </div>
    </>
  );
}
