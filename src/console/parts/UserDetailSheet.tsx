import { useCallback } from 'react';
import { fetchPlatformUser } from '../client/platform-api.ts';
import { usePlatformAccess } from './platform-access.ts';
import { UserDetail } from './UserDetail/UserDetail.tsx';
import { DetailSheet } from './widgets/DetailSheet.tsx';

/** The detail of one teacher beside the list in which she was chosen. */
export function UserDetailSheet({
  userId,
  title,
  description,
  nobody,
  onClose,
}: {
  userId: number | null;
  title: string;
  description: string;
  /** The failure while nobody is chosen. */
  nobody: string;
  onClose: () => void;
}) {
  const { canAnnotateUsers } = usePlatformAccess();
  const load = useCallback(
    (signal: AbortSignal) => (userId === null ? Promise.reject(new Error(nobody)) : fetchPlatformUser(userId, signal)),
    [userId, nobody],
  );
  return (
    <DetailSheet
      open={userId !== null}
      onOpenChange={(open) => !open && onClose()}
      title={title}
      description={description}
      load={load}
      requestKey={String(userId)}
    >
      {(detail) => <UserDetail key={detail.userId} detail={detail} canAnnotateUsers={canAnnotateUsers} />}
    </DetailSheet>
  );
}
