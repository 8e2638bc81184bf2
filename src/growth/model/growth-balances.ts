/** 'growth' or 'beans'; the highest first, equal ones as they stood. */
export function sortBalances<Balance extends { growthValueBalance: number; beanBalance: number }>(
  balances: readonly Balance[],
  by: 'growth' | 'beans',
): Balance[] {
  const balanceOf = (balance: Balance) => (by === 'growth' ? balance.growthValueBalance : balance.beanBalance);
  return [...balances].sort((a, b) => balanceOf(b) - balanceOf(a));
}
