/*
 * Asks for confirmation before a new invitation link is made for the class. The request is passed
 * to `makeLink` as a function, so it runs within the shared saving state that drives the button.
 * The link itself doesn't come back here: `makeLink` keeps it under the class's id for the page to
 * show.
 */
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { createCollaborationInvitation } from '../../../client/teacher-collaboration.ts';
import type { Collaboration } from './use-collaboration.ts';

export function InvitePanel({
  collaboration: { classId, isSaving, makeLink },
  onClose,
}: {
  collaboration: Collaboration;
  onClose: () => void;
}) {
  const create = () =>
    makeLink(() => createCollaborationInvitation(classId), {
      done: '邀请链接已生成，24 小时内有效。',
      failed: '协作邀请创建失败，请稍后重试',
    });
  return (
    <Sheet>
      <SheetHead title="生成教师协作邀请" />
      <div className="px-5 pb-4 max-md:px-4">
        <p className="text-small">
          生成一个 24 小时有效的邀请链接，仅限一人使用。对方登录并确认后，会以自己的账号加入此班级。
        </p>
        <div className="mt-3 flex justify-end gap-2">
          <Button variant="secondary" onClick={onClose}>
            取消
          </Button>
          <Button once autoFocus loading={isSaving} loadingText="生成中…" onClick={create}>
            生成邀请链接
          </Button>
        </div>
      </div>
    </Sheet>
  );
}
