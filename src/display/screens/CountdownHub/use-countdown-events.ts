/*
 * Lists the teacher's events and adds, replaces or removes them in the stored preference. Events
 * still being saved, or refused, wait in `unkept` and are laid over the stored ones, so a change
 * is seen before it is stored.
 */
import { useState } from 'react';
import { toastError } from '#core/toasts.tsx';
import type { OwnerId } from '#shell/preferences/browser-copies.ts';
import type { CountdownEvent } from '#shell/preferences/model/countdown-preferences.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';

export type EventDraft = Omit<CountdownEvent, 'id'>;

/**
 * The random part, up to six base-36 characters, tells apart ids made in the same millisecond;
 * `slice(2)` drops the leading "0.".
 */
const newEventId = () => `custom-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;

const without = (events: CountdownEvent[], id: string) => events.filter((event) => event.id !== id);

/**
 * Replaces in place, so an edited event keeps its position; an unknown id goes to the end. Stored
 * [a, b] with a changed b in `unkept` gives [a, changed b], without a duplicate.
 */
const withEvent = (events: CountdownEvent[], event: CountdownEvent) =>
  events.some(({ id }) => id === event.id)
    ? events.map((present) => (present.id === event.id ? event : present))
    : [...events, event];

/** The teacher's own days. One for which there is no room stays in sight until the page is loaded again. */
export function useCountdownEvents(ownerId: OwnerId) {
  const stored = usePreference(ownerId, 'personal.countdownEvents');
  const [unkept, setUnkept] = useState<CountdownEvent[]>([]);

  return {
    events: unkept.reduce(withEvent, stored.value),
    // The event leaves `unkept` only once the store has taken it; after a refusal it stays there.
    async keep(draft: EventDraft, id = newEventId()) {
      const event = { id, ...draft };
      setUnkept((events) => withEvent(events, event));
      if (await stored.change((events) => withEvent(events, event))) setUnkept((events) => without(events, id));
      else toastError('最多保存 50 个倒数日，这一个没有保存。请先删除不需要的。');
    },
    // Taken out of both lists, since an entry left in `unkept` would bring the event back into
    // sight.
    remove(id: string) {
      setUnkept((events) => without(events, id));
      void stored.change((events) => without(events, id));
    },
  };
}
