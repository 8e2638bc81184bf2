import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { mergeChanges } from '#core/merge-changes.ts';
import { fetchAlertSettings, updateAlertRule } from '../../../client/alerts-api.ts';
import type { AlertRule, AlertRuleFields, AlertSettings } from '../../../contract/alerts.ts';
import { AlertRuleDialog } from './AlertRuleDialog.tsx';
import type { AlertOperations } from './use-alert-operations.ts';

const titles = { js: 'JS 分析告警', api: '接口告警' };

const fieldsOf = ({ channel_id, enabled, threshold, error_rate }: AlertRule): AlertRuleFields => ({
  channelId: channel_id,
  enabled,
  threshold,
  errorRate: Number(error_rate),
});

/** What another operator has changed of the rule since it was opened stays. */
async function saveRule(opened: AlertRule, fields: AlertRuleFields, proofToken: string) {
  const { rules } = await fetchAlertSettings();
  const stored = rules.find(({ kind }) => kind === opened.kind) ?? opened;
  return updateAlertRule(opened.kind, mergeChanges(fieldsOf(opened), fields, fieldsOf(stored)), proofToken);
}

export function AlertRules({
  settings: { rules, channels },
  operations,
}: {
  settings: AlertSettings;
  operations: AlertOperations;
}) {
  const [edited, setEdited] = useState<AlertRule | null>(null);
  return (
    <Sheet aria-label="自动告警">
      <SheetHead title="自动告警" />
      <ul className="divide-y divide-line border-line border-y">
        {rules.map((rule) => {
          const { kind, enabled, threshold, error_rate, channel_id } = rule;
          const channel = channels.find(({ id }) => id === channel_id);
          return (
            <li key={kind} className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 py-3 max-md:px-4">
              <div className="min-w-60 flex-1">
                <p className="font-semibold text-ink">
                  {titles[kind]} · {enabled ? '已启用' : '已关闭'}
                </p>
                <p className="text-note">
                  5 分钟内错误 ≥ {threshold} 次{kind === 'api' ? `，且 5xx 占比 ≥ ${error_rate}%` : ''} ·{' '}
                  {channel?.name ?? '未绑定渠道'}
                  {enabled && channel && !channel.enabled ? '（渠道已停用，暂不发送）' : ''}
                </p>
              </div>
              <Button variant="secondary" size="sm" paused={operations.isBusy} onClick={() => setEdited(rule)}>
                配置规则
              </Button>
            </li>
          );
        })}
      </ul>
      <p className="px-5 py-3 text-ink-3 text-note max-md:px-4">
        全局数据诊断、微信公众号推送待后续接入。服务器完全宕机不在此告警能力范围内。
      </p>
      {edited ? (
        <AlertRuleDialog
          rule={edited}
          channels={channels}
          onClose={() => setEdited(null)}
          onSubmit={(fields) => {
            setEdited(null);
            operations.confirm({
              action: 'platform.rules.update',
              target: edited.kind,
              run: (proofToken) => saveRule(edited, fields, proofToken),
            });
          }}
        />
      ) : null}
    </Sheet>
  );
}
