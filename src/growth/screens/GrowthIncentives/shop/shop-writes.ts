import { useSyncExternalStore } from 'react';
import { createClosingQuestion } from '#core/page/unsaved-work.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { askSilently } from '#core/request/data-client.ts';
import { getContextOwner, getSelectedAccountId, getSelectedRoleContextId } from '#core/request/request-context.ts';
import type { ContextScope } from '#core/request/transport.ts';
import { untilAnswered } from '#core/request/until-answered.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import {
  applyRewardScheme,
  cancelRedemption,
  createClassReward,
  redeemReward,
  saveRewardScheme,
} from '../../../client/class-shop.ts';
import { describeGrowthError } from '../../../model/growth-errors.ts';

// What the shop does moves 星粒 or makes something new. It must happen once, and whether it has, the service's answer alone
// says. So each write is kept in this tab, with its key and for its class, and is sent until it is answered, also after a
// reload.

const WRITES = { createClassReward, redeemReward, cancelRedemption, saveRewardScheme, applyRewardScheme };
type Writes = typeof WRITES;

/** What a write says when it is done, when it was refused without words, and when the class could not be read after it. */
export interface WriteWords {
  done?: string;
  failure: string;
  unread?: string;
}

/** A call of the client as text. `about` names it once she may be busy with something else. */
export type ShopCall = WriteWords & { about: string } & {
    [Name in keyof Writes]: { call: Name; args: Parameters<Writes[Name]> };
  }[keyof Writes];

export type ShopWrite = ShopCall & { classId: string; className: string };

/** The service knows a key for thirty days: after that it would do once more what it has done. */
const LONGEST_WAIT_MS = 29 * 86_400_000;

interface WaitingWrite {
  key: string;
  pressedAt: number;
  /** Where the teacher worked when she pressed. */
  scope: ContextScope | undefined;
  write: ShopWrite;
}

const storageKey = () => `kelvo.shop-writes.${getContextOwner()}`;

function readWaiting(): WaitingWrite[] {
  try {
    return JSON.parse(sessionStorage.getItem(storageKey()) ?? '[]');
  } catch {
    return [];
  }
}

function keepWaiting(waiting: readonly WaitingWrite[]): void {
  try {
    if (waiting.length > 0) sessionStorage.setItem(storageKey(), JSON.stringify(waiting));
    else sessionStorage.removeItem(storageKey());
  } catch {
    // Then a reload ends it.
  }
}

/** Says what became of a write; true when it was done. */
type Tell = (write: ShopWrite, refusal?: unknown, isLate?: boolean) => boolean | Promise<boolean>;

/** For whoever has turned to another class or page meanwhile. */
export function tellElsewhere({ className, about, done, failure }: ShopWrite, refusal?: unknown): boolean {
  if (refusal !== undefined) toastError(`${className}，${about}：${describeGrowthError(refusal, failure)}`);
  else if (done) toastSuccess(`${className}：${done.replace('当前班级', '本班')}`);
  return refusal === undefined;
}

let tell: Tell = tellElsewhere;

/** From now on the shop that is shown says it. What waited when the page was loaded anew is sent again. Answers how to end it. */
export function openShop(tellHere: Tell): () => void {
  tell = tellHere;
  for (const waiting of readWaiting()) if (!underWay.has(waiting.key)) void follow(waiting, () => {});
  return () => {
    if (tell === tellHere) tell = tellElsewhere;
  };
}

/** What is being sent, by its key. */
const underWay = new Map<string, { write: ShopWrite; outcome: Promise<boolean> }>();

const contentOf = ({ call, args, classId }: ShopWrite) => JSON.stringify([call, args, classId]);

/** Pressed again before it is answered, it is the same write. `onSilence` is called when the answer may take long. */
export function sendShopWrite(write: ShopWrite, onSilence: () => void): Promise<boolean> {
  const same = [...underWay.values()].find((one) => contentOf(one.write) === contentOf(write));
  if (same) {
    onSilence();
    return same.outcome;
  }
  const accountId = getSelectedAccountId();
  const scope = accountId ? { accountId, roleContextId: getSelectedRoleContextId() } : undefined;
  const begun = { key: randomUuidV4(), pressedAt: Date.now(), scope, write };
  keepWaiting([...readWaiting(), begun]);
  return follow(begun, onSilence);
}

/** What has got no answer within the usual time. */
const silent = new Map<string, ShopWrite>();
const listeners = new Set<() => void>();
/** A reload loses nothing, but the tab may be closed for good. */
const askAtClosing = createClosingQuestion();

function silenceChanged() {
  askAtClosing(silent.size > 0);
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Whether something that was pressed in this class still waits for its answer. */
export const useIsUnanswered = (classId: string): boolean =>
  useSyncExternalStore(subscribe, () => [...silent.values()].some((write) => write.classId === classId));

function follow({ key, pressedAt, scope, write }: WaitingWrite, onSilence: () => void): Promise<boolean> {
  const owner = getContextOwner();
  const isHers = () => getContextOwner() === owner;
  function mayGoOn() {
    if (Date.now() - pressedAt > LONGEST_WAIT_MS) throw new Error('很久没有收到回复，请核对是否已完成');
    return isHers();
  }
  const { call, args } = write;
  const send = (signal: AbortSignal) =>
    (WRITES[call] as (...all: unknown[]) => Promise<void>)(...args, key, scope, askSilently(signal));

  function settle(refusal?: unknown) {
    if (!isHers()) return false; // it waits until she signs in again
    keepWaiting(readWaiting().filter((waiting) => waiting.key !== key));
    return tell(write, refusal, silent.has(key));
  }

  const answer = untilAnswered(
    send,
    () => {
      silent.set(key, write);
      silenceChanged();
      onSilence();
    },
    mayGoOn,
  );
  const outcome = answer
    .then(() => settle(), settle)
    .finally(() => {
      underWay.delete(key);
      if (silent.delete(key)) silenceChanged();
    });
  underWay.set(key, { write, outcome });
  return outcome;
}
