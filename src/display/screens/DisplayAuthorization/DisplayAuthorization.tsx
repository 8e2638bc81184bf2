/*
 * Reads the request named by the token in the address, shows which display is asking and until
 * when, and lets the teacher decide. The request and the teacher's classes load side by side, and
 * the decision appears when neither is pending. Once an approval exists, whether given here or
 * found on reading, the closing screen takes the place of the whole page.
 */
import { Presentation } from 'lucide-react';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { useClasses } from '#core/classes/use-classes.ts';
import { Sheet } from '#core/kit/Sheet.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { getDisplayAuthorizationRequest } from '../../client/announcements-api.ts';
import type { DisplayAuthorizationApproval, DisplayAuthorizationRequest } from '../../contract/displays.ts';
import { Approval } from './Approval.tsx';
import { AuthorizationDone } from './AuthorizationDone.tsx';

/** Opened by the phone that has scanned a display's code. */
export default function DisplayAuthorization() {
  const [query] = useSearchParams();
  // Read once, so a later change of the address does not switch the request under the teacher's
  // hands. A missing or blank token becomes '', which loads nothing and leads to the error about
  // an invalid code.
  const [requestToken] = useState(() => query.get('requestToken')?.trim() ?? '');
  // Holds the server's answer from `Approval`. The loaded request is not changed by approving, so
  // this is what brings up the closing screen at once.
  const [approval, setApproval] = useState<DisplayAuthorizationApproval | null>(null);
  const load = useLoad(
    ['display-authorization', requestToken],
    (signal) => getDisplayAuthorizationRequest(requestToken, signal),
    requestToken !== '',
  );
  const classes = useClasses();

  const request = load.data;
  // The second condition covers a page opened again after the approval: the request then arrives
  // as already approved.
  if (approval || request?.status === 'APPROVED') return <AuthorizationDone />;

  // Without a token no request is read, so waiting must not count then; otherwise a load that
  // never starts could hide the error behind the skeleton.
  const isLoading = requestToken !== '' && (load.isPending || classes.isPending);
  // When both loads have failed, the request's error is the one shown.
  const error = requestToken
    ? (load.error ?? classes.error)
    : new Error('二维码授权请求无效，请让大屏重新生成二维码。');

  return (
    <div className="mx-auto w-full max-w-120">
      <header className="mb-4 max-md:my-4 max-md:px-4">
        <p className="flex items-center gap-1.5 text-note">
          <Presentation className="size-3.5" />
          课堂大屏授权
        </p>
        <h1 className="font-semibold text-ink text-page">确认授权设备</h1>
        <p className="mt-0.5 text-small">仅授权所选班级的展示及受控考勤、评价功能，不共享教师登录态。</p>
      </header>
      <Sheet aria-busy={isLoading} className="flex flex-col gap-4 p-5 max-md:px-4">
        {isLoading ? (
          <>
            <p role="status">正在读取授权请求…</p>
            <TextSkeleton />
          </>
        ) : null}
        {request && !isLoading ? (
          <>
            <div className="rounded-control bg-sunken px-4 py-3">
              <p className="font-semibold text-dialog text-ink [overflow-wrap:anywhere]">{request.deviceName}</p>
              <p className="text-small">请求有效至 {momentText(request.expiresAt)}</p>
            </div>
            <Decision
              request={request}
              requestToken={requestToken}
              classes={classes.data ?? []}
              onApproved={setApproval}
            />
          </>
        ) : null}
        {error && !isLoading ? (
          <p role="alert" className="text-bad text-small">
            {messageOf(error, '暂时无法读取大屏授权请求。')}
          </p>
        ) : null}
      </Sheet>
    </div>
  );
}

/**
 * Chooses by the request's status first, so a code no longer valid is reported even to an account
 * without classes. `APPROVED` does not get this far, as the page has already returned. `Approval`
 * is mounted only with at least one class, and after the classes have been read, which its initial
 * choice depends on.
 */
function Decision(props: Parameters<typeof Approval>[0] & { request: DisplayAuthorizationRequest }) {
  if (props.request.status !== 'PENDING') return <p>二维码已失效，请让大屏重新生成。</p>;
  if (props.classes.length > 0) return <Approval {...props} />;
  return <p className="text-warn">当前登录账号没有可授权的班级，请切换有班主任或管理员权限的账号。</p>;
}
