import type { ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** The first column begins at the sheet's edge, however many there are; no cell is narrower than 72. */
const COLUMNS = [
  'grid-cols-[minmax(0,1.12fr)_repeat(2,minmax(0,1fr))] @max-[288px]:*:nth-[3n+1]:pl-4',
  '@[288px]:grid-cols-[minmax(0,1.12fr)_repeat(3,minmax(0,1fr))] @[288px]:@max-[360px]:*:nth-[4n+1]:pl-4',
  '@[360px]:grid-cols-[minmax(0,1.12fr)_repeat(4,minmax(0,1fr))] @[360px]:@max-[450px]:*:nth-[5n+1]:pl-4',
  '@[450px]:grid-cols-[minmax(0,1.12fr)_repeat(5,minmax(0,1fr))] @[450px]:@max-[592px]:*:nth-[6n+1]:pl-5',
  '@[592px]:grid-cols-[minmax(0,1.12fr)_repeat(7,minmax(0,1fr))] @[592px]:@max-[736px]:*:nth-[8n+1]:pl-5',
  '@[736px]:grid-cols-[minmax(0,1.12fr)_repeat(9,minmax(0,1fr))] @[736px]:*:nth-[10n+1]:pl-5',
].join(' ');

/** Of each student in a `StudentGrid`. */
export const studentCell =
  'relative -mt-px -ml-px flex min-w-0 flex-col border-line-strong border-t border-l border-dashed px-2 transition-colors';

/** A class side by side in a sheet, without gaps. */
export function StudentGrid({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="@container border-line-strong border-t">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame */}
      <div role="group" aria-label={label} className={classNames('kit-rows grid overflow-hidden', COLUMNS)}>
        {children}
      </div>
    </div>
  );
}
