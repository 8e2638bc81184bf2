import type { ReactNode } from 'react';
import { BrandMark } from '#core/kit/BrandMark.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';

/** One sheet on an empty page, under the mark: for screens before the workbench. */
export function GateSheet({ title, children }: { title: string; children: ReactNode }) {
  return (
    <main className="grid min-h-dvh place-content-center justify-items-center gap-6 py-12 max-md:grid-cols-1">
      <p className="flex items-center gap-2 font-semibold text-dialog text-nav-ink">
        <BrandMark />
        课岚网
      </p>
      <Sheet className="w-[400px] p-6 max-md:w-full">
        <h1 className="font-semibold text-dialog text-ink">{title}</h1>
        {children}
      </Sheet>
    </main>
  );
}

/** Why the last choice on this sheet failed. */
export function GateError({ message }: { message: string | null }) {
  if (!message) return null;
  return (
    <p role="alert" className="mt-3 rounded-control bg-bad-soft px-3 py-2 text-bad text-small">
      {message}
    </p>
  );
}
