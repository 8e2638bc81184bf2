/*
 * Runs the attribution script as a browser would, and checks what it keeps from one visit to the
 * next. `visit` opens a new tab, puts the script's globals in place, runs it and captures once;
 * handing the returned storage to the next `visit` makes that one a later visit in the same
 * browser.
 */
import { readFileSync } from 'node:fs';
import { runInThisContext } from 'node:vm';
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';

const script = readFileSync('site/assets/channel-attribution.js', 'utf8');

afterEach(() => void vi.unstubAllGlobals());

/** A visit in a browser that remembers the earlier ones. */
function visit(address: string, referrer: string, earlier?: Storage) {
  const { window } = openTab(address);
  // This must come after `openTab` and before the script runs, or the script would not find what
  // the earlier visit left.
  if (earlier) vi.stubGlobal('localStorage', earlier);
  vi.stubGlobal('document', { referrer });
  runInThisContext(script);
  const { KelvoChannelAttribution: attribution } = window as unknown as {
    KelvoChannelAttribution: { capture: () => void; getPending: () => unknown; clear: () => void };
  };
  attribution.capture();
  return { attribution, storage: earlier ?? window.localStorage };
}

test('the first way here and the latest are kept until they are handed over, whatever was visited between', () => {
  const { attribution, storage } = visit(
    '/workbench/?utm_source=wechat&name=secret',
    'https://mp.weixin.qq.com/s?id=1',
  );
  // Of the address only the source is kept, not `name`, and of the referrer only its host.
  const first = { source: 'wechat', referrer: 'mp.weixin.qq.com' };
  expect(attribution.getPending()).toEqual({ first });
  expect(visit('/workbench/', '', storage).attribution.getPending()).toEqual({ first });

  const invited = visit('/workbench/?ref=ABC123', 'http://tab.test/workbench/', storage).attribution;
  expect(invited.getPending()).toEqual({ first, latest: { referred: true } });
  invited.clear();
  // The page still has the address with `ref`, yet capturing it a second time must not bring back
  // a record that was handed over.
  invited.capture();
  expect(invited.getPending()).toBeNull();
});

test('the next visitor of a shared computer came in a way of their own', () => {
  const { attribution, storage } = visit('/workbench/?utm_source=wechat', '');
  attribution.clear();
  expect(visit('/workbench/?ref=ABC123', '', storage).attribution.getPending()).toEqual({ first: { referred: true } });
});
