import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { AlertChannelFields } from '../../../client/alerts-api.ts';
import { ALERT_PROVIDERS, type AlertChannel, type AlertProvider, ROBOT_ADDRESSES } from '../../../contract/alerts.ts';

/** Masked as a password is, and yet none that a browser should keep. */
const secretField = { type: 'password', autoComplete: 'new-password', spellCheck: false } as const;

const otherOf: Record<AlertProvider, AlertProvider> = { feishu: 'wecom', wecom: 'feishu' };

export function AlertChannelDialog({
  channel,
  onClose,
  onSubmit,
}: {
  /** null: a new one. */
  channel: AlertChannel | null;
  onClose: () => void;
  onSubmit: (fields: AlertChannelFields) => void;
}) {
  const [name, setName] = useState(channel?.name ?? '');
  const [provider, setProvider] = useState<AlertProvider>(channel?.provider ?? 'feishu');
  const [address, setAddress] = useState('');
  const [signingSecret, setSigningSecret] = useState('');
  const [isChecked, setChecked] = useState(false);
  const url = address.trim();
  const needsAddress = provider !== channel?.provider;
  const other = otherOf[provider];
  const problem =
    needsAddress && !url
      ? '请填写机器人地址'
      : url.startsWith(ROBOT_ADDRESSES[other])
        ? `这是${ALERT_PROVIDERS[other]}机器人的地址，请先改选机器人类型`
        : undefined;

  function submit() {
    setChecked(true);
    if (!name.trim() || problem) return;
    onSubmit({ name: name.trim(), ...(url && { provider, url, signingSecret }) });
  }

  return (
    <Dialog
      open
      title={channel ? '编辑消息渠道' : '添加消息渠道'}
      description="地址与签名密钥加密保存，不会回显。更换地址后需要重新测试和启用。"
      onClose={onClose}
      onSubmit={submit}
      cancellable
      footer={
        <Button type="submit" disabled={!name.trim()}>
          验证并保存
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="渠道名称" required>
          <TextInput maxLength={80} value={name} onChange={(event) => setName(event.target.value)} />
        </Field>
        <Field label="机器人类型">
          <Select value={provider} onChange={(event) => setProvider(event.target.value as AlertProvider)}>
            {Object.entries(ALERT_PROVIDERS).map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <Field
          label="Webhook 地址"
          required={needsAddress}
          hint={channel && needsAddress && '更换机器人类型后，需要填写新机器人的地址。'}
          error={isChecked ? problem : undefined}
        >
          <TextInput
            {...secretField}
            maxLength={500}
            placeholder={channel && !needsAddress ? '已配置 · 留空保持不变' : '官方机器人 HTTPS 地址'}
            value={address}
            onChange={(event) => setAddress(event.target.value)}
          />
        </Field>
        {provider === 'feishu' ? (
          <Field label="签名密钥（可选）" hint="如机器人开启签名校验，请随新地址一并填写。">
            <TextInput
              {...secretField}
              maxLength={200}
              disabled={channel !== null && !url}
              value={signingSecret}
              onChange={(event) => setSigningSecret(event.target.value)}
            />
          </Field>
        ) : null}
      </div>
    </Dialog>
  );
}
