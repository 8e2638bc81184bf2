import { type BrowserStore, browserStore } from '#core/browser-store.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { isAssistantActing, writeRefusal } from '#core/request/assistant-writes.ts';
import { AccountContextChangedError } from '#core/request/errors.ts';
import { getSelectedAccountId, getSelectedRoleContextId } from '#core/request/request-context.ts';
import { withTimeLimit } from '#core/request/time-limit.ts';
import { type ContextScope, currentDataMode } from '#core/request/transport.ts';
import { isUndecided } from '#core/request/until-answered.ts';
import { sendUsageEvents, trackUsage, trackUsageFailure } from '#core/telemetry/usage-events.ts';
import { shanghaiDateOf, shanghaiToday } from '#core/time/school-dates.ts';
import { recordGrowthEvaluations } from '../../client/growth-ledger.ts';
import { listGrowthRules, saveGrowthRule } from '../../client/growth-rules.ts';
import { templateRuleKey } from '../../contract/growth-rules.ts';
import type { EvaluationRow } from '../../model/evaluation-rows.ts';
import { type GrowthDimensionKey, growthDimensionFromCategory } from '../../model/growth-dimensions.ts';

// In class nobody waits for the network: a tap is kept in this browser and sent from there, one student and rule at a
// time, until the service has it. The key of an item is its id, so that whatever is sent twice counts once.

export const EVALUATION_QUEUE_LIMIT = 200;
export const EVALUATION_MAX_ATTEMPTS = 8;
const EVERY_MS = 30_000;
/** A line that died without a word would hold up all that waits. */
const LONGEST_SILENCE_MS = 30_000;
/** A class praised at once makes more events than may wait to be sent. */
const COUNTED_TOGETHER = 25;

/** One evaluation of one student, with all that makes the rule if the class has none. */
export interface EvaluationQueueItem
  extends Pick<
    EvaluationRow,
    'ruleId' | 'code' | 'name' | 'category' | 'tone' | 'growthValueDelta' | 'beanDelta' | 'summaryTerm' | 'icon'
  > {
  /** Also the key under which it is sent. */
  id: string;
  queuedAt: string;
  /** How often the service has refused it. */
  attempts: number;
  classId: string;
  studentId: string;
  dimensionKey: GrowthDimensionKey | null;
  reason: string | null;
  /** Where the teacher worked when she tapped, and on which page; missing in items of earlier versions. */
  scope?: ContextScope;
  route?: string;
}

const queues = new Map<string, BrowserStore<EvaluationQueueItem[]>>();

/** What waits in this browser for one user, the oldest first. */
export function queueOf(owner: string): BrowserStore<EvaluationQueueItem[]> {
  const known = queues.get(owner);
  if (known) return known;
  const queue = browserStore(`kelvo.evaluation.queue.${owner}`, readItems);
  queues.set(owner, queue);
  return queue;
}

const readItems = (stored: unknown): EvaluationQueueItem[] =>
  Array.isArray(stored) ? stored.filter((item) => isRecord(item) && typeof item.id === 'string') : [];

let currentOwner = 'anon';
const currentQueue = () => queueOf(currentOwner);

/** Whose evaluations are queued and sent from now on. Those of others wait until they work here again. */
export function setEvaluationQueueOwner(owner: string | undefined): void {
  currentOwner = owner ?? 'anon';
}

export const isGivenUp = ({ attempts }: EvaluationQueueItem) => attempts >= EVALUATION_MAX_ATTEMPTS;

/** Takes the evaluation for all these students or for none; the answer says why none. */
export function enqueueEvaluation(classId: string, studentIds: readonly string[], row: EvaluationRow): string | null {
  const refusal = writeRefusal();
  if (refusal) return refusal;
  const { ruleId, code, name, category, dimensionKey, tone, growthValueDelta, beanDelta, summaryTerm, icon } = row;
  const rule = { ruleId, code, name, category, dimensionKey, tone, growthValueDelta, beanDelta, summaryTerm, icon };
  const accountId = getSelectedAccountId();
  const scope = accountId ? { accountId, roleContextId: getSelectedRoleContextId() } : undefined;
  const tapped = { scope, route: location.pathname, queuedAt: new Date().toISOString() };
  const shared = { ...rule, ...tapped, classId, reason: null, attempts: 0 };
  const items = studentIds.map((studentId) => ({ ...shared, id: randomUuidV4(), studentId }));

  let hasRoom = true;
  const isKept = currentQueue().change((stored) => {
    hasRoom = stored.length + items.length <= EVALUATION_QUEUE_LIMIT;
    return hasRoom ? [...stored, ...items] : stored;
  });
  if (!hasRoom) return `待上传的点评最多 ${EVALUATION_QUEUE_LIMIT} 条，请联网上传后再点评`;
  if (!isKept) return '浏览器存储空间不可用';
  void flushEvaluationQueue();
  return null;
}

/** Tries once more what was refused too often. */
export function retryGivenUp(): void {
  changeItems(currentQueue(), (item) => (isGivenUp(item) ? { ...item, attempts: 0 } : item));
  void flushEvaluationQueue();
}

export function discardGivenUp(): void {
  changeItems(currentQueue(), (item) => (isGivenUp(item) ? null : item));
}

