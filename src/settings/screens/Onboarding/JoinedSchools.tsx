import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { useAccountSwitch } from '#shell/account/use-account-switch.ts';

/** A browser that she hasn't used before begins in her own account: there she finds her schools before she makes a class. */
export function JoinedSchools() {
  const { availableAccounts } = useSession();
  const selectedId = useSelectedAccountId();
  const schools = availableAccounts.filter(({ id, kind }) => kind === 'ORGANIZATION' && id !== selectedId);
  const { switching, switchTo } = useAccountSwitch();
  const [enteredId, setEnteredId] = useState('');
  if (schools.length === 0) return null;
  return (
    <Sheet aria-label="已加入的学校" className="mb-5 max-md:mt-2 max-md:mb-0">
      <ul className="kit-rows">
        {schools.map((school) => (
          <li
            key={school.id}
            className="flex items-center justify-between gap-3 border-line border-b px-5 py-3 last:border-b-0 max-md:px-4"
          >
            <span className="min-w-0 text-ink">你已加入{school.name}</span>
            <Button
              variant="secondary"
              aria-label={`进入学校：${school.name}`}
              loading={switching && school.id === enteredId}
              loadingText="正在进入…"
              paused={switching}
              onClick={() => {
                setEnteredId(school.id);
                void switchTo(school);
              }}
            >
              进入学校
            </Button>
          </li>
        ))}
      </ul>
    </Sheet>
  );
}
