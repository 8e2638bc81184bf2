// Amounts are in fen. Points are a currency of their own and never converted.

export interface RevenueDay {
  date: string;
  /**
   * In fen, 1250 stands for 12.50 yuan. Divide by 100 only for display, so that sums stay whole
   * numbers.
   */
  paidAmountFen: number;
  paidOrders: number;
  pointsSpent: number;
  pointsOrders: number;
}

export interface RevenueSummary {
  windowDays: number;
  generatedAt: string;
  lifetime: { paidAmountFen: number; paidOrders: number; payingUsers: number; pointsSpent: number };
  /**
   * The same four figures as a day, so a field added to `RevenueDay` is required here as well.
   */
  window: Omit<RevenueDay, 'date'>;
  conversion: { createdInWindow: number; paidOfThose: number };
  /**
   * Keys are open strings, so a status that is looked up may be absent.
   */
  byStatus: Record<string, number>;
  daily: RevenueDay[];
  byPackage: { code: string; name: string; paidAmountFen: number; paidOrders: number }[];
}

export interface RevenueDetail {
  totals: { paidOrders: number; paidAmountFen: number; payingUsers: number };
  orders: {
    outTradeNo: string;
    packageCode: string;
    packageName: string;
    userId: number;
    paidAt: string;
    amountFen: number;
  }[];
}
