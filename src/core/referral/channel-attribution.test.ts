import { readFileSync } from 'node:fs';
import { runInThisContext } from 'node:vm';
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';

const script = readFileSync('public/channel-attribution.js', 'utf8');

afterEach(() => void vi.unstubAllGlobals());

/** A visit in a browser that remembers the earlier ones. */
function visit(address: string, referrer: string, earlier?: Storage) {
  const { window } = openTab(address);
  if (earlier) vi.stubGlobal('localStorage', earlier);
  vi.stubGlobal('document', { referrer });
  runInThisContext(script);
  const { KelvoChannelAttribution: attribution } = window as unknown as {
    KelvoChannelAttribution: { capture: () => void; getPending: () => unknown; clear: () => void };
  };
  attribution.capture();
  return { attribution, storage: earlier ?? window.localStorage };
}

test('the first way here is kept, the latest beside it, and each is handed over once', () => {
  const { attribution, storage } = visit(
    '/workbench/?utm_source=wechat&name=secret',
    'https://mp.weixin.qq.com/s?id=1',
  );
  const first = { source: 'wechat', referrer: 'mp.weixin.qq.com' };
  expect(attribution.getPending()).toEqual({ first });
  attribution.clear();
  expect(visit('/workbench/', '', storage).attribution.getPending()).toBeNull();

  const invited = visit('/workbench/?ref=ABC123', 'http://tab.test/workbench/', storage).attribution;
  invited.capture();
  expect(invited.getPending()).toEqual({ first, latest: { referred: true } });
});
