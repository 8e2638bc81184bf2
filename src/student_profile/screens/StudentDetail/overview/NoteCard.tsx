/*
 * Shows a single observation about the student in a profile card, with its label, visibility, text
 * and time.
 */
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { Observation } from '../../../contract.ts';
import type { ProfileCardContent } from '../../../model/profile-cards.ts';
import { formatShortDateTime, observationValueText } from '../../../model/profile-texts.ts';
import { type CardAction, CardContent, ProfileCard } from '../ProfileCard.tsx';

export function NoteCard({ content, action }: { content: ProfileCardContent<Observation>; action?: CardAction }) {
  // PRIVATE alone gets the private badge; any other sensitivity is shown as visible within the
  // organisation. When observationValueText yields null or undefined, a fixed sentence says that
  // something was recorded. Line breaks in the text are kept, and it is cut after four lines.
  return (
    <ProfileCard title="备注" description="来自档案观察或期末评语" action={action}>
      <CardContent content={content}>
        {({ label, value, sensitivity, observedAt }) => (
          <>
            <p className="flex items-center gap-2 text-ink">
              {label}
              <StatusBadge>{sensitivity === 'PRIVATE' ? '私密' : '组织内可见'}</StatusBadge>
            </p>
            <p className="mt-1 line-clamp-4 whitespace-pre-line">{observationValueText(value) ?? '已记录观察'}</p>
            <p className="mt-1 text-ink-3 text-note">{formatShortDateTime(observedAt)}</p>
          </>
        )}
      </CardContent>
    </ProfileCard>
  );
}
