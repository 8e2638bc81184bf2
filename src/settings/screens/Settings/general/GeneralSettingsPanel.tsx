/*
 * Puts together the general settings page: a card pointing to the notification settings, two rows
 * for appearance and language whose selects are disabled, and the desktop panel if there is a
 * desktop bridge. The panel owns the two pieces of state and hands callbacks down. The card leads
 * to another settings group through showGroup, which the caller supplies.
 */
import { BellRing, X } from 'lucide-react';
import { useState } from 'react';
import { getDesktopBridge } from '#core/desktop/bridge.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import type { SettingsPanelProps } from '../settings-panels.tsx';
import { DesktopWorkbenchPanel } from './DesktopWorkbenchPanel.tsx';

export function GeneralSettingsPanel({ showGroup }: SettingsPanelProps) {
  // Kept in this component alone: a dismissed card is back when the panel is mounted anew.
  const [isGuided, setGuided] = useState(true);
  // Passed as an initialiser, so React calls it for the first render and keeps the result. The
  // desktop panel thus gets the same bridge object on each render, and its effects do not
  // subscribe again for a changed object.
  const [desktop] = useState(getDesktopBridge);
  return (
    <>
      <section aria-label="常规" className="pb-5">
        {isGuided ? <AlertGuide onOpen={() => showGroup('notifications')} onDismiss={() => setGuided(false)} /> : null}
        <SettingRows>
          <SettingRow label="外观" description="即将推出：暗色主题尚未完成适配，当前固定为浅色。">
            <Select aria-label="外观" disabled defaultValue="system">
              <option value="system">跟随系统</option>
              <option value="light">浅色</option>
              <option value="dark">深色</option>
            </Select>
          </SettingRow>
          <SettingRow label="语言" description="即将推出：当前仅提供简体中文。">
            <Select aria-label="语言" disabled defaultValue="zh-CN">
              <option value="zh-CN">简体中文</option>
            </Select>
          </SettingRow>
        </SettingRows>
      </section>
      {desktop ? <DesktopWorkbenchPanel desktop={desktop} /> : null}
    </>
  );
}

/**
 * Holds no state: closing it is up to the parent, and following its button does not dismiss it.
 */
function AlertGuide({ onOpen, onDismiss }: { onOpen: () => void; onDismiss: () => void }) {
  return (
    <div className="relative mb-2 flex flex-wrap items-center gap-x-4 gap-y-3 rounded-sheet bg-sunken py-3 pr-12 pl-4">
      <BellRing aria-hidden="true" className="size-5 text-primary max-sm:hidden" />
      <div className="min-w-0 flex-1 basis-60">
        <p className="font-semibold text-ink">接入告警通知</p>
        <p className="text-note">配置 Webhook 后，系统维护与异常告警将推送到你的飞书/企业微信群。</p>
      </div>
      <Button variant="secondary" size="sm" onClick={onOpen}>
        前往通知设置
      </Button>
      <IconButton label="关闭引导卡片" size="icon-sm" onClick={onDismiss} className="absolute top-2 right-2">
        <X />
      </IconButton>
    </div>
  );
}
