import type { WeekParity } from '../contract.ts';

export const parityLabels: Record<WeekParity, string> = { ALL: '每周', ODD: '单周', EVEN: '双周' };
