/*
 * Checks that a shop write is sent until it is answered, with the same key, account and body,
 * across silence, reloads, an ended sign-in and a change of user. The tests play the service: they
 * take each request from `tab` and answer, refuse or break it off. `loadPage` gives fresh modules,
 * so what a write needs to go on must come from the tab's storage. `told` gathers what the shop
 * was given to say.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import type { ShopWrite } from './shop-writes.ts';

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses has to be hoisted
 * too.
 */
const { offerSignIn } = vi.hoisted(() => ({ offerSignIn: vi.fn() }));
vi.mock('#core/request/session-over.ts', () => ({ offerSignIn, keepPageForSignIn: () => false }));

const REDEMPTIONS = '/api/kelvo/v1/daily-work/redemptions';
/**
 * Two calls with the same student have equal content and count as one write; 'a' and 'b' are two.
 */
const redeem = (studentId: string): ShopWrite => ({
  call: 'redeemReward',
  args: ['class', studentId, 'kite'],
  about: '风筝',
  classId: 'class',
  className: '初二3班',
  failure: '兑换失败',
});

let tab: ReturnType<typeof openTab>;
let told: unknown[];
let shop: typeof import('./shop-writes.ts');
let connection: typeof import('#core/request/connection.ts');
let context: typeof import('#core/request/request-context.ts');

/** The page is loaded: what it had in memory is gone. */
async function loadPage() {
  vi.resetModules();
  // Imported together after the reset, they share one set of modules: the `connection` told here
  // is the one the shop listens to.
  [shop, connection, context] = await Promise.all([
    import('./shop-writes.ts'),
    import('#core/request/connection.ts'),
    import('#core/request/request-context.ts'),
  ]);
  shop.openShop(({ args }, refusal, isLate) => {
    // An entry reads like ['a', 'done', 'late']; 'late' means that the write had gone silent
    // before its answer.
    told.push([args[1], refusal ? 'refused' : 'done', ...(isLate ? ['late'] : [])]);
    return !refusal;
  });
}

beforeEach(async () => {
  tab = openTab();
  told = [];
  await loadPage();
  // The owner is part of the storage key, and the account becomes the scope kept with each write.
  context.claimContextOwner('teacher');
  context.storeSelectedAccount('school');
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * Takes the next redemption and picks out what must not differ when it is sent again.
 */
const sent = async () => {
  const request = await tab.request(REDEMPTIONS);
  const { headers, body } = request;
  const [key, account] = ['Idempotency-Key', 'X-Kelvo-Account-Context'].map((name) => headers.get(name));
  return { request, same: { key, account, body } };
};

test('a redemption without an answer is sent again as it was, wherever she has turned, until there is one', async () => {
  const onSilence = vi.fn();
  const pressed = shop.sendShopWrite(redeem('a'), onSilence);
  const first = await sent();
  first.request.breakOff();
  const second = await sent();
  second.request.answer('Bad gateway', { status: 502 });
  await vi.waitFor(() => expect(onSilence).toHaveBeenCalledOnce());
  // Joins the write under way: no request follows, and both promises get its one outcome.
  const pressedAgain = shop.sendShopWrite(redeem('a'), onSilence);
  // The third request must still carry the account of the press, not the one selected now.
  context.storeSelectedAccount('own');
  expect(tab.sent).toEqual([]);
  connection.tellServiceBack();
  const third = await sent();
  expect([second.same, third.same]).toEqual([first.same, first.same]);
  expect(told).toEqual([]);
  third.request.succeed({});
  expect(await Promise.all([pressed, pressedAgain])).toEqual([true, true]);
  expect(told).toEqual([['a', 'done', 'late']]);

  // The answer has ended the first write, so equal content now gets a new key.
  void shop.sendShopWrite(redeem('a'), onSilence);
  expect((await sent()).same.key).not.toBe(first.same.key);
});

test('after a reload it is sent on, and a refusal is told as one', async () => {
  void shop.sendShopWrite(redeem('a'), () => {});
  void shop.sendShopWrite(redeem('b'), () => {});
  const before = [await sent(), await sent()];
  await loadPage();
  const after = [await sent(), await sent()];
  expect(after.map(({ same }) => same)).toEqual(before.map(({ same }) => same));
  after[0]?.request.succeed({});
  after[1]?.request.refuse(409, 'INSUFFICIENT_BEANS');
  await vi.waitFor(() => expect(told).toHaveLength(2));
  expect(told).toEqual([
    ['a', 'done'],
    ['b', 'refused'],
  ]);
  // Both answers, the refusal too, took their writes out of storage, so this load finds nothing to
  // send.
  await loadPage();
  expect(tab.sent).toEqual([]);
});

test('where the sign-in has ended she is asked to sign in, once, and then it goes on', async () => {
  const onSilence = vi.fn();
  void shop.sendShopWrite(redeem('a'), onSilence);
  for (let tries = 1; tries <= 3; tries += 1) {
    (await sent()).request.refuse(401, 'UNAUTHENTICATED');
    // The first refusal is followed by another try unprompted; after the second and third,
    // `tellServiceBack` prompts the next.
    if (tries < 2) continue;
    await vi.waitFor(() => expect(onSilence).toHaveBeenCalledOnce());
    await new Promise(setImmediate);
    connection.tellServiceBack();
  }
  expect(offerSignIn).toHaveBeenCalledOnce();
  (await sent()).request.refuse(409, 'INSUFFICIENT_BEANS');
  await vi.waitFor(() => expect(told).toEqual([['a', 'refused', 'late']]));
});

test('what the service may have forgotten is not sent again, but told', async () => {
  void shop.sendShopWrite(redeem('a'), () => {});
  await sent();
  // Thirty days exceed the limit of 29, so the write is settled as refused before any request goes
  // out.
  vi.setSystemTime(Date.now() + 30 * 86_400_000);
  await loadPage();
  await vi.waitFor(() => expect(told).toEqual([['a', 'refused']]));
  expect(tab.sent).toEqual([]);
});

test('who signs in next in the same tab sends nothing of hers; she does when she is back', async () => {
  void shop.sendShopWrite(redeem('a'), () => {});
  const { request, same } = await sent();
  // Changed before the request breaks off, so that the retry finds another owner and stops,
  // leaving the write stored under 'teacher'.
  context.claimContextOwner('colleague');
  request.breakOff();
  await loadPage();
  await new Promise(setImmediate);
  expect([tab.sent, told]).toEqual([[], []]);
  context.claimContextOwner('teacher');
  await loadPage();
  expect((await sent()).same).toEqual(same);
});
