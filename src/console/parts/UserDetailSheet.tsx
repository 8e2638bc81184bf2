import { useState } from 'react';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { fetchPlatformUser } from '../client/platform-api.ts';
import { usePlatformAccess } from './platform-access.ts';
import { UserDetail } from './UserDetail/UserDetail.tsx';
import { DetailSheet } from './widgets/DetailSheet.tsx';

/** The detail of one teacher beside the list in which she was chosen; null: it is closed. */
export function UserDetailSheet({
  userId,
  title,
  description,
  onClose,
}: {
  userId: number | null;
  title: string;
  description: string;
  onClose: () => void;
}) {
  const { canAnnotateUsers } = usePlatformAccess();
  // While the sheet slides away it still shows her.
  const [shownId, setShownId] = useState(userId);
  if (userId !== null && userId !== shownId) setShownId(userId);
  return (
    <DetailSheet
      open={userId !== null}
      onOpenChange={(open) => !open && mayLeavePage() && onClose()}
      title={title}
      description={description}
      load={(signal) => fetchPlatformUser(shownId ?? 0, signal)}
      requestKey={String(shownId)}
    >
      {(detail) => <UserDetail key={detail.userId} detail={detail} canAnnotateUsers={canAnnotateUsers} />}
    </DetailSheet>
  );
}
