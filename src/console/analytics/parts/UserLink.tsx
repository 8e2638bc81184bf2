/*
 * Links whatever it wraps to the user directory, with the id of the user in the query.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';

/** Opens a teacher in the directory. */
export function UserLink({ userId, children }: { userId: number; children: ReactNode }) {
  return (
    <Link to={`/admin/users?userId=${userId}`} className="wrap-anywhere text-primary hover:underline">
      {children}
    </Link>
  );
}
