/*
 * Follows a teacher's seating settings from a page into browser storage and the account, with a
 * running test service behind a stubbed fetch. openPage makes a page with a keeper of its own, so
 * two of them can act as two computers or as one tab after another. A page sends once beginSending
 * is called, and what it remembers reaches the account some time later, which is why the tests
 * wait with settled before they go on.
 */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import { refuseWrites } from '#core/request/assistant-writes.ts';
import { buildTeacher } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import { runTestService } from '#service/testing.ts';
import type { CustomSeatRule } from '#shell/preferences/model/seating-rules.ts';
import type { SeatingRuleMemory } from '../model/rule-memory.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS } from '../model/strategy-tables.ts';
import { applyTemplateElsewhere, readAccountSettings } from './account-settings.ts';
import { readSeatingRuleMemory } from './rule-memory.ts';
import { createSettingsKeeper } from './settings-keeper.ts';

/**
 * The stub below passes requests on to this one; looked up later, it would find itself.
 */
const realFetch = globalThis.fetch;
const service = runTestService();
const classId = randomUUID();
let ownerId: string;
let isOffline: boolean;

beforeEach(async () => {
  const teacher = await buildTeacher(service.db);
  ownerId = String(teacher.userId);
  isOffline = false;
  openTab();
  vi.stubGlobal('fetch', async (path: string, init: RequestInit = {}) => {
    if (isOffline) throw new TypeError('Failed to fetch');
    const headers = new Headers(init.headers);
    headers.set('Cookie', teacher.cookie);
    return realFetch(new URL(path, service.origin), { ...init, headers });
  });
  // Vitest runs a function returned from beforeEach as clean-up after the test.
  return () => vi.unstubAllGlobals();
});

const rule = (id: string): CustomSeatRule => ({
  id,
  subject: { kind: 'class', ids: [] },
  condition: { kind: 'staggered-rows', parameters: {} },
  strength: 'preferred',
});
const rules = (...ids: string[]): SeatingRuleMemory => ({ customRules: ids.map(rule) });
const ids = (settings?: { customRules?: CustomSeatRule[] }) => settings?.customRules?.map(({ id }) => id).join(' ');
const inAccount = async (ofClass = classId) => ids(await readAccountSettings(ownerId, ofClass));
/**
 * Tries again until the assertion inside stops throwing, for at most five seconds, since the
 * account is written after remember was called.
 */
const settled = (condition: () => Promise<unknown>) => vi.waitFor(condition, { timeout: 5000 });

/** A page of the class, on this computer or another: another one remembers nothing. */
function openPage({ remembers = {} as SeatingRuleMemory } = {}) {
  const warnings: (string | null)[] = [];
  const keeper = createSettingsKeeper({ classId, ownerId, opened: remembers, onWarning: (one) => warnings.push(one) });
  return { ...keeper, warnings, read: () => keeper.readAccount(new AbortController().signal) };
}

test('whoever acts before the account has answered takes nothing from it', async () => {
  const morning = openPage();
  morning.beginSending();
  morning.remember(rules('a', 'b'));
  await settled(async () => expect(await inAccount()).toBe('a b'));

  window.localStorage.clear(); // another computer
  const other = openPage();
  other.remember(rules('c'));
  await other.read(); // she has touched the page: nothing is taken over
  other.beginSending();
  // Her page had not taken over a and b, so their absence from its list is no deletion: c is added
  // to what the account has.
  await settled(async () => expect(await inAccount()).toBe('c a b'));

  // This page last knew 'a b', so leaving out a is a deletion, while c, which it never had, stays.
  morning.remember(rules('b'));
  await settled(async () => expect(await inAccount()).toBe('b c'));
});

