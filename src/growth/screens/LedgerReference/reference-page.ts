/*
 * Holds what the shell and its views have in common: their props, fixed labels, a title for each
 * view and a small summing helper.
 */
import type { LedgerReferenceAction, LedgerReferenceState, ReferenceView } from '../../model/ledger-reference.ts';

/** What a view draws, and how it changes it. */
export interface ReferenceViewProps {
  state: LedgerReferenceState;
  /**
   * The sole way for a view to change the shared state; the state prop itself is to be read, not
   * altered.
   */
  send: (action: LedgerReferenceAction) => void;
}

export const CLASS_LABEL = '物理三班';
export const TERM_LABEL = '2026 春季学期';

export const viewTitles: Record<ReferenceView, string> = {
  home: '课堂行为工作台',
  roster: '学生与班级',
  evaluation: '快速评价',
  attendance: '课堂考勤',
  assignments: '作业跟踪',
  grades: '成绩管理',
  seating: '座位管理',
  tools: '课堂工具',
  insights: '班级概览',
  profile: '参考设置',
};

/**
 * Starts from 0, so an empty list gives 0 instead of throwing. Items yielding 2 and 3 give 0 + 2 +
 * 3 = 5.
 */
export const sumOf = <Item>(items: readonly Item[], numberOf: (item: Item) => number): number =>
  items.reduce((sum, item) => sum + numberOf(item), 0);
