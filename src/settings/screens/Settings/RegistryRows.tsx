import { LockKeyhole } from 'lucide-react';
import { Link } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { type RouteStatus, routeStatusLabel } from '#core/registries/routes.ts';
import { listSettingsInGroup, type SettingsItem } from '#core/registries/settings-items.ts';
import { SettingRow, SettingRows } from './SettingRow.tsx';

/** A setting that leads somewhere, or does something itself. */
export function SettingActionRow({
  item,
  action,
}: {
  item: SettingsItem;
  action?: { label?: string; run: () => void };
}) {
  return (
    <SettingRow label={item.label} description={item.note}>
      {action ? (
        <Button variant="secondary" size="sm" onClick={action.run}>
          {action.label ?? '打开'}
        </Button>
      ) : (
        <Link to={item.href ?? '/settings'} className={buttonLook('secondary', 'sm')}>
          打开
        </Link>
      )}
    </SettingRow>
  );
}

/** In place of the control of what can't be used yet. */
export function ComingPill({ status = 'PLACEHOLDER' }: { status?: RouteStatus }) {
  return (
    <span
      aria-disabled="true"
      className="inline-flex h-small items-center gap-1.5 rounded-full border border-line bg-sunken px-3 text-ink-3 text-small"
    >
      <LockKeyhole aria-hidden="true" className="size-3.5" />
      {routeStatusLabel(status === 'LIVE' ? 'PLACEHOLDER' : status)}
    </span>
  );
}

/** A setting still to come. */
export function SettingPlaceholderRow({ item }: { item: Pick<SettingsItem, 'label' | 'note' | 'status'> }) {
  return (
    <SettingRow label={item.label} description={item.note}>
      <ComingPill status={item.status} />
    </SettingRow>
  );
}

export const isSettingOpen = ({ status }: SettingsItem): boolean => status === 'LIVE' || status === 'BETA';

/** A group without a panel of its own. */
export function SettingsRegistryRows({ group, onClose }: { group: string; onClose: () => void }) {
  const items = listSettingsInGroup(group);
  return (
    <>
      <SettingRows>
        {items.map((item) =>
          isSettingOpen(item) ? (
            <SettingActionRow key={item.id} item={item} />
          ) : (
            <SettingPlaceholderRow key={item.id} item={item} />
          ),
        )}
      </SettingRows>
      {items.some((item) => item.status === 'PLACEHOLDER') ? (
        <p className="mt-3 text-ink-3 text-note">
          未接入项目只保留占位，不会读取或写入虚构数据。
          <button type="button" onClick={onClose} className="text-primary underline">
            返回当前页面
          </button>
        </p>
      ) : null}
    </>
  );
}
