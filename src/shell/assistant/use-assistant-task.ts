/*
 * Runs an assistant task for a component and exposes its progress and result as state. The text is
 * checked first, then the agent module is loaded and run with an abort signal, and its outcome or
 * error becomes the result. Stopping and unmounting both act through that one signal.
 */
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { keepToast, toastSuccess } from '#core/toasts.tsx';
import { activityText, checkAssistantTask } from './assistant-rules.ts';
import { applyPageGuard } from './page-guard.ts';

/** Another class, once chosen, loads the page again, and the task ends with the old one. */
const tellNextPage = () => keepToast('success', ENDED_WITH_PAGE);
const ENDED_WITH_PAGE = '页面已重新打开，请检查芽宝的操作结果。';

const UNAVAILABLE = '芽宝暂时不可用，请稍后重试。';

/** One task at a time, from the teacher's words to what came of it. */
export function useAssistantTask() {
  const [running, setRunning] = useState(false);
  const [progress, setProgress] = useState('');
  const [result, setResult] = useState('');
  // Null while idle. A ref rather than state, so that a second run() before the next render
  // already sees the first.
  const current = useRef<AbortController>(null);

  useEffect(
    () => () => {
      if (!current.current) return;
      current.current.abort();
      toastSuccess(ENDED_WITH_PAGE); // the school's pages have an assistant of their own
    },
    [],
  );

  async function run(text: string, maxSteps: number): Promise<void> {
    // Must come before the first await, together with the assignment below, or two quick calls
    // could both start.
    if (current.current) return;
    const verdict = checkAssistantTask(text);
    if (!verdict.allowed) return setResult(verdict.reason);

    const stop = new AbortController();
    current.current = stop;
    setRunning(true);
    setResult('');
    setProgress('芽宝正在读取当前页面…');
    applyPageGuard(document, location.pathname);
    // Registered only while a task runs, so leaving the page at other times keeps no toast.
    window.addEventListener('pagehide', tellNextPage);
    try {
      // A failed load is replaced by a readable message, which the catch below then shows.
      const { runAgent } = await import('./agent.ts').catch(() => Promise.reject(new Error(UNAVAILABLE)));
      const onActivity = (activity: Parameters<typeof activityText>[0]) => setProgress(activityText(activity));
      setResult(await runAgent(text.trim(), { maxSteps, stop: stop.signal, onActivity }));
    } catch (error) {
      setResult(messageOf(error, UNAVAILABLE));
    } finally {
      window.removeEventListener('pagehide', tellNextPage);
      current.current = null;
      setRunning(false);
      setProgress('');
    }
  }

  // Only signals the abort. The task still counts as running until run() reaches its finally
  // block, so no new one can start before.
  function stop(): void {
    if (!current.current) return;
    setProgress('正在停止…');
    current.current.abort();
  }

  return { running, progress, result, run, stop };
}
