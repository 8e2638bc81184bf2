import { randomUuidV4 } from '#core/random-uuid.ts';
import { messageOf } from '#core/request/errors.ts';
import { withTimeLimit } from '#core/request/time-limit.ts';
import { sendWatchAction, startLiveSession, stopLiveSession } from '../../../client/announcements-api.ts';

const ASK_MS = 8_000;
/** By then a display has sent its picture. */
const FRAME_DUE_MS = 5_500;

interface FrameEvents {
  onAccepted(): void;
  onRefused(message: string): void;
  /** The picture can be read now. */
  onFrameDue(): void;
}

/** Asks the display for a picture, at once and again and again, until `signal` aborts. */
export function askForFrames(deviceId: string, events: FrameEvents, signal: AbortSignal): void {
  let due: ReturnType<typeof setTimeout> | undefined;
  async function ask() {
    try {
      const send = (limited: AbortSignal) => sendWatchAction(deviceId, 'LIVE_FRAME', {}, randomUuidV4(), limited);
      await withTimeLimit(send, ASK_MS, signal);
      if (signal.aborted) return;
      events.onAccepted();
      clearTimeout(due);
      due = setTimeout(events.onFrameDue, FRAME_DUE_MS);
    } catch (error) {
      if (!signal.aborted) events.onRefused(messageOf(error, '实时画面暂时不可用。'));
    }
  }
  const timer = setInterval(ask, ASK_MS);
  signal.addEventListener('abort', () => {
    clearInterval(timer);
    clearTimeout(due);
  });
  void ask();
}

/**
 * Joins the display's live video until `signal` aborts or it drops; `onPicture` hears of the picture, and of its end.
 * Where no connection comes about nothing is said: the single pictures go on.
 */
export async function watchLiveVideo(
  deviceId: string,
  onPicture: (stream: MediaStream | null) => void,
  signal: AbortSignal,
): Promise<void> {
  // Not aborted: a session that begins after all must be stopped.
  const grant = await startLiveSession(deviceId);
  if (!grant) return;
  try {
    if (signal.aborted) return;
    const { joinLiveVideo } = await import('../../../client/live-video.ts');
    let onEnd = () => {};
    const over = new Promise<void>((resolve) => {
      onEnd = resolve;
      signal.addEventListener('abort', () => resolve());
    });
    let stream: MediaStream | null = null;
    let isJoined = false;
    const show = () => {
      if (isJoined && !signal.aborted) onPicture(stream);
    };
    const onStream = (received: MediaStream) => {
      stream = received;
      show();
    };
    const connection = await joinLiveVideo(grant, { onStream, onEnd }, signal);
    isJoined = true;
    show();
    if (!signal.aborted) await over;
    connection.leave();
    stream = null;
    show();
  } catch {
    // The single pictures go on.
  } finally {
    void stopLiveSession(deviceId, grant.sessionId);
  }
}
