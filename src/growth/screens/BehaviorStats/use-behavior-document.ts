import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useRef, useState } from 'react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { hasStatus, messageOf } from '#core/request/errors.ts';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import { useLoad } from '#core/request/load.tsx';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { toastError } from '#core/toasts.tsx';
import { useLatest } from '#core/use-latest.ts';
import { loadBehaviorStats, saveBehaviorStats } from '../../client/behavior-stats.ts';
import { readStoredStats } from '../../client/stored-behaviors.ts';
import {
  type BehaviorStatsResult,
  type BehaviorStatsState,
  type FollowUp,
  noBehaviorStats,
} from '../../contract/behavior-stats.ts';

type Typed = Record<string, Partial<Pick<FollowUp, 'measure' | 'note' | 'reviewDate' | 'updatedAt'>>>;

const withTyped = (state: BehaviorStatsState, typed: Typed): BehaviorStatsState => ({
  ...state,
  followups: state.followups.map((item) => (typed[item.id] ? { ...item, ...typed[item.id] } : item)),
});

/** What a class keeps of its behavior statistics, and the one way in which the page changes it. */
export function useBehaviorDocument(classId: string, [isSaving, setSaving]: [boolean, (isSaving: boolean) => void]) {
  const queries = useQueryClient();
  const key = ['growth', 'behavior-stats', classId];
  const load = useLoad(key, (signal) => loadBehaviorStats(classId, signal));
  const isReady = load.isSuccess && !load.isFetching;
  /** In the cards of the follow-ups, and not saved yet. It travels with whatever is saved next. */
  const [typed, setTyped] = useState<Typed>({});
  const state = useMemo(() => withTyped(load.data?.state ?? noBehaviorStats, typed), [load.data, typed]);

  const [said, setSaid] = useState<{ text: string } | null>(null);
  const say = (text: string) => setSaid({ text });
  const older = useOlderStats(classId, isReady && load.data?.version === 0);
  const [saves, setSaves] = useState(0);
  const isUnderWay = useRef(false);
  const [hasFailed, setFailed] = useState(false);
  const [keys] = useState(() => createIdempotencyKeeper());

  /** Gives what is stored by then, or nothing when it was refused: the page has said why. */
  async function persistBehaviorStats(
    change: (state: BehaviorStatsState) => BehaviorStatsState,
  ): Promise<BehaviorStatsState | null> {
    if (isGuestPreview()) requestGuestLogin();
    const current = queries.getQueryData<BehaviorStatsResult>(key);
    if (isGuestPreview() || !isReady || !current || isUnderWay.current) return null;
    isUnderWay.current = true;
    setSaving(true);
    const { version } = current;
    const next = change(withTyped(current.state, typed));
    try {
      const stored = await saveBehaviorStats(
        classId,
        next,
        version,
        keys.keyFor(JSON.stringify([classId, version, next])),
      );
      queries.setQueryData(key, stored);
      keys.forget();
      setTyped((now) => Object.fromEntries(Object.entries(now).filter(([id, fields]) => fields !== typed[id])));
      setSaves((count) => count + 1);
      setFailed(false);
      say('已同步到云端');
      return stored.state;
    } catch (error) {
      setFailed(true);
      const isStale = hasStatus(error, 409);
      if (isStale) await load.refetch();
      say(isStale ? '另一端已更新，请确认最新统计后重试' : messageOf(error, '云端保存失败，请重试'));
      return null;
    } finally {
      isUnderWay.current = false;
      setSaving(false);
    }
  }

  // What was typed is saved when its field is left, if need be after what is being saved already.
  const [isFieldLeft, setFieldLeft] = useState(false);
  const saveTyped = useLatest(async () => {
    const stored = await persistBehaviorStats((latest) => latest);
    // She pressed nothing, and may be on another page by now.
    if (!stored) toastError('刚填写的跟进内容没有保存，请在行为统计中重试');
  });
  const mustSaveTyped = isFieldLeft && isReady && !isSaving;
  const hasTyped = Object.keys(typed).length > 0;
  useEffect(() => {
    if (!mustSaveTyped) return;
    setFieldLeft(false);
    if (hasTyped) void saveTyped();
  }, [mustSaveTyped, hasTyped, saveTyped]);
  // On the way to another page the field is left, and so saved, unless that failed before.
  useUnsavedWork(hasTyped, undefined, !hasFailed);

  return {
    /** As it was read or saved last, with what is typed. */
    state,
    isRead: load.data !== undefined,
    isReading: load.isLoading,
    canWrite: isReady && !isSaving,
    isSaving,
    /** Counts up: forms begin anew with what is stored. */
    saves,
    persistBehaviorStats,
    type: (id: string, fields: Omit<Typed[string], 'updatedAt'>) =>
      setTyped({ ...typed, [id]: { ...typed[id], ...fields, updatedAt: new Date().toISOString() } }),
    leaveField: () => setFieldLeft(true),
    said,
    say,
    /** Why it can't be read stands there until it can, whatever is pressed meanwhile. */
    status: (load.isError ? undefined : (said?.text ?? older.problem)) ?? statusOf(load),
    readAgain: load.isError && !load.isFetching ? () => void load.refetch() : undefined,
    olderStats: older.stats,
  };
}

export type BehaviorDocument = ReturnType<typeof useBehaviorDocument>;

function statusOf({ isSuccess, isError, error }: { isSuccess: boolean; isError: boolean; error: unknown }): string {
  if (isError) return messageOf(error, '云端读取失败，请刷新重试');
  return isSuccess ? '云端已同步 · 姓名查看记录，“登记”填写行为观察' : '学生姓名查看记录，使用“登记”填写行为观察';
}

/** What this browser still keeps of a class that has saved nothing yet. */
function useOlderStats(classId: string, isWanted: boolean): { stats?: BehaviorStatsState | null; problem?: string } {
  const { session } = useSession();
  const ownerId = session && sessionOwnerId(session);
  return useMemo(() => {
    if (!isWanted || !ownerId) return {};
    try {
      return { stats: readStoredStats(classId, ownerId) };
    } catch {
      return { problem: '历史本地数据无法读取，原数据已保留' };
    }
  }, [classId, ownerId, isWanted]);
}
