import type { LiveSessionGrant } from '../contract/watch.ts';

export interface LiveVideoEvents {
  /** The display's picture has come, to be shown by a `<video>`. */
  onStream(stream: MediaStream): void;
  /** The connection is gone; not told when it was left. */
  onEnd(): void;
}

/**
 * Joins a display's live video: from browser to browser, over nobody else's computer. Resolves once it is connected,
 * rejects when no connection comes about or `signal` aborts.
 */
export async function joinLiveVideo(
  _grant: LiveSessionGrant,
  _events: LiveVideoEvents,
  _signal: AbortSignal,
): Promise<{ leave(): void }> {
  throw new Error('暂时无法连接实时画面');
}
