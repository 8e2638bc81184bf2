import { useEffect, useRef } from 'react';
import { RadioCard } from '#core/kit/RadioCard.tsx';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { StudentImportWizard } from '#roster/parts/student-import/StudentImportWizard.tsx';
import { rosterSources } from '../../model/onboarding.ts';
import type { FirstClassWizard } from './use-first-class.ts';

/** The class list goes straight into the class; after that the teacher sees her students. */
export function RosterChoice({ wizard: { draft, change, created, leaveFor } }: { wizard: FirstClassWizard }) {
  const { rosterSource } = draft;
  const isManual = rosterSource === 'manual';
  const content = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const paste = content.current?.querySelector('textarea');
    paste?.focus({ preventScroll: true });
    // With the button below it, also on a low screen.
    paste?.scrollIntoView({ block: 'center' });
  }, []);
  return (
    <>
      <fieldset className="grid grid-cols-3 gap-2">
        <legend className="mb-1 text-small">选择名册准备方式</legend>
        {rosterSources.map(({ value, label }) => (
          <RadioCard
            key={value}
            name="rosterSource"
            value={value}
            checked={value === rosterSource}
            onChange={() => mayLeavePage() && change({ rosterSource: value })}
          >
            {label}
          </RadioCard>
        ))}
      </fieldset>
      {rosterSource === 'later' ? (
        <p>你可以稍后从学生与班级中补充名册。</p>
      ) : (
        // On a page its buttons stay below it: at the screen's edge 芽宝 would cover them.
        <div ref={content} className="[&_.sticky]:static">
          <StudentImportWizard
            key={rosterSource}
            classId={created?.id ?? null}
            initialMode={isManual ? 'manual' : undefined}
            onImported={(outcome) => {
              // Rows that did not get in are still to be read.
              if (isManual || !outcome?.keepOpen) leaveFor('/class/roster', { replace: true });
            }}
          />
        </div>
      )}
    </>
  );
}
