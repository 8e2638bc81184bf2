/*
 * Runs the unlocking of a student's full record: `ask` creates a ticket, `waitForPhone` polls its
 * status, and `read` fetches the detail and puts it into the page state. `confirm` is a second way
 * into `read`. The controller in `waiting` marks the ticket that counts, and `read` checks its
 * signal before storing anything.
 */
import { useEffect, useRef, useState } from 'react';
import { readWechatLink } from '#core/account/wechat-link.ts';
import { messageOf } from '#core/request/errors.ts';
import {
  confirmProfileAccess,
  createProfileAccessRequest,
  getProfileAccessStatus,
  getStudentPrivateDetail,
} from '#roster/client/private-profile.ts';
import type { StudentPrivateDetail } from '../../../model/private-detail.ts';
import { useStudentPage } from '../student-page.ts';

const POLL_MS = 2_000;

/** Asks for the sensitive details and waits for the phone, behind the closed dialog too. */
export function useDetailAccess() {
  const { student, setDetail } = useStudentPage();
  const [isOpen, setOpen] = useState(false);
  const [token, setToken] = useState('');
  const [isReading, setReading] = useState(false);
  const [error, setError] = useState('');
  const [isLinked, setLinked] = useState<boolean | null>(null);
  /** Of the ticket that counts: aborted by the next one, by its success, and when the page goes away. */
  const waiting = useRef<AbortController>(undefined);
  useEffect(() => () => waiting.current?.abort(), []);

  async function ask() {
    waiting.current?.abort();
    waiting.current = new AbortController();
    const { signal } = waiting.current;
    setOpen(true);
    setToken('');
    setError('');
    // Runs beside the ticket and is not awaited, so a slow or failed answer cannot hold up the QR
    // code; a failure just leaves the link unknown.
    readWechatLink(signal).then(setLinked, () => setLinked(null));
    await tellFailure(signal, '创建档案访问授权失败，请稍后重试', async () => {
      const ticket = (await createProfileAccessRequest(student.id)).token;
      if (signal.aborted) return;
      setToken(ticket);
      // Not awaited, so `ask` ends once the code can be shown. The outer catch therefore never
      // sees a polling failure, which is why this call has its own.
      void tellFailure(signal, '授权状态查询失败', () => waitForPhone(ticket, signal));
    });
  }

  async function tellFailure(signal: AbortSignal, fallback: string, run: () => Promise<void>) {
    try {
      await run();
    } catch (failure) {
      // Replacing a ticket makes its pending requests fail; that is no news for the teacher.
      if (!signal.aborted) setError(messageOf(failure, fallback));
    }
  }

  async function waitForPhone(ticket: string, signal: AbortSignal) {
    // The pause starts after an answer, so two status requests for one ticket never overlap. A
    // request that fails ends the loop through the caller's catch.
    while (!signal.aborted) {
      const { status } = await getProfileAccessStatus(ticket, signal);
      if (status === 'CONFIRMED') return read(ticket, signal);
      if (status === 'EXPIRED') return setError('授权已过期，请重新生成二维码。');
      await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    }
  }

  async function read(ticket: string, signal: AbortSignal) {
    setReading(true);
    try {
      const detail = (await getStudentPrivateDetail(student.id, ticket)) as StudentPrivateDetail;
      // The request above takes no signal, so an answer for a replaced ticket still arrives and
      // has to be dropped here.
      if (signal.aborted) return;
      setDetail({ ...detail, recordVersion: student.version });
      close();
      // Comes last, after the detail is stored: it stops the poller when `confirm` got here first,
      // and voids a second `read` of the same ticket.
      waiting.current?.abort();
    } finally {
      setReading(false);
    }
  }

  /** For who has confirmed on the phone and does not want to wait. */
  async function confirm() {
    // Taken before the first await, so that a ticket asked for in the meantime does not lend its
    // signal to this one.
    const signal = waiting.current?.signal;
    if (!token || !signal) return;
    await tellFailure(signal, '确认失败，请稍后重试', async () => {
      await confirmProfileAccess(token);
      setError('');
      await read(token, signal);
    });
  }

  function close() {
    setOpen(false);
    setError('');
  }

  return { isOpen, token, isReading, error, isLinked, ask, confirm, close };
}

export type DetailAccess = ReturnType<typeof useDetailAccess>;
