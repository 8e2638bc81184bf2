/*
 * Lists the documents a teacher has recommended to the public centre, with the state of each and a
 * button to withdraw it. Withdrawing asks for confirmation, calls the server and then has the list
 * fetched again, so the new state comes from the server and not from a local guess. The section
 * takes up no room for guests or when there is nothing to list.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { useSession } from '#core/session/session.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { withdrawPublicRecommendation } from '../../../client/circle-resources.ts';
import { fetchRecommended } from '../../../client/public-resources.ts';
import type { OwnRecommendation } from '../../../contract/circle-resources.ts';

/** What the teacher has offered to everybody. She can take it back here, also once she has left the circle it came from. */
export function MyRecommendationsSection() {
  const ownerId = useSession().session?.id;
  const key = ['my-recommendations', ownerId];
  // The default makes a load still under way look like an empty list, so the section appears only
  // once there are entries.
  const { data: recommended = [] } = useLoad(key, fetchRecommended, Boolean(ownerId));
  const queries = useQueryClient();
  const { isSaving, message, save } = useSaving();
  if (!ownerId || recommended.length === 0) return null;

  function withdraw({ id, title, circleId, resourceId }: OwnRecommendation) {
    const question = `撤回“${title}”的公开授权？公开副本将停止交付，这份资源也不能再次推荐。学校圈里的原件不受影响。`;
    // The prompt blocks until it is answered, and declining ends here before save begins, so no
    // request is sent.
    if (!window.confirm(question)) return;
    void save(async () => {
      await withdrawPublicRecommendation(circleId, resourceId, id);
      toastSuccess('公开授权已撤回，公开副本将停止交付');
      // Awaited inside save, so the save is not over until the list in use has been fetched again.
      // A refetch that fails does not reject by default, and so is not reported as a failed
      // withdrawal.
      await queries.invalidateQueries({ queryKey: key });
    }, '撤回失败');
  }

  return (
    <Sheet aria-label="我推荐的公开资源">
      <SheetHead
        title="我推荐的公开资源"
        description="你从学校圈推荐到公开中心的文档。离开圈子后，仍可在这里撤回公开授权。"
      />
      {message && (
        <SheetPart role="alert" className="text-bad text-small">
          {message}
        </SheetPart>
      )}
      <ul className="divide-y divide-line border-line border-t">
        {recommended.map((one) => (
          <li key={one.id} className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1 px-5 py-1.5 max-md:px-4">
            {one.publicSlug ? (
              <a href={`/resources/${one.publicSlug}`} className="text-primary wrap-anywhere">
                {one.title}
              </a>
            ) : (
              <span className="text-ink wrap-anywhere">{one.title}</span>
            )}
            <State of={one} />
            {one.status !== 'WITHDRAWN' && (
              <Button
                variant="secondary"
                size="sm"
                paused={isSaving}
                aria-label={`撤回${one.title}的公开授权`}
                onClick={() => withdraw(one)}
                className="ml-auto"
              >
                撤回公开授权
              </Button>
            )}
          </li>
        ))}
      </ul>
    </Sheet>
  );
}

/**
 * The order matters: withdrawal comes first and outranks the public state. An entry with status
 * WITHDRAWN and publicStatus PUBLISHED reads as withdrawn, not as public. Whatever is neither
 * withdrawn, published nor offline falls through to the waiting badge.
 */
function State({ of: { status, publicStatus } }: { of: OwnRecommendation }) {
  if (status === 'WITHDRAWN') return <StatusBadge tone="muted">已撤回授权</StatusBadge>;
  if (publicStatus === 'PUBLISHED') return <StatusBadge tone="success">已公开</StatusBadge>;
  if (publicStatus === 'OFFLINE') return <StatusBadge tone="muted">已下架</StatusBadge>;
  return <StatusBadge tone="info">等待平台审核</StatusBadge>;
}
