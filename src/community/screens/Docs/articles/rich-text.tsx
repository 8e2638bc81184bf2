/*
 * Gives the manual's articles their shared inline and block pieces, so that links, button names,
 * lists and hints look alike. The pieces hold no state and pass their children straight through.
 */
import { Lightbulb } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';

export function PageLink({ to, children }: { to: string; children: ReactNode }) {
  return (
    <Link to={to} className="text-primary underline">
      {children}
    </Link>
  );
}

/** What a button or a menu is called. */
export function Name({ children }: { children: ReactNode }) {
  return <strong className="font-semibold text-ink">{children}</strong>;
}

export function Steps({ children }: { children: ReactNode }) {
  return <ol className="flex list-decimal flex-col gap-2 pl-5 marker:text-ink-3">{children}</ol>;
}

export function Points({ children }: { children: ReactNode }) {
  return <ul className="flex list-disc flex-col gap-2 pl-5 marker:text-ink-3">{children}</ul>;
}

/**
 * The children land inside a `<p>`, so pass inline content only; a list or another paragraph in
 * there would be invalid HTML nesting.
 */
export function Tip({ children }: { children: ReactNode }) {
  return (
    <aside className="flex gap-2.5 rounded-control bg-primary-soft px-4 py-3 text-ink">
      <Lightbulb className="mt-1 shrink-0 text-primary" />
      <p>{children}</p>
    </aside>
  );
}
