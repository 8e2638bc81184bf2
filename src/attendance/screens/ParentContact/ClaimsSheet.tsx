/*
 * Shows the open invitations of a class with a way to withdraw them, and below them the claims of
 * parents to approve or refuse. What is shown comes from the load of guardians, and each change
 * goes through its write, which takes the request, the success message or a follow-up step, and
 * the failure message. Because isBusy is shared too, one running write locks the buttons of all
 * rows. Requests carry the version that was read with the record.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { toastSuccess, toastWarning } from '#core/toasts.tsx';
import type { RosterStudent } from '#roster/contract.ts';
import { LONGEST_REASON, SHORTEST_REASON } from '#roster/contract.ts';
import { reviewGuardianClaim, revokeGuardianCampaign } from '../../client/guardian-contact.ts';
import type { GuardianCampaign, GuardianClaim } from '../../contract/guardian-campaigns.ts';
import {
  CAMPAIGN_STATES,
  CLAIM_STATES,
  namesakesFirst,
  openCampaigns,
  scopesText,
} from '../../model/guardian-campaigns.ts';
import type { ClassGuardians } from './use-class-guardians.ts';

/** The invitations that run, and the parents who wait for the teacher's word. */
export function ClaimsSheet({ guardians, className }: { guardians: ClassGuardians; className: string }) {
  // A manual reload is blocked during a read and during a write; the icon spins for a read only.
  const { load, isReading, isBusy } = guardians;
  return (
    <Sheet>
      <SheetHead
        title="邀请与审核"
        count={<span className="max-md:hidden">{className} · 待审核申请会出现在这里。</span>}
      >
        <IconButton label="刷新家长接入" disabled={isReading || isBusy} onClick={() => load.refetch()}>
          <RefreshCw className={isReading ? 'animate-spin' : undefined} />
        </IconButton>
      </SheetHead>
      {openCampaigns(load.data?.campaigns).map((campaign) => (
        <RunningCampaign key={campaign.id} campaign={campaign} guardians={guardians} />
      ))}
      {!load.data ? (
        <SheetPart aria-label="正在读取申请">
          <ListSkeleton rows={3} />
        </SheetPart>
      ) : load.data.claims.length === 0 ? (
        <SheetPart>
          <StatusPanel compact title="暂无待审核申请" description="家长提交身份声明后，申请会出现在这里。" />
        </SheetPart>
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {load.data.claims.map((claim) => (
            // Each reload begins afresh: the class may have changed under what was chosen.
            <ClaimRow
              key={`${claim.id} ${load.dataUpdatedAt}`}
              claim={claim}
              students={load.data.students}
              guardians={guardians}
            />
          ))}
        </ul>
      )}
    </Sheet>
  );
}

/**
 * Withdrawing needs a second confirmation and sends a fixed reason, so the teacher is not asked
 * for one.
 */
function RunningCampaign({ campaign, guardians }: { campaign: GuardianCampaign; guardians: ClassGuardians }) {
  // A status that CAMPAIGN_STATES does not know is shown as it came, so a new one still gives a
  // readable badge. Without linkEnding that part of the line is dropped.
  const { id, version, status, createdAt, expiresAt, visibleScopes, linkEnding } = campaign;
  return (
    <SheetPart className="flex items-center gap-3">
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <span className="text-ink">当前邀请</span>
          <StatusBadge tone="info">{CAMPAIGN_STATES[status] ?? status}</StatusBadge>
          <span className="text-small">有效至 {momentText(expiresAt)}</span>
        </p>
        <p className="text-ink-3 text-note">
          {momentText(createdAt)} 生成{linkEnding && ` · 链接尾号 ${linkEnding}`} · 开放：{scopesText(visibleScopes)}
        </p>
      </div>
      <ConfirmButton
        variant="danger"
        size="sm"
        confirmText="确认撤销邀请？"
        disabled={guardians.isBusy || isGuestPreview()}
        onConfirm={() =>
          guardians.write(
            () => revokeGuardianCampaign(id, version, '教师结束本轮班级家长接入'),
            '本轮邀请已撤销。',
            '撤销邀请失败',
          )
        }
      >
        撤销
      </ConfirmButton>
    </SheetPart>
  );
}

/**
 * Has two modes, told apart by reason: null shows the student select with its buttons, any string,
 * even an empty one, shows the refusal form. The chosen student stays in the row's state while the
 * form is open, so cancelling brings the choice back, but the typed reason is dropped.
 */
