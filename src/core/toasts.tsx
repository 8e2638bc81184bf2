import type { ReactNode } from 'react';
import { type ExternalToast, Toaster as SonnerToaster, type ToasterProps, toast } from 'sonner';

export type ToastKind = 'success' | 'error' | 'info' | 'warning' | 'loading';

const REPEAT_WINDOW_MS = 3_000;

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
  return isRepeated(message) ? '' : toast.success(message, { duration: 2_000 });
}

export function toastError(message: string): string | number {
  return isRepeated(message) ? '' : toast.error(message, { duration: 4_000 });
}

export function toastInfo(message: string): string | number {
  return toast.info(message, { duration: 2_000 });
}

export function toastWarning(message: string, options?: ExternalToast): string | number {
  return toast.warning(message, { duration: 2_000, ...options });
}

const GLYPHS: Record<ToastKind, { symbol: string; colour: string }> = {
  success: { symbol: '✓', colour: '#00b96b' },
  info: { symbol: 'i', colour: '#3b82f6' },
  warning: { symbol: '!', colour: '#f59e0b' },
  error: { symbol: '×', colour: '#ef4444' },
  loading: { symbol: '↻', colour: '#64748b' },
};

const ICONS = Object.fromEntries(
  Object.entries(GLYPHS).map(([kind, { symbol, colour }]): [string, ReactNode] => [
    kind,
    <span
      key={kind}
      aria-hidden
      className={`grid size-4 place-items-center rounded-full text-badge font-semibold text-[#fff] ${kind === 'loading' ? 'animate-spin' : ''}`}
      style={{ background: colour }}
    >
      {symbol}
    </span>,
  ]),
);

/** The one host of all toasts. It stands at the root, so that toasts show in every state of the workbench. */
export function Toaster(overrides: ToasterProps) {
  return (
    <SonnerToaster position="top-center" visibleToasts={4} offset={14} mobileOffset={14} icons={ICONS} {...overrides} />
  );
}