/** `change` gives null for what goes. */
function changeItems(
  queue: BrowserStore<EvaluationQueueItem[]>,
  change: (item: EvaluationQueueItem) => EvaluationQueueItem | null,
) {
  queue.change((items) => {
    if (items.length === 0) return items;
    const left = items.map(change).filter((item) => item !== null);
    return left.length > 0 ? left : undefined;
  });
}

const passes = new Map<string, Promise<void>>();

/** Sends what waits. There is one pass at a time, and it begins after the call: the taps of a moment go together. */
export function flushEvaluationQueue(): Promise<void> {
  const owner = currentOwner;
  const running = passes.get(owner);
  if (running) return running;
  const pass = Promise.resolve()
    .then(() => sendWaiting(owner))
    .finally(() => passes.delete(owner));
  passes.set(owner, pass);
  return pass;
}

let isSyncing = false;

/** From the first call on, what waits is sent in the background of every page. */
export function startEvaluationQueueSync(): void {
  if (!isSyncing) {
    isSyncing = true;
    setInterval(flushEvaluationQueue, EVERY_MS);
    window.addEventListener('online', flushEvaluationQueue);
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'visible') void flushEvaluationQueue();
    });
  }
  void flushEvaluationQueue();
}

/** The ids of what was sent, since the browser may refuse to take it out of its storage. */
const sent = new Set<string>();

async function sendWaiting(owner: string): Promise<void> {
  const queue = queueOf(owner);
  const tried = new Set<string>();
  const ruleIds = new Map<string, Map<string, string>>();
  const mayGoOn = () =>
    owner === currentOwner && currentDataMode() === 'LIVE' && !isGuestPreview() && !isAssistantActing();
  while (mayGoOn() && tried.size < EVALUATION_QUEUE_LIMIT) {
    const item = queue.read().find((waiting) => !isGivenUp(waiting) && !tried.has(waiting.id));
    if (!item) return;
    tried.add(item.id);
    try {
      const sendOne = (signal: AbortSignal) => send(item, ruleIds, mayGoOn, signal);
      if (!sent.has(item.id)) await withTimeLimit(sendOne, LONGEST_SILENCE_MS);
      rememberSent(item.id);
      changeItems(queue, (stored) => (stored.id === item.id ? null : stored));
    } catch (error) {
      if (isUndecided(error)) return;
      changeItems(queue, (stored) => (stored.id === item.id ? { ...stored, attempts: stored.attempts + 1 } : stored));
    }
    if (tried.size % COUNTED_TOGETHER === 0) sendUsageEvents();
  }
}

function rememberSent(id: string) {
  sent.add(id);
  const [oldest = ''] = sent;
  if (sent.size > EVALUATION_QUEUE_LIMIT) sent.delete(oldest);
}

async function send(
  item: EvaluationQueueItem,
  ruleIds: Map<string, Map<string, string>>,
  mayGoOn: () => boolean,
  signal: AbortSignal,
): Promise<void> {
  const dimensionKey = item.dimensionKey ?? growthDimensionFromCategory(item.category);
  if (!dimensionKey) throw new Error('评价规则尚未映射五育维度');
  const growthRuleId = item.ruleId ?? (await findOrMakeRule({ ...item, dimensionKey }, ruleIds, mayGoOn, signal));
  if (!mayGoOn()) throw new AccountContextChangedError();
  const { classId, studentId, reason, queuedAt, route = location.pathname } = item;
  const isLate = shanghaiDateOf(queuedAt) < shanghaiToday();
  const batch = {
    ...{ classId, growthRuleId, studentIds: [studentId], targetMode: 'INDIVIDUAL' as const, targetReference: null },
    ...{ reason, ...(isLate && { occurredAt: queuedAt }) },
  };
  try {
    const { count } = await recordGrowthEvaluations(batch, item.id, item.scope, signal);
    if (count > 0 && mayGoOn()) trackUsage('behavior_point_recorded', { route });
  } catch (error) {
    trackUsageFailure('behavior_point_recorded', { route });
    throw error;
  }
}

interface RuleOfTag extends Omit<EvaluationRow, 'ruleId' | 'dimensionKey' | 'studentCount' | 'classCount'> {
  classId: string;
  dimensionKey: GrowthDimensionKey;
  scope?: ContextScope;
}

/** The class's rule for a tag, made when it has none. When the list can't be read, the service knows whether there is one. */
export async function findOrMakeRule(
  { classId, code, scope, ...item }: RuleOfTag,
  ruleIds = new Map<string, Map<string, string>>(),
  mayGoOn = () => true,
  signal?: AbortSignal,
): Promise<string> {
  const known =
    ruleIds.get(classId) ??
    new Map(
      (await listGrowthRules(classId, false, signal, scope).catch(() => [])).map((rule) => [
        rule.code.toLowerCase(),
        rule.id,
      ]),
    );
  ruleIds.set(classId, known);
  const found = known.get(code.toLowerCase());
  if (found) return found;
  if (!mayGoOn()) throw new AccountContextChangedError();
  const { name, growthValueDelta, beanDelta, dimensionKey, category, tone, summaryTerm, icon } = item;
  const draft = {
    ...{ classId, code, name, growthValueDelta, beanDelta, dimensionKey, category, tone, summaryTerm, icon },
    reason: '评价卡片自动创建默认评价规则',
  };
  const { id } = await saveGrowthRule(draft, templateRuleKey(classId, code), scope, signal);
  known.set(code.toLowerCase(), id);
  return id;
}
