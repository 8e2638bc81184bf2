/*
 * Stacks the courseware storage figures above a privacy section with the analytics switch.
 */
import { SettingsSection } from '../SettingsSection.tsx';
import { AnalyticsOptOutRow } from './AnalyticsOptOutRow.tsx';
import { DataUsagePanel } from './DataUsagePanel.tsx';

export function DataSettingsPanel() {
  return (
    <>
      <DataUsagePanel />
      <SettingsSection title="隐私与体验">
        <AnalyticsOptOutRow />
      </SettingsSection>
    </>
  );
}
