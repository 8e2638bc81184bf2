import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { createAlertChannel, testAlertChannel, updateAlertChannel } from '../../../client/alerts-api.ts';
import { ALERT_PROVIDERS, type AlertChannel, isTested } from '../../../contract/alerts.ts';
import { AlertChannelDialog } from './AlertChannelDialog.tsx';
import type { AlertOperations } from './use-alert-operations.ts';

async function test(id: string) {
  if (!(await testAlertChannel(id))) throw new Error('渠道测试未通过，请检查机器人配置后重试');
}

export function ChannelList({ channels, operations }: { channels: AlertChannel[]; operations: AlertOperations }) {
  const [edited, setEdited] = useState<AlertChannel | 'new' | null>(null);
  const { isBusy, run, confirm } = operations;

  return (
    <Sheet aria-label="消息渠道">
      <SheetHead title="消息渠道">
        <Button variant="secondary" size="sm" paused={isBusy} onClick={() => setEdited('new')}>
          <Plus aria-hidden="true" />
          添加渠道
        </Button>
      </SheetHead>
      {channels.length === 0 ? (
        <p className="px-5 pb-5 text-small max-md:px-4">尚未添加渠道。添加后先测试连接，再启用渠道和告警规则。</p>
      ) : null}
      <ul className="divide-y divide-line border-line border-t empty:hidden">
        {channels.map((channel) => {
          const { id, name, provider, enabled } = channel;
          return (
            <li key={id} className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 py-3 max-md:px-4">
              <div className="min-w-60 flex-1">
                <p className="wrap-anywhere font-semibold text-ink">{name}</p>
                <p className="text-note">
                  {ALERT_PROVIDERS[provider]} · 凭据已加密 · {enabled ? '已启用' : '已停用'} ·{' '}
                  {isTested(channel) ? '测试通过' : '待测试'}
                </p>
              </div>
              <div className="flex flex-wrap gap-2">
                <Button variant="secondary" size="sm" paused={isBusy} onClick={() => setEdited(channel)}>
                  编辑
                </Button>
                <Button
                  variant="secondary"
                  size="sm"
                  paused={isBusy}
                  onClick={() => run(() => test(id), '渠道测试成功，请手动启用渠道。')}
                >
                  测试连接
                </Button>
                <Button
                  variant="secondary"
                  size="sm"
                  disabled={!(enabled || isTested(channel))}
                  paused={isBusy}
                  onClick={() =>
                    confirm({
                      action: 'platform.channels.update',
                      target: id,
                      run: (proofToken) => updateAlertChannel(id, { enabled: !enabled }, proofToken),
                    })
                  }
                >
                  {enabled ? '停用' : '启用'}
                </Button>
              </div>
            </li>
          );
        })}
      </ul>
      {edited ? (
        <AlertChannelDialog
          channel={edited === 'new' ? null : edited}
          onClose={() => setEdited(null)}
          onSubmit={(fields) => {
            setEdited(null);
            confirm(
              edited === 'new'
                ? {
                    action: 'platform.channels.create',
                    target: 'new',
                    run: (proofToken) => createAlertChannel(fields, proofToken),
                  }
                : {
                    action: 'platform.channels.update',
                    target: edited.id,
                    run: (proofToken) => updateAlertChannel(edited.id, fields, proofToken),
                  },
            );
          }}
        />
      ) : null}
    </Sheet>
  );
}
