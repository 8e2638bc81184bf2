import { browserStore } from '#core/browser-store.ts';
import { isRecord } from '#core/is-record.ts';
import { isSameValue } from '#core/merge-changes.ts';
import { writeRefusal } from '#core/request/assistant-writes.ts';
import { messageOf } from '#core/request/errors.ts';
import type { SeatingRuleMemory as SyncedRuleMemory } from '#shell/preferences/model/seating-rules.ts';
import { mergeSettings } from '../model/merge-settings.ts';
import { type SeatingRuleMemory, toSeatingRuleMemoryRecord } from '../model/rule-memory.ts';
import { changeAccountSettings, readAccountSettings } from './account-settings.ts';
import { changeSeatingRuleMemory, readSeatingRuleMemory } from './rule-memory.ts';

interface Keeper {
  classId: string;
  /** Null for a guest: the browser alone remembers then. */
  ownerId: string | null;
  /** The settings with which the page began. */
  opened: SeatingRuleMemory;
  /** Null when the account has everything again. */
  onWarning(warning: string | null): void;
}

const FAILED = '本机设置已保存，但云端同步失败：';

/**
 * Remembers a page's settings of a class: in the browser at once, and in the account, which hears only what was changed here.
 * A change that did not get there, because the tab was closed or the network broken, goes there when the class is opened
 * again.
 */
export function createSettingsKeeper({ classId, ownerId, opened, onWarning }: Keeper) {
  const unsent = browserStore(`kelvo:seating-rules-unsent:${ownerId}:${classId}`, (stored) =>
    isRecord(stored) ? (stored as unknown as SyncedRuleMemory) : undefined,
  );
  let known = opened;
  /** What the account last had of this page's settings; undefined when it does not know the class. */
  let inAccount: SyncedRuleMemory | undefined = unsent.read() ?? toSeatingRuleMemoryRecord(opened);
  let isAccountRead = false;
  let isSending = false;

  async function send(): Promise<void> {
    if (!ownerId || !isAccountRead || isSending) return;
    isSending = true;
    try {
      for (;;) {
        const [before, now] = [inAccount, toSeatingRuleMemoryRecord(known)];
        if (isSameValue(before, now)) break;
        onWarning(null);
        await changeAccountSettings(ownerId, classId, (stored) => mergeSettings(before ?? now, now, stored));
        inAccount = now;
      }
      unsent.change(() => undefined);
    } catch (error) {
      onWarning(FAILED + messageOf(error, '请检查网络后重试。'));
    } finally {
      isSending = false;
    }
  }

  return {
    /** After each change on the page. */
    remember(settings: SeatingRuleMemory): void {
      if (JSON.stringify(settings) === JSON.stringify(known)) return;
      const before = known;
      known = settings;
      if (writeRefusal()) {
        // What the assistant has set off stays on the page alone: to the account it is nothing new.
        inAccount &&= mergeSettings(toSeatingRuleMemoryRecord(before), toSeatingRuleMemoryRecord(settings), inAccount);
        return;
      }
      changeSeatingRuleMemory(classId, (stored) => mergeSettings(before, settings, stored));
      if (ownerId) unsent.change(() => inAccount);
      void send();
    },

    /** What the account has of the class, with what it has not heard of yet. Undefined when there is nothing to take over. */
    async readAccount(signal: AbortSignal): Promise<SyncedRuleMemory | undefined> {
      if (!ownerId) return undefined;
      const stored = await readAccountSettings(ownerId, classId, signal).catch(() => null);
      if (signal.aborted || stored === null) return undefined;
      if (stored) return mergeSettings(inAccount as SyncedRuleMemory, toSeatingRuleMemoryRecord(known), stored);
      if (readSeatingRuleMemory(classId)) inAccount = undefined;
      return undefined;
    },

    /** The page has taken over what the account had, and looks like this now. */
    adopt(settings: SeatingRuleMemory): void {
      changeSeatingRuleMemory(classId, () => settings);
      known = settings;
      if (!unsent.read()) inAccount = toSeatingRuleMemoryRecord(settings);
    },

    /** From now on changes go to the account. Before it was read they could not know what they would meet there. */
    beginSending(): void {
      isAccountRead = true;
      void send();
    },
    retry: send,
  };
}
