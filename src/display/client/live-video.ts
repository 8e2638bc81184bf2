import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { textOf } from '#core/request/text-of.ts';
import type { LiveSessionGrant } from '../contract/watch.ts';

export interface LiveVideoEvents {
  /** The display's picture has come, to be shown by a `<video>`. */
  onStream(stream: MediaStream): void;
  /** The connection is gone; not told when it was left. */
  onEnd(): void;
}

const request = createDataClient('暂时无法连接实时画面', () => {});

const GATHER_MS = 1000;
const CONNECT_MS = 8000;

/**
 * Joins a display's live video: from browser to browser, over nobody else's computer. Resolves once it is connected,
 * rejects when no connection comes about or `signal` aborts.
 */
export async function joinLiveVideo(
  { url, token }: LiveSessionGrant,
  { onStream, onEnd }: LiveVideoEvents,
  signal: AbortSignal,
): Promise<{ leave(): void }> {
  const connection = new RTCPeerConnection();
  const leave = () => connection.close();
  try {
    signal.throwIfAborted();
    connection.addTransceiver('video', { direction: 'recvonly' });
    connection.ontrack = ({ streams: [stream] }) => stream && onStream(stream);
    await connection.setLocalDescription();
    await untilState(connection, 'icegatheringstatechange', GATHER_MS, signal).catch(() => signal.throwIfAborted());
    const body = JSON.stringify({ token, offer: connection.localDescription?.sdp });
    const answer = await request(url, { method: 'POST', body, signal });
    const sdp = isRecord(answer) ? textOf(answer.answer) : '';
    await connection.setRemoteDescription({ type: 'answer', sdp });
    await untilState(connection, 'connectionstatechange', CONNECT_MS, signal);
  } catch (error) {
    leave();
    throw error;
  }
  connection.onconnectionstatechange = () => {
    if (connection.connectionState === 'connected') return;
    leave();
    onEnd();
  };
  return { leave };
}

/** Waits until all ways to this computer are known, or until the other one is reached. */
function untilState(
  connection: RTCPeerConnection,
  event: 'icegatheringstatechange' | 'connectionstatechange',
  mostMs: number,
  signal: AbortSignal,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const look = () => {
      const { iceGatheringState, connectionState } = connection;
      const isReached =
        event === 'connectionstatechange' ? connectionState === 'connected' : iceGatheringState === 'complete';
      if (isReached) resolve();
      else if (connectionState === 'failed') reject(new Error('暂时无法连接实时画面'));
    };
    connection.addEventListener(event, look);
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
    setTimeout(() => reject(new Error('暂时无法连接实时画面')), mostMs);
    look();
  });
}
