import type { ReactNode } from 'react';

/** The sheets of an analysis below each other; what stands between them keeps off a phone's edges. */
export function AnalysisStack({ children }: { children: ReactNode }) {
  return (
    <div className="flex min-w-0 flex-col gap-4 max-md:gap-2 max-md:[&>[role=alert]]:mx-4 max-md:[&>[role=status]]:mx-4">
      {children}
    </div>
  );
}
