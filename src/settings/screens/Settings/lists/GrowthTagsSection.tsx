/*
 * Shows a title, a notice and ComingPill in place of tags; it reads and stores nothing.
 */
import { ComingPill } from '../RegistryRows.tsx';
import { SettingsSection } from '../SettingsSection.tsx';

export function GrowthTagsSection({ id }: { id: string }) {
  return (
    <SettingsSection
      id={id}
      title="成长标签"
      description="成长记录标签管理尚未接入后端，敬请期待。"
      actions={<ComingPill />}
    />
  );
}
