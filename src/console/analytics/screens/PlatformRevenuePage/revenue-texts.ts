const orderStatusLabels: Record<string, string> = {
  CREATED: '已创建',
  PREPAY_READY: '待支付',
  PAID: '已支付',
  CLOSED: '已关闭',
  FAILED: '失败',
};

export const orderStatusLabel = (status: string) => orderStatusLabels[status] ?? status;

/** In whole percent. It multiplies first: 29 of 200 are 15%, though 29 / 200 is a little less than 0.145. */
export const conversionText = ({ createdInWindow, paidOfThose }: { createdInWindow: number; paidOfThose: number }) =>
  createdInWindow === 0 ? '—' : `${Math.round((paidOfThose * 100) / createdInWindow)}%`;
