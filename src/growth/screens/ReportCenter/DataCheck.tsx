/*
 * Sums up in one line how complete the report is, and offers a new read when a source is missing.
 */
import { Button } from '#core/kit/Button.tsx';
import type { ReportPage } from './use-class-report.ts';

/** Whether the report says all there is to say. */
export function DataCheck({ page }: { page: ReportPage }) {
  // Refused sources do not count here: they get a sentence but no retry button.
  const isIncomplete = page.missing.length > 0;
  return (
    <div role="status" className="flex min-h-control min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-1 text-small">
      <span className="font-semibold text-ink">数据核对</span>
      <span className={isIncomplete ? 'text-bad' : undefined}>
        {isIncomplete && '⚠ '}
        {verdictOn(page)}
      </span>
      {isIncomplete && (
        <Button variant="secondary" size="sm" onClick={page.readAgain}>
          重新读取
        </Button>
      )}
    </div>
  );
}

/**
 * The first case that applies wins, so a missing source hides a refused one, and both hide the
 * unsupported growth ledger. The test for a report must come first, as a later case reads
 * `report.growth`.
 */
function verdictOn({ report, missing, refused, hasData }: ReportPage): string {
  if (!report) return '正在读取数据…';
  if (missing.length > 0) return `尚未读到：${missing.join('、')}。刷新后再打印，避免报告缺项。`;
  if (refused.length > 0) return `当前账号没有权限查看：${refused.join('、')}，报告会注明这一缺口。`;
  if (report.growth.state === 'unsupported') return '历史成长账本暂不可查询，报告会注明这一缺口。';
  return hasData ? '已加载可用数据。考勤异常按已提交场次计数。' : '当前周期没有可生成报告的记录。';
}