function ClaimRow({
  claim,
  students,
  guardians: { isBusy, write, showParentsOf },
}: {
  /**
   * The studentNameHint in it is what the parent typed. It orders the options and labels the
   * controls but is not sent with the decision.
   */
  claim: GuardianClaim;
  students: readonly RosterStudent[];
  guardians: ClassGuardians;
}) {
  // The version goes out as expectedVersion with either decision, which ties the decision to the
  // claim as the teacher saw it.
  const { id, version, studentNameHint, relation, guardianUserId, createdAt, status } = claim;
  // Empty until the teacher picks. Even a single student of the declared name is not selected in
  // advance, so an approval rests on a choice made by hand.
  const [studentId, setStudentId] = useState('');
  /** Null as long as nobody thinks of refusing. */
  const [reason, setReason] = useState<string | null>(null);
  // For everything that sends or leads to sending. The select and the cancel button look at isBusy
  // alone, so in a guest preview a student can be picked but nothing approved or refused.
  const isLocked = isBusy || isGuestPreview();

  // Sends the claim with the chosen student, then moves on to that student's parents. Unlike
  // reject it passes write a function for success, because there is more to do than show a
  // message.
  function approve() {
    // Catches both the untouched select, since '' matches no student, and an id that is not in the
    // list passed in. Nothing is sent in either case.
    if (!students.some((student) => student.id === studentId)) return toastWarning('通过前请选择当前班级中的学生。');
    // With "as const" the decision stays the literal 'APPROVE' and does not widen to string, which
    // a request type with fixed decisions would not accept.
    const review = { decision: 'APPROVE', studentId, reason: '已核对家长声明与学生信息' } as const;
    return write(
      () => reviewGuardianClaim(id, { expectedVersion: version, ...review }),
      () => {
        toastSuccess('申请已通过，家长可按授权范围查看孩子信息。');
        // Uses the studentId from the moment of the click, so the parents shown belong to the
        // student who was approved.
        return showParentsOf(studentId);
      },
      '审核申请失败',
    );
  }

  // Checks the length of the reason at both ends before sending; a reason that fails leaves the
  // form open with its text, ready to be corrected.
  function reject() {
    // Blanks at either end do not count: "  ab  " has a length of 2. The trimmed text is also what
    // gets sent.
    const given = reason?.trim() ?? '';
    if (given.length < SHORTEST_REASON) return toastWarning(`拒绝申请前请填写至少 ${SHORTEST_REASON} 个字的理由。`);
    // The field is given the same limit; this check holds for the text that really goes out.
    // Length counts UTF-16 units, so many emoji count as 2 or more.
    if (given.length > LONGEST_REASON) return toastWarning(`拒绝理由不得超过 ${LONGEST_REASON} 个字符。`);
    // The student is null on purpose, even if one was picked before the refusal form was opened.
    const review = { decision: 'REJECT', studentId: null, reason: given } as const;
    return write(
      () => reviewGuardianClaim(id, { expectedVersion: version, ...review }),
      '申请已拒绝。',
      '审核申请失败',
    );
  }

  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 px-5 py-3 max-md:px-4">
      <div className="min-w-56 flex-1">
        <p className="text-ink">
          声明关系：<span className="font-semibold">{relation}</span> · 孩子姓名：
          <span className="font-semibold">{studentNameHint}</span>
        </p>
        <p className="text-ink-3 text-note">
          申请人 #{guardianUserId} · 申请时间：{momentText(createdAt)} ·{' '}
          <span className="inline-block">{CLAIM_STATES[status] ?? status}</span>
        </p>
      </div>
      {reason === null ? (
        <div className="flex flex-wrap items-center gap-2 max-md:w-full">
          <Select
            aria-label={`为 ${studentNameHint} 选择学生`}
            value={studentId}
            disabled={isBusy}
            onChange={(event) => setStudentId(event.target.value)}
            className="w-56 max-md:w-full"
          >
            <option value="">选择当前班级学生后通过</option>
            {namesakesFirst(students, studentNameHint).map((student) => (
              <option key={student.id} value={student.id}>
                {[student.fullName, student.studentNo].filter(Boolean).join(' · ')}
              </option>
            ))}
          </Select>
          <Button once variant="secondary" disabled={isLocked} onClick={approve}>
            通过
          </Button>
          <Button once variant="ghost" disabled={isLocked} onClick={() => setReason('')}>
            拒绝
          </Button>
        </div>
      ) : (
        <div className="flex w-full flex-col gap-2">
          <LimitedTextarea
            aria-label={`拒绝 ${studentNameHint} 的理由`}
            placeholder="拒绝理由（拒绝时必填）"
            maxLength={LONGEST_REASON}
            value={reason}
            onValueChange={setReason}
            autoFocus
          />
          <div className="flex justify-end gap-2">
            <Button variant="secondary" disabled={isBusy} onClick={() => setReason(null)}>
              取消
            </Button>
            <Button once variant="danger" disabled={isLocked} onClick={reject}>
              拒绝
            </Button>
          </div>
        </div>
      )}
    </li>
  );
}
