import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { type AlertChannel, type AlertRule, type AlertRuleFields, isTested } from '../../../contract/alerts.ts';

/** Whole steps from `least` to `most`. */
const isWithin = (text: string, step: number, least: number, most: number) => {
  const steps = Number(text) / step;
  return text !== '' && Math.abs(steps - Math.round(steps)) < 1e-6 && Number(text) >= least && Number(text) <= most;
};

export function AlertRuleDialog({
  rule,
  channels,
  onClose,
  onSubmit,
}: {
  rule: AlertRule;
  channels: AlertChannel[];
  onClose: () => void;
  onSubmit: (fields: AlertRuleFields) => void;
}) {
  const [channelId, setChannelId] = useState(rule.channel_id ?? '');
  const [enabled, setEnabled] = useState(rule.enabled);
  const [threshold, setThreshold] = useState(String(rule.threshold));
  const [errorRate, setErrorRate] = useState(String(Number(rule.error_rate)));
  const [isChecked, setChecked] = useState(false);

  const eligible = channels.filter((channel) => channel.enabled && isTested(channel));
  const isReady = eligible.some(({ id }) => id === channelId);
  const problems = {
    threshold: isWithin(threshold, 1, 1, 1_000_000) ? undefined : '请填写 1 到 1000000 的整数',
    errorRate: isWithin(errorRate, 0.1, 0.1, 100) ? undefined : '请填写 0.1 到 100，最多一位小数',
  };

  function submit() {
    setChecked(true);
    if (problems.threshold || problems.errorRate || (enabled && !isReady)) return;
    onSubmit({
      channelId: isReady ? channelId : null,
      enabled,
      threshold: Number(threshold),
      errorRate: Number(errorRate),
    });
  }

  return (
    <Dialog
      open
      title={`${rule.kind === 'js' ? 'JS' : 'API'} 错误告警规则`}
      description="统计最近 5 个完整分钟。持续异常最多每 30 分钟通知一次，恢复后通知一次。"
      onClose={onClose}
      onSubmit={submit}
      cancellable
      footer={
        <Button type="submit" disabled={enabled && !isReady}>
          验证并保存
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="发送渠道">
          <Select value={isReady ? channelId : ''} onChange={(event) => setChannelId(event.target.value)}>
            <option value="">请选择已测试并启用的渠道</option>
            {eligible.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </Select>
        </Field>
        <Field label="错误次数至少" required error={isChecked ? problems.threshold : undefined}>
          <TextInput
            type="number"
            min={1}
            max={1_000_000}
            step={1}
            value={threshold}
            onChange={(event) => setThreshold(event.target.value)}
          />
        </Field>
        {rule.kind === 'api' ? (
          <Field label="并且 5xx 占比至少（%）" required error={isChecked ? problems.errorRate : undefined}>
            <TextInput
              type="number"
              min={0.1}
              max={100}
              step={0.1}
              value={errorRate}
              onChange={(event) => setErrorRate(event.target.value)}
            />
          </Field>
        ) : null}
        <Checkbox checked={enabled} onChange={(event) => setEnabled(event.target.checked)}>
          启用自动告警
        </Checkbox>
      </div>
    </Dialog>
  );
}
