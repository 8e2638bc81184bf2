/*
 * Lists the organization settings of the registry as rows.
 */
import { listSettingsInGroup } from '#core/registries/settings-items.ts';
import { isSettingOpen, SettingActionRow, SettingPlaceholderRow } from '../RegistryRows.tsx';
import { SettingRows } from '../SettingRow.tsx';
import type { SettingsPanelProps } from '../settings-panels.tsx';

export function OrganizationPanel({ createOrganization }: SettingsPanelProps) {
  return (
    <SettingRows>
      {listSettingsInGroup('organization').map((item) => {
        // Tested before the general case because its action comes from the panel's props.
        if (item.id === 'organization.upgrade') {
          return <SettingActionRow key={item.id} item={item} action={{ label: '创建组织', run: createOrganization }} />;
        }
        // An item that isn't open yet gets a placeholder row in the same place.
        const Row = isSettingOpen(item) ? SettingActionRow : SettingPlaceholderRow;
        return <Row key={item.id} item={item} />;
      })}
    </SettingRows>
  );
}
