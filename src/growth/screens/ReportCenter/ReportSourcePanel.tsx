/*
 * Shows a panel in place of a report part that has no figures, worded by the reason for the gap.
 */
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { SourceGap } from './read-class-report.ts';

/** Says what the report lacks, in its place. */
export function ReportSourcePanel({ state, label, onRetry }: { state: SourceGap; label: string; onRetry: () => void }) {
  if (state === 'empty') return <StatusPanel compact title={`暂无${label}`} />;
  if (state === 'refused') return <StatusPanel compact tone="permission" title={`当前账号没有查看${label}的权限`} />;
  if (state === 'unsupported') {
    return (
      <StatusPanel compact title="历史周期暂不可查询" description="成长账本当前只提供今天、本周和本月的相对窗口。" />
    );
  }
  // Just `error` is left here. It is the one gap that a further reading may close, so it alone
  // gets the retry button.
  return (
    <StatusPanel
      compact
      tone="error"
      title={`${label}暂时不可用`}
      description="未用默认值补齐统计。"
      action={
        <Button variant="secondary" size="sm" onClick={onRetry}>
          重试
        </Button>
      }
    />
  );
}
