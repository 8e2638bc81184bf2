import { useState } from 'react';
import { messageOf } from '#core/request/errors.ts';

type SaveState = { kind: 'idle' | 'saving' | 'saved' } | { kind: 'error'; message: string };

const texts = { idle: '', saving: '保存中…', saved: '已保存' };

/** What the last save of a section came to. */
export function useSaveState() {
  const [state, setState] = useState<SaveState>({ kind: 'idle' });
  return {
    state,
    forget: () => setState({ kind: 'idle' }),
    refuse: (message: string) => setState({ kind: 'error', message }),
    async save(steps: () => Promise<void>, fallback: string) {
      setState({ kind: 'saving' });
      try {
        await steps();
        setState({ kind: 'saved' });
      } catch (error) {
        setState({ kind: 'error', message: messageOf(error, fallback) });
      }
    },
  };
}

export function SaveStateBadge({ state }: { state: SaveState }) {
  const isError = state.kind === 'error';
  return (
    <span role="status" className={isError ? 'text-bad text-small' : 'text-ink-3 text-note'}>
      {isError ? state.message : texts[state.kind]}
    </span>
  );
}
