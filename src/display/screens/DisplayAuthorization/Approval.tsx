/*
 * Lets the teacher choose a class and approve the display's request for it. Each choice starts a
 * load that shows whether this account may act for the class, and the button opens only when that
 * load has succeeded. The approval then goes to the server, and its answer to `onApproved`; a
 * failure stays here as a message under the button.
 */
import { useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { hasStatus, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { getSelectedClassId, pickClassContext } from '#core/request/request-context.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { nameWithCode } from '#roster/parts/PageClassSelect.tsx';
import { approveDisplayAuthorizationRequest, listDisplayDevices } from '../../client/announcements-api.ts';
import type { DisplayAuthorizationApproval, DisplayAuthorizationRequest } from '../../contract/displays.ts';

/** For which class? Whether the teacher may do this for a class is asked as soon as it is chosen. */
export function Approval({
  request,
  requestToken,
  classes,
  onApproved,
}: {
  request: DisplayAuthorizationRequest;
  requestToken: string;
  classes: readonly ClassRecord[];
  onApproved(approval: DisplayAuthorizationApproval): void;
}) {
  // Picked once, at mounting, from the classes given then and the class selected elsewhere; ''
  // stands for no choice. The list should therefore be complete before this is mounted.
  const [classId, setClassId] = useState(() => {
    const ids = classes.map(({ id }) => id);
    return pickClassContext(ids, null, getSelectedClassId()) ?? '';
  });
  // Listing the class's displays serves as the question of permission: the list itself is not
  // used, only whether it came or failed. The class id is part of the key, so one class's answer
  // is not taken for another's, and '' asks nothing.
  const eligibility = useLoad(
    ['display-eligibility', classId],
    (signal) => listDisplayDevices(classId, false, signal),
    classId !== '',
  );
  // Called without `say`, so failures are read from `message` and shown in the page rather than as
  // a toast.
  const { isSaving, message, setMessage, save } = useSaving();

  // `onApproved` runs only after the server has answered; when the call fails it is skipped, and
  // the teacher can press again.
  const approve = () =>
    save(async () => {
      const { deviceName } = request;
      onApproved(await approveDisplayAuthorizationRequest(requestToken, classId, deviceName, randomUuidV4()));
    }, '大屏授权失败，请刷新后重试。');

  return (
    <>
      <Field label="验证授权班级">
        <Select
          value={classId}
          disabled={isSaving}
          onChange={({ target }) => {
            // A message about the former class would mislead beside the new one, so it goes with
            // the change.
            setClassId(target.value);
            setMessage('');
          }}
        >
          <option value="">请选择班级</option>
          {classes.map((record) => (
            <option key={record.id} value={record.id}>
              {nameWithCode(record)}
            </option>
          ))}
        </Select>
      </Field>
      {classId ? <Eligibility load={eligibility} /> : null}
      <Button
        size="lg"
        block
        loading={isSaving}
        loadingText="授权中…"
        disabled={!classId || !eligibility.isSuccess}
        onClick={approve}
      >
        确认授权大屏
      </Button>
      {message ? (
        <p role="alert" className="text-bad text-small">
          {message}
        </p>
      ) : null}
    </>
  );
}

/**
 * An error is looked at first, then success; what remains is the wait for an answer.
 */
function Eligibility({ load: { error, isSuccess } }: { load: { error: Error | null; isSuccess: boolean } }) {
  if (error) {
    // A 403 is an answer about this account, while any other error leaves the question open, hence
    // the two fallback texts.
    const isForbidden = hasStatus(error, 403);
    return (
      <p role="alert" className="text-small text-warn">
        {messageOf(error, isForbidden ? '当前账号无权授权这个班级。' : '暂时无法验证该账号的授权资格，请稍后重试。')}
      </p>
    );
  }
  return (
    <p role="status" className="text-small">
      {isSuccess
        ? '已确认当前账号可以授权所选班级，点击确认后才会创建班级范围内的大屏授权。'
        : '正在由服务端核验当前账号的班级授权资格…'}
    </p>
  );
}
