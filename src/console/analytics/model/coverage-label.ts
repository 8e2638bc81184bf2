/** How much of what is shown was collected. */
export function coverageLabel(coverage: string): string {
  if (coverage === 'COMPLETE') return '数据完整';
  return coverage === 'PARTIAL' ? '部分覆盖' : '持续采集中';
}
