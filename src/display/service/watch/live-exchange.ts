import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import type { FastifyRequest } from 'fastify';
import { fail } from '#service/fail.ts';
import { newToken } from '#service/grants.ts';

// Live video goes from browser to browser. Here they only find each other: the teacher's page sends an offer, the display
// an answer. Nothing of it is stored; when the service starts again, the page asks for pictures instead.

interface LiveSession {
  displayId: string;
  userId: number;
  token: string;
  endsAt: number;
  offer?: string;
  /** The display has fetched the offer. */
  isTaken?: true;
  answer?: string;
}

const LIFE_MS = 60_000;
const ANSWER_WITHIN_MS = 10_000;
const DISPLAY_WAITS_MS = 20_000;
const LOOK_EVERY_MS = 100;

const sessions = new Map<string, LiveSession>();

/** Looks until there is something, the time is over, or nobody waits any more. */
async function waitFor<Found>({ socket, server }: FastifyRequest, ms: number, look: () => Found | undefined) {
  const end = Date.now() + ms;
  for (;;) {
    const found = look();
    if (found !== undefined) return found;
    if (Date.now() > end || socket.destroyed || !server.server.listening) return undefined;
    await pause(LOOK_EVERY_MS);
  }
}

export function startSession(displayId: string, userId: number) {
  for (const [id, { endsAt }] of sessions) if (endsAt < Date.now()) sessions.delete(id);
  const sessionId = randomUUID();
  const token = newToken();
  sessions.set(sessionId, { displayId, userId, token, endsAt: Date.now() + LIFE_MS });
  return { sessionId, token };
}

export function stopSession(displayId: string, sessionId: string) {
  if (sessions.get(sessionId)?.displayId === displayId) sessions.delete(sessionId);
}

/** What the display answers to the offer of the teacher who began the session. */
export async function exchange(
  request: FastifyRequest,
  userId: number,
  { sessionId, token, offer }: { sessionId: string; token: string; offer: string },
): Promise<string> {
  const session = sessions.get(sessionId);
  if (session?.token !== token || session.userId !== userId || session.offer || session.endsAt < Date.now())
    return fail(404, 'LIVE_SESSION_EXPIRED', '实时查看已结束，请重新开始');
  session.offer = offer;
  const answer = await waitFor(request, ANSWER_WITHIN_MS, () => session.answer);
  sessions.delete(sessionId);
  return answer ?? fail(409, 'DISPLAY_SILENT', '大屏没有响应，请确认它在线后重试');
}

/** Who wants to watch this display; null when nobody does for a while. */
export async function nextOffer(request: FastifyRequest, displayId: string) {
  const found = await waitFor(request, DISPLAY_WAITS_MS, () => {
    for (const [sessionId, session] of sessions) {
      const { offer, isTaken, endsAt } = session;
      if (session.displayId !== displayId || !offer || isTaken || endsAt < Date.now()) continue;
      session.isTaken = true;
      return { sessionId, offer };
    }
    return undefined;
  });
  return found ?? null;
}

export function answerOffer(displayId: string, sessionId: string, answer: string) {
  const session = sessions.get(sessionId);
  if (session?.displayId !== displayId) return fail(404, 'NOT_FOUND', '老师已停止实时查看');
  session.answer = answer;
}
