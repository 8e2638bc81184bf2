import { createContext, useCallback, useContext, useEffect, useMemo, useRef, useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { pressDone } from '#core/page/after-press.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { type DraftStep, runEnded, runStarted, type SeatingDraft } from '../../model/seating-draft.ts';

/** What all parts of the page work on: the draft of one class, and what is under way for it. */
export interface SeatingWorkbench {
  currentClass: ClassRecord;
  /** Whose preferences hold the settings; null for a guest. */
  ownerId: string | null;
  /** Whether a draft of hers may become the seats of the class. All others look and try. */
  mayApply: boolean;
  draft: SeatingDraft;
  /** The newest draft, also in a function that was made before. */
  latest(): SeatingDraft;
  take(step: DraftStep): void;
  /**
   * Ends the computation that runs and begins another. What `work` throws becomes the notice, or `failure` when it has no
   * words of its own.
   */
  compute(total: number, work: (run: Computation) => Promise<void>, failure: string): Promise<void>;
  /** Ends it without a word. */
  stopComputing(): void;
  /** Of each kind only the newest request counts: its signal ends with the next one, with `giveUp` and with the page. */
  begin(kind: RequestKind): AbortSignal;
  giveUp(kind: RequestKind): void;
}

type RequestKind = 'profile' | 'save';

export interface Computation {
  signal: AbortSignal;
  /** Does nothing once the computation was ended. */
  take(step: DraftStep): void;
}

const Workbench = createContext<SeatingWorkbench | null>(null);
export const SeatingWorkbenchProvider = Workbench.Provider;

export function useSeatingWorkbench(): SeatingWorkbench {
  const workbench = useContext(Workbench);
  if (!workbench) throw new Error('No seating page around this part');
  return workbench;
}

/** The workbench for the provider. `open` makes the first draft. */
export function useNewSeatingWorkbench(
  { currentClass, ownerId, mayApply }: Pick<SeatingWorkbench, 'currentClass' | 'ownerId' | 'mayApply'>,
  open: () => SeatingDraft,
): SeatingWorkbench {
  const [draft, setDraft] = useState(open);
  const newest = useRef(draft);
  const underWay = useRef(new Map<RequestKind | 'run', AbortController>());

  const latest = useCallback(() => newest.current, []);
  const take = useCallback((step: DraftStep) => {
    newest.current = step(newest.current);
    setDraft(newest.current);
  }, []);

  const giveUp = useCallback((kind: RequestKind | 'run') => underWay.current.get(kind)?.abort(), []);
  const begin = useCallback(
    (kind: RequestKind | 'run') => {
      giveUp(kind);
      const request = new AbortController();
      underWay.current.set(kind, request);
      return request.signal;
    },
    [giveUp],
  );

  const stopComputing = useCallback(() => {
    giveUp('run');
    if (newest.current.progress) take((present) => ({ ...present, progress: null }));
  }, [take, giveUp]);

  const compute = useCallback(
    async (total: number, work: (run: Computation) => Promise<void>, failure: string) => {
      const signal = begin('run');
      const takeIfCurrent = (step: DraftStep) => {
        if (!signal.aborted) take(step);
      };
      // The press that leaves a field may be meant for a button, which a running computation would disable before the
      // click.
      const press = pressDone();
      if (press) await press;
      if (signal.aborted) return;
      take(runStarted(total));
      try {
        await work({ signal, take: takeIfCurrent });
        takeIfCurrent((present) => ({ ...present, progress: null }));
      } catch (error) {
        if (!isAbortError(error)) takeIfCurrent(runEnded(messageOf(error, failure)));
      }
    },
    [take, begin],
  );

  useEffect(() => {
    const requests = underWay.current;
    return () => {
      for (const request of requests.values()) request.abort();
    };
  }, []);

  return useMemo(
    () => ({ currentClass, ownerId, mayApply, draft, latest, take, compute, stopComputing, begin, giveUp }),
    [currentClass, ownerId, mayApply, draft, latest, take, compute, stopComputing, begin, giveUp],
  );
}
