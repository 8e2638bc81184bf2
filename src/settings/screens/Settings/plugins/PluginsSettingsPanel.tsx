/*
 * Arranges the calendar sources, the organization subscriptions and the plugin market as tabs. The
 * setting that the settings state points to decides the first tab; after that the user's clicks
 * do.
 */
import { useState } from 'react';
import { Tabs } from '#core/kit/Tabs.tsx';
import { useSettingsState } from '#shell/navigation/use-settings-link.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import type { SettingsPanelProps } from '../settings-panels.tsx';
import { CalendarSourcesPanel } from './CalendarSourcesPanel.tsx';
import { OrgManagedSettingsPanel } from './OrgManagedSettingsPanel.tsx';

const tabs = [
  { value: 'calendarSubscriptions', label: '日历订阅' },
  { value: 'orgSettingsSubscription', label: '组织设置订阅' },
  { value: 'market', label: '插件市场' },
] as const;
type Tab = (typeof tabs)[number]['value'];

/**
 * Settings not listed here, or no setting at all, open the calendar tab.
 */
const tabsOfSettings: Record<string, Tab> = {
  'plugins.org-settings-subscription': 'orgSettingsSubscription',
  'plugins.market': 'market',
};

export function PluginsSettingsPanel({ ownerId }: SettingsPanelProps) {
  const { activeSettingId = '' } = useSettingsState();
  // The initial value is read on mount only, so a later change of the active setting does not move
  // the tab.
  const [activeTab, setActiveTab] = useState(tabsOfSettings[activeSettingId] ?? 'calendarSubscriptions');
  // Only the active panel is mounted; leaving a tab discards its unsaved state.
  const panels = {
    calendarSubscriptions: <CalendarSourcesPanel ownerId={ownerId} />,
    orgSettingsSubscription: <OrgManagedSettingsPanel ownerId={ownerId} />,
    market: (
      <SettingsSection
        title="插件市场"
        description="插件中心尚未开放。后续将在这里提供可安装的扩展能力，例如课堂小工具、通知渠道与第三方集成。"
      />
    ),
  };
  return (
    <>
      <Tabs
        id="plugins"
        ariaLabel="插件与订阅"
        tabs={tabs}
        value={activeTab}
        onChange={setActiveTab}
        className="mb-4"
      />
      <div id={`plugins-panel-${activeTab}`} role="tabpanel" aria-labelledby={`plugins-tab-${activeTab}`}>
        {panels[activeTab]}
      </div>
    </>
  );
}
