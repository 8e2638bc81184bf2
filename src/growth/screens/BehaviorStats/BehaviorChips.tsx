/*
 * Draws one chip for each behavior and a small form that adds another to the class. Picking a chip
 * sets `behaviorId` in the shared view and decides whether the student list is ranked. Adding
 * stores the new behavior through the document first and selects it only once that has succeeded.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { LATENESS } from '../../model/behavior-counts.ts';
import { toggleRanking } from '../../model/behavior-stats.ts';
import type { BehaviorPage } from './use-behavior-page.ts';

const LONGEST_NAME = 40;

/** Which behavior is counted and registered; a class may add its own. */
export function BehaviorChips({ page }: { page: BehaviorPage }) {
  const { behaviors, behavior, document, rankingId, rankBy, change } = page;
  const [name, setName] = useState('');

  function choose(id: string) {
    change({ behaviorId: id });
    // Only lateness switches its ranking on and off by repeated presses. With another chip the
    // ranking becomes null, so an order left from an earlier press doesn't outlive the change of
    // behavior.
    const ranking = id === LATENESS.id ? toggleRanking(rankingId, id) : null;
    rankBy(ranking);
    if (id !== LATENESS.id) document.say('');
    else document.say(ranking ? '已按迟到次数排行；再次点击“迟到”可恢复原名单顺序' : '已恢复原名单顺序');
  }

  async function add() {
    const wanted = name.trim();
    // A blank name, one over the limit after trimming, or one already in the list ends here
    // without a message, and the typed text stays.
    if (!wanted || wanted.length > LONGEST_NAME || behaviors.some((known) => known.name === wanted)) return;
    const added = { id: `custom-${Date.now()}`, name: wanted };
    const stored = await document.persistBehaviorStats((state) => ({ ...state, custom: [...state.custom, added] }));
    // When storing fails, the name stays in the field for another try and the chosen behavior
    // doesn't change.
    if (!stored) return;
    change({ behaviorId: added.id });
    setName('');
  }

  return (
    <SheetPart className="flex flex-wrap items-center gap-2 py-2.5">
      {behaviors.map(({ id, name: label }) => (
        <Chip key={id} pressed={id === behavior.id} onClick={() => choose(id)}>
          {label}
        </Chip>
      ))}
      <form
        className="flex items-center gap-1"
        onSubmit={(event) => {
          event.preventDefault();
          void add();
        }}
      >
        <TextInput
          small
          aria-label="新增观察行为"
          placeholder="新增观察行为"
          value={name}
          onChange={(event) => setName(event.target.value)}
          className="max-w-36"
        />
        <IconButton type="submit" size="icon-sm" label="新增观察行为" disabled={!document.canWrite}>
          <Plus />
        </IconButton>
      </form>
    </SheetPart>
  );
}
