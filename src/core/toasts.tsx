import { type ComponentType, useEffect, useSyncExternalStore } from 'react';
import type { ExternalToast, ToasterProps } from 'sonner';
import { noteUnreachable, onServiceBack } from './request/connection.ts';

export type ToastKind = 'success' | 'error' | 'info' | 'warning' | 'loading';

export interface Toast {
  kind: ToastKind;
  message: string;
  options: ExternalToast;
}

type ToastHost = ComponentType<ToasterProps>;

const REPEAT_WINDOW_MS = 3_000;

/** The host comes by itself after the first screen, so that a toast about a lost connection needs none. */
const HOST_DELAY_MS = 3_000;

/** When each text was last shown, for successes and errors together. */
const shownAt = new Map<string, number>();

function isRepeated(message: string): boolean {
  const now = Date.now();
  for (const [text, time] of shownAt) if (now - time >= REPEAT_WINDOW_MS) shownAt.delete(text);
  const last = shownAt.get(message);
  if (last !== undefined && last <= now) return true;
  shownAt.set(message, now);
  return false;
}

/** Shows the text for two seconds; "" when the same text has just been shown. */
export function toastSuccess(message: string): string | number {
  return isRepeated(message) ? '' : show('success', message, { duration: 2_000 });
}

export function toastError(message: string): string | number {
  return isRepeated(message) ? '' : show('error', message, { duration: 4_000 });
}

export function toastInfo(message: string): string | number {
  return show('info', message, { duration: 2_000 });
}

export function toastWarning(message: string, options?: ExternalToast): string | number {
  return show('warning', message, { duration: 2_000, ...options });
}

const KEPT_KEY = 'kelvo.kept-toast';

/** Shows the text on the page that comes next in this tab: this one is about to be left. */
export function keepToast(kind: 'success' | 'error', message: string): void {
  try {
    sessionStorage.setItem(KEPT_KEY, JSON.stringify({ kind, message }));
  } catch {
    // Without storage nothing can be told across pages.
  }
}

/** What the page before had still to say. */
export function showKeptToast(): void {
  try {
    const kept = JSON.parse(sessionStorage.getItem(KEPT_KEY) ?? 'null');
    sessionStorage.removeItem(KEPT_KEY);
    if (kept) (kept.kind === 'success' ? toastSuccess : toastError)(kept.message);
  } catch {
    // Nothing was kept.
  }
}

let toastCount = 0;
let waiting: Toast[] = [];
let showNow: ((toast: Toast) => void) | null = null;

function show(kind: ToastKind, message: string, options: ExternalToast): string | number {
  const id = options.id ?? `toast-${++toastCount}`;
  const toast = { kind, message, options: { ...options, id } };
  if (showNow) showNow(toast);
  else {
    waiting.push(toast);
    if (typeof document !== 'undefined') void loadHost();
  }
  return id;
}

/** The host is ready: what has waited for it shows now. */
export function connectToastHost(display: (toast: Toast) => void): () => void {
  showNow = display;
  for (const toast of waiting) display(toast);
  waiting = [];
  return () => {
    showNow = null;
  };
}

let Host: ToastHost | null = null;
const listeners = new Set<() => void>();
let forgetReturn: (() => void) | undefined;

async function loadHost(): Promise<void> {
  if (Host) return;
  try {
    ({ ToastHost: Host } = await import('./ToastHost.tsx'));
  } catch {
    forgetReturn ??= onServiceBack(loadHost);
    return noteUnreachable();
  }
  forgetReturn?.();
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** The one host of all toasts. It stands at the root, so that toasts show in every state of the workbench. */
export function Toaster(overrides: ToasterProps) {
  const LoadedHost = useSyncExternalStore(subscribe, () => Host);
  useEffect(() => {
    const timer = setTimeout(loadHost, HOST_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return LoadedHost && <LoadedHost {...overrides} />;
}