test('what the assistant changes is neither stored nor sent later with what the teacher changes', async () => {
  const page = openPage();
  page.beginSending();
  page.remember(rules('a'));
  await settled(async () => expect(await inAccount()).toBe('a'));

  // What is remembered from here until allowWrites is called counts as the assistant's.
  const allowWrites = refuseWrites(() => {});
  page.remember(rules('a', 'assistant'));
  allowWrites();
  expect(ids(readSeatingRuleMemory(classId))).toBe('a');
  // The page's list still contains the assistant's rule when the teacher adds b. Just the
  // difference she made is stored and sent, so 'assistant' stays out of both places.
  page.remember(rules('a', 'assistant', 'b'));
  await settled(async () => expect(await inAccount()).toBe('a b'));
  expect(ids(readSeatingRuleMemory(classId))).toBe('a b');
});

test('a change made right before the tab was closed is there the next time', async () => {
  const first = openPage();
  first.beginSending();
  first.remember(rules('a'));
  await settled(async () => expect(await inAccount()).toBe('a'));

  // This page never begins to send, so 'late' reaches the browser alone, as when a tab closes too
  // early.
  openPage({ remembers: rules('a') }).remember(rules('a', 'late'));
  const again = openPage({ remembers: readSeatingRuleMemory(classId) });
  // The account still has just a. The late rule comes from what the browser held at opening, and
  // has to survive the read.
  const taken = await again.read();
  expect(ids(taken)).toBe('a late');
  again.adopt(rules('a', 'late'));
  again.beginSending();
  await settled(async () => expect(await inAccount()).toBe('a late'));
});

test('without a network the browser remembers, the teacher is told, and all of it is sent later', async () => {
  const page = openPage();
  page.beginSending();
  isOffline = true;
  page.remember(rules('a'));
  await settled(async () => expect(page.warnings.at(-1)).toMatch(/^本机设置已保存，但云端同步失败：/));
  expect(ids(readSeatingRuleMemory(classId))).toBe('a');
  isOffline = false;
  // Nothing new is remembered here: retry sends what failed before, and a null then takes the
  // warning back.
  await page.retry();
  expect(page.warnings.at(-1)).toBeNull();
  expect(await inAccount()).toBe('a');
});

test('what the account would shorten is not sent', async () => {
  const page = openPage();
  page.beginSending();
  // 101 rules are over the limit. None of them is sent, rather than a shortened list, so the
  // account has no rules at all.
  page.remember(rules(...Array.from({ length: 101 }, (_, index) => `rule-${index}`)));
  await settled(async () => expect(page.warnings.at(-1)).toMatch(/班级的自定义规则超出安全保存上限/));
  expect(await inAccount()).toBeUndefined();
});

test('a template for another class replaces its rules and nothing else', async () => {
  const page = openPage();
  page.beginSending();
  page.remember({ ...rules('a'), fixedSeats: { s1: 'R1C1' } });
  await settled(async () => expect(await inAccount()).toBe('a'));
  // Leaves the account as the one place from which the fixed seat can come back.
  window.localStorage.clear();
  const algorithmRules = { ...DEFAULT_SEATING_RULES, gender: true };
  const algorithmWeights = { ...DEFAULT_STRATEGY_WEIGHTS };
  await applyTemplateElsewhere(ownerId, classId, { algorithmRules, algorithmWeights, customRules: [rule('b')] });
  expect(await readAccountSettings(ownerId, classId)).toMatchObject({
    fixedSeats: { s1: 'R1C1' },
    algorithmRules: { gender: true },
    customRules: [{ id: 'b' }],
  });
});

test('a template for a class that nobody has opened leaves its aisles as usual', async () => {
  const [algorithmRules, algorithmWeights] = [{ ...DEFAULT_SEATING_RULES }, { ...DEFAULT_STRATEGY_WEIGHTS }];
  await applyTemplateElsewhere(ownerId, classId, { algorithmRules, algorithmWeights, customRules: [] });
  // Neither the template nor a page has given any aisles here, so 4 and 8 are the defaults.
  expect(await readAccountSettings(ownerId, classId)).toMatchObject({ aisleAfterColumns: [4, 8] });
});
