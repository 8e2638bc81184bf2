import '#core/kit/theme.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { installDesktopShellListeners } from '#core/desktop/desktop.ts';
import { ErrorBoundary } from '#core/kit/ErrorBoundary.tsx';
import { startTooltips } from '#core/kit/tooltips.ts';
import { LoadingScreen } from '#core/LoadingScreen.tsx';
import { loadMissingPanel } from '#core/late/MissingPart.tsx';
import { lazy } from '#core/lazy.tsx';
import { ignoreHeldEnter } from '#core/page/held-enter.ts';
import { watchTyping } from '#core/page/unsaved-work.ts';
import { dataModeForPath } from '#core/registries/routes.ts';
import { readFirstAnswers } from '#core/request/first-answers.ts';
import { queryClient } from '#core/request/query-client.ts';
import { isDemoBuild, registerRouteStatusResolver } from '#core/request/transport.ts';
import { SessionGateModel } from '#core/session/gate.ts';
import { askWhoIsThere, SessionGate } from '#core/session/SessionGate.tsx';
import { noteLeaving, reloadOnModuleLoadFailure, reportClientError } from '#core/telemetry/client-errors.ts';
import { InitialPathTracker } from '#core/telemetry/InitialPathTracker.tsx';
import { recordInitialPageState } from '#core/telemetry/initial-page.ts';
import { flushUsageEventsOnPageHide } from '#core/telemetry/usage-events.ts';
import { showKeptToast, Toaster } from '#core/toasts.tsx';
import { WorkbenchRouter } from '#core/WorkbenchRouter.tsx';

const Workbench = lazy(
  async () => (await import('./Workbench.tsx')).default,
  <LoadingScreen label="正在加载工作台…" />,
);

const gate = new SessionGateModel();

registerRouteStatusResolver(dataModeForPath, '/workbench/');
if (!isDemoBuild) recordInitialPageState();
// Not awaited: its module needs this one to be complete, and both would wait for ever.
void installDesktopShellListeners();

window.addEventListener('error', ({ error, message }) => {
  // Never with `filename`: that is a module of ours at every error, and the page would reload under the teacher's hands.
  reloadOnModuleLoadFailure(error ?? message, { message });
  reportClientError({
    message: message || 'unknown runtime error',
    stack: error instanceof Error ? error.stack : undefined,
  });
});

window.addEventListener('unhandledrejection', ({ reason }) => {
  reloadOnModuleLoadFailure(reason);
  reportClientError({
    message: reason instanceof Error ? reason.message : reason == null ? 'unhandled promise rejection' : String(reason),
    stack: reason instanceof Error ? reason.stack : undefined,
  });
});

window.addEventListener('beforeunload', noteLeaving);

// Dropped beside its place, a file would open in the browser in place of the page with all that is typed.
for (const type of ['dragover', 'drop'] as const) {
  window.addEventListener(type, (event) => {
    const isTaken = event.defaultPrevented || (event.target as Element).matches?.('input[type=file]');
    if (isTaken || !event.dataTransfer?.types.includes('Files')) return;
    event.dataTransfer.dropEffect = 'none';
    event.preventDefault();
  });
}

flushUsageEventsOnPageHide();
watchTyping();
startTooltips();
ignoreHeldEnter();

function App() {
  return (
    <ErrorBoundary
      title="应用出现异常"
      description="工作台刚才遇到了未处理的错误；已保存的数据不受影响，重新加载即可恢复。"
    >
      <QueryClientProvider client={queryClient}>
        <WorkbenchRouter>
          <InitialPathTracker />
          <SessionGate gate={gate}>
            <Workbench />
          </SessionGate>
        </WorkbenchRouter>
      </QueryClientProvider>
    </ErrorBoundary>
  );
}

/** The scripts run while the end of the page is still on its way, which brings the first answers along. */
const wholePage = new Promise<void>((resolve) => {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', () => resolve());
  else resolve();
});

async function start() {
  const workbench = Workbench.preload();
  await wholePage;
  readFirstAnswers();
  const root = createRoot(document.getElementById('root') as HTMLElement);
  const draw = () =>
    root.render(
      <StrictMode>
        <App />
        {/* Beside the boundary: toasts show even when everything else has failed. */}
        <Toaster />
      </StrictMode>,
    );
  // All answers usually came along, so that the workbench is the first thing drawn. Where it takes longer, the gate shows
  // that it is loading.
  const waiting = setTimeout(draw, 1_000);
  try {
    const [{ prepareFirstPage }] = await Promise.all([import('./Workbench.tsx'), workbench, askWhoIsThere(gate)]);
    const { state } = gate.getSnapshot();
    if (state.kind === 'ready') await prepareFirstPage(state.session);
  } finally {
    clearTimeout(waiting);
    draw();
    showKeptToast();
    setTimeout(loadMissingPanel, 3_000);
  }
}

void start();
