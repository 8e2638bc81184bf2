/*
 * Catches what its children throw while rendering and draws a StatusPanel instead. React first
 * calls the static methods to settle the state, then renders the panel, then calls
 * `componentDidCatch` to log and report. A new `place` clears the failure, so moving to another
 * screen needs no reload.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { isPageThere } from '#core/request/connection.ts';
import { reloadWithAssetRefresh, reportClientError } from '#core/telemetry/client-errors.ts';
import { toastError } from '#core/toasts.tsx';
import { Button } from './Button.tsx';
import { StatusPanel } from './StatusPanel.tsx';
import { Yabao } from './Yabao.tsx';

type Props = {
  title?: string;
  description?: string;
  /** What the screen is about, as an address: another one is tried anew. */
  place?: string;
  children: ReactNode;
};
/**
 * `place` is the one that `failed` belongs to.
 */
type State = { failed: boolean; place?: string };

async function reload(): Promise<void> {
  // Asks first, because a reload without a connection would replace the panel with the browser's
  // own error page.
  if (await isPageThere()) window.location.reload();
  else toastError('网络异常，请检查连接');
}

/** Shows a failure panel in place of a screen that broke, until the page is reloaded or left. */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = { failed: false, place: this.props.place };

  static getDerivedStateFromProps({ place }: Props, state: State) {
    // Runs before each render, also the one after an error; null for the same place keeps the
    // failure.
    return place === state.place ? null : { failed: false, place };
  }

  static getDerivedStateFromError() {
    // Merged into the state, so `place` stays.
    return { failed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('页面渲染出现未处理的异常', error, componentStack);
    reloadWithAssetRefresh(error);
    // Anything can be thrown, not just an Error: a string is reported as it is, null or undefined
    // as 渲染异常.
    reportClientError({
      message: error instanceof Error ? error.message : error == null ? '渲染异常' : String(error),
      stack: error instanceof Error ? error.stack : undefined,
      componentStack: componentStack ?? undefined,
    });
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <div className="grid min-h-80 place-items-center p-4">
        <StatusPanel
          tone="error"
          illustration={<Yabao mood="worry" />}
          title={this.props.title ?? '页面出现异常'}
          description={
            this.props.description ?? '刚才的渲染出现了未处理的错误；已保存的数据不受影响，重新加载即可恢复。'
          }
          action={<Button onClick={reload}>重新加载</Button>}
        />
      </div>
    );
  }
}
