/*
 * Lists a student's honours in a profile card, leaving it to CardContent to show the list or
 * whatever state the content is in.
 */
import { HONOR_LEVELS, type HonorLevel, type StudentHonor } from '../../../contract.ts';
import type { ProfileCardContent } from '../../../model/profile-cards.ts';
import { formatProfileDate } from '../../../model/profile-texts.ts';
import { type CardAction, CardContent, ProfileCard } from '../ProfileCard.tsx';

export function HonoursCard({ content, action }: { content: ProfileCardContent<StudentHonor[]>; action?: CardAction }) {
  // The list is not cut or sorted here, so the number promised in the description depends on the
  // content handed in. A level without an entry in HONOR_LEVELS is shown as its raw value, and a
  // missing issuer is filtered out together with its dot.
  return (
    <ProfileCard title="荣誉奖项" description="最近授予的 3 项荣誉" action={action}>
      <CardContent content={content}>
        {(honours) => (
          <ul aria-label="学生荣誉奖项" className="flex flex-col gap-3">
            {honours.map(({ id, title, level, awardedOn, issuer }) => (
              <li key={id}>
                <p className="text-ink">{title}</p>
                <p className="text-ink-3 text-note">
                  {[HONOR_LEVELS[level as HonorLevel] ?? level, formatProfileDate(awardedOn), issuer]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
              </li>
            ))}
          </ul>
        )}
      </CardContent>
    </ProfileCard>
  );
}
