/*
 * Checks on a fake clock which toasts are held back as repeats.
 */
import { expect, test, vi } from 'vitest';
import { toastError, toastInfo, toastSuccess } from './toasts.tsx';

test('the same text shows once in three seconds, counted from when it was last seen', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const shown: number[] = [];
  for (let second = 0; second < 8; second++) {
    if (toastError('网络异常') !== '') shown.push(second);
    vi.advanceTimersByTime(1_000);
  }
  // A held-back repeat doesn't renew the record: shown at 0, the text is free again at 3 and 6.
  expect(shown).toEqual([0, 3, 6]);

  expect(toastSuccess('已保存')).not.toBe('');
  expect(toastError('已保存')).toBe('');
  expect(toastInfo('已保存')).not.toBe('');
  expect(toastInfo('已保存')).not.toBe('');
  vi.useRealTimers();
});
