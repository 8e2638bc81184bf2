/*
 * Picks the reader out of the class's members and tells her duty and who looks after the members.
 * It works from the context it is given and the session, and sends nothing itself.
 */
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { useSession } from '#core/session/session.ts';
import type { ClassCollaborationContext } from '../../../contract/collaboration.ts';
import { dutyLabels } from '../../../model/collaboration.ts';
import { MemberBadge } from './MemberList.tsx';

/** What the reader herself is in the class. */
export function OwnPlace({ context: { members, owner, allowedActions } }: { context: ClassCollaborationContext }) {
  const { session } = useSession();
  // Compared by `userId`, the account, and not by the member's own `id`, which is a separate
  // field.
  const own = members.find(({ userId }) => userId === session?.id);
  // A reader who isn't among the members has no place to show, so the panel is left out.
  if (!own) return null;
  const isOwner = own.role === 'OWNER';
  // Matters only for somebody not in charge: the text for the owner is chosen first, whatever this
  // says.
  const canManage = allowedActions.includes('MANAGE_MEMBERS');
  return (
    <Sheet>
      <SheetHead title="我的协作身份">
        <MemberBadge member={own} />
      </SheetHead>
      <div className="px-5 pb-4 max-md:px-4">
        <p className="font-semibold text-ink">
          {dutyLabels[own.duty]}
          {isOwner && ' · 班级负责人'}
        </p>
        <p className="mt-0.5 text-small">
          {isOwner
            ? '你可以邀请、调整和移除协作成员。'
            : `负责人：${owner?.displayName ?? '未配置'}。${canManage ? '你可以维护协作成员。' : '成员维护由负责人操作。'}`}
        </p>
      </div>
    </Sheet>
  );
}
