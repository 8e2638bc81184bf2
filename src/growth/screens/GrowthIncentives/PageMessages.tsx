/*
 * Turns the state of the growth page into its messages: a load failure with a retry, a write that
 * is done but not yet read back, an action error, missing rights and a general notice.
 * PageMessages decides which of these apply, and noticeOf picks the one text of the last kind.
 * ActionError is shared with the dialogs, so the page hides its own copy while one is open.
 */
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { describeGrowthError } from '../../model/growth-errors.ts';
import { type GrowthPage, UNANSWERED } from './use-growth-page.ts';

/** What the page has to say of itself: why it shows nothing, what was done, and what went wrong. */
export function PageMessages({ page }: { page: GrowthPage }) {
  const { problem, isUnsynced, isReading, isRead, classId, canManagePoints, readAgain } = page;
  // The hint about missing rights waits for a finished read without a problem and a chosen class,
  // so it does not appear beside a load failure or where no class is selected.
  const mayOnlyLook = isRead && !problem && classId !== '' && !canManagePoints;
  const notice = noticeOf(page);
  // An error of its own goes before the text for an unanswered request, so the two are not shown
  // together.
  const error = page.error || (page.isUnanswered ? UNANSWERED : '');
  return (
    <>
      {problem && (
        <ServiceErrorPanel
          compact
          error={problem}
          fallbackMessage="成长激励服务暂时不可用。"
          retryLabel="重试"
          onRetry={readAgain}
        />
      )}
      {isUnsynced && (
        <StatusPanel
          compact
          tone="success"
          title="写入已完成，页面尚未同步"
          description="服务端已确认本次评价或星粒操作；请重新读取最新余额、规则和兑换记录。"
          action={
            <Button variant="secondary" size="sm" disabled={isReading} onClick={readAgain}>
              重新读取
            </Button>
          }
        />
      )}
      {/* A dialog shows it itself. */}
      <ActionError page={{ error }} className="max-md:px-4 [body:has([role=dialog])_&]:hidden" />
      {mayOnlyLook && (
        <p role="status" className="text-small max-md:px-4">
          当前账户没有成长管理权限，评价、撤销和兑换按钮已禁用。
        </p>
      )}
      {notice && (
        <p role="status" className="text-small max-md:px-4">
          {notice}
        </p>
      )}
    </>
  );
}

/** Why the last action failed: on the page, and in the dialog that covers it. */
export function ActionError({ page: { error }, className }: { page: Pick<GrowthPage, 'error'>; className?: string }) {
  if (!error) return null;
  return (
    <p role="alert" className={className}>
      <span className="text-bad text-small">⚠ {error}</span>
    </p>
  );
}

/**
 * Picks one notice by priority. Without a class it speaks only once the read is over and there are
 * no classes to choose from. With a class, a problem outranks the page's own notice, and that
 * outranks the hint about an empty class.
 */
function noticeOf({ classId, classes, isRead, problem, isLoading, notice, balances }: GrowthPage): string {
  if (classId === '') {
    if (!isRead || classes.length > 0) return '';
    return problem
      ? describeGrowthError(problem, '班级信息暂时不可用。')
      : '当前账号暂无可用班级。组织班级请联系管理员分配，个人班级可自行创建。';
  }
  if (problem) return '成长激励数据暂时无法读取，请点击页面上方“重试”。';
  // An empty balance list means a class without students only after loading has ended; before that
  // the hint would be premature.
  return notice || (!isLoading && balances.length === 0 ? '这个班级还没有学生。' : '');
}
