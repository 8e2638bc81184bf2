import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { listNotifications, type Notices } from './notification-client.ts';
import { INBOX } from './use-inbox.ts';

/** Adds the next hundred to the notices that are `shown`. */
export function EarlierNotices({ shown }: { shown: number }) {
  const queries = useQueryClient();
  const [isReading, setReading] = useState(false);

  async function read() {
    setReading(true);
    const earlier = await listNotifications(undefined, shown).catch(() => null); // a failure has been told
    setReading(false);
    if (!earlier) return;
    // What came meanwhile has moved some of them down.
    queries.setQueryData<Notices>(INBOX, (inbox) => {
      if (!inbox) return inbox;
      const known = new Set(inbox.items.map(({ id }) => id));
      return { ...inbox, items: [...inbox.items, ...earlier.items.filter(({ id }) => !known.has(id))] };
    });
  }

  return (
    <Button variant="secondary" size="sm" loading={isReading} loadingText="正在读取…" onClick={read}>
      查看更早的通知
    </Button>
  );
}
