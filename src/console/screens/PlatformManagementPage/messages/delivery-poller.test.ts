import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KelvoApiError } from '#core/request/errors.ts';
import type { AlertDeliveryList } from '../../../contract/alerts.ts';
import { deliveryPoller } from './delivery-poller.ts';

const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
const show = (visibilityState: 'visible' | 'hidden') => {
  Object.assign(page, { visibilityState }).dispatchEvent(new Event('visibilitychange'));
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', page);
  show('visible');
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('reads every 30 seconds while the page is seen, and drops what comes late', async () => {
  const told: string[] = [];
  const requests: {
    signal: AbortSignal;
    resolve: (list: AlertDeliveryList) => void;
    reject: (error: Error) => void;
  }[] = [];
  const read = (signal: AbortSignal) =>
    new Promise<AlertDeliveryList>((resolve, reject) => requests.push({ signal, resolve, reject }));
  const poller = deliveryPoller(read, ({ kind }) => told.push(kind));

  await vi.advanceTimersByTimeAsync(30_000);
  expect(requests.map(({ signal }) => signal.aborted)).toEqual([true, false]);
  requests[0]?.resolve({ items: [], total: 0 });
  requests[1]?.resolve({ items: [], total: 0 });
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toEqual(['loading', 'loading', 'read']);

  show('hidden');
  await vi.advanceTimersByTimeAsync(120_000);
  expect(requests).toHaveLength(2);
  show('visible');
  const refusal = (code: string) => new KelvoApiError({ code, message: '', requestId: null, details: null }, 403);
  requests[2]?.reject(refusal('CONSOLE_CLOSED'));
  await vi.advanceTimersByTimeAsync(30_000);
  requests[3]?.reject(refusal('FORBIDDEN'));
  await vi.advanceTimersByTimeAsync(0);
  expect(told.slice(3)).toEqual(['paused', 'loading', 'paused', 'loading', 'forbidden']);

  poller.stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests).toHaveLength(4);
});
