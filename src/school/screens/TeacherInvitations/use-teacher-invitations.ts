/*
 * Keeps the state behind a teacher invitation screen: the list, the two form fields, a notice and
 * an error text. Both ways of changing something, sending a new invitation and acting on an
 * existing one, first wipe earlier messages, then run inside their own saver and report through
 * the shared notice. A demo build swaps the request for a local list and changes only that, while
 * otherwise the list is fetched again after each successful request.
 */
import { useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { actOnInvitation, inviteTeacher, listTeacherInvitations } from '../../client/teacher-invitations.ts';
import { LONGEST_INVITATION_DAYS, type TeacherInvitation } from '../../contract/invitations.ts';

const DAY_MS = 86_400_000;

const previewSchool = { organizationName: '青禾实验学校', relationship: 'OWNER' };
const previewInvitation: TeacherInvitation = {
  id: 'preview',
  organizationName: previewSchool.organizationName,
  email: 'teacher@example.cn',
  roleCode: 'organization_teacher',
  status: 'PENDING',
  createdAt: '2026-07-21T10:20:00Z',
  expiresAt: '2026-08-04T12:00:00Z',
};

export function useTeacherInvitations() {
  const load = useLoad(['teacher-invitations'], listTeacherInvitations, !isDemoBuild);
  const [ofPreview, setOfPreview] = useState([previewInvitation]);
  const [email, setEmail] = useState('');
  const [days, setDays] = useState('14');
  const [notice, setNotice] = useState({ text: '', isGood: true });
  const inviting = useSaving();
  const acting = useSaving();

  const context = isDemoBuild ? previewSchool : load.data?.contexts[0];

  const say = (text: string, isGood = true) => setNotice({ text, isGood });

  // Clears both savers, not just the one about to run: the returned error shows the inviting
  // message first, so a stale one there would hide a newer one from an action.
  function begin() {
    say('');
    inviting.setMessage('');
    acting.setMessage('');
  }

  function invite() {
    begin();
    const address = email.trim().toLowerCase();
    if (!address.includes('@')) return inviting.setMessage('请填写有效的教师邮箱。');
    // An empty field turns into NaN and fails the whole number test; "14" gives 14, "1.5" is
    // refused.
    const validDays = Number(days || Number.NaN);
    if (!Number.isInteger(validDays) || validDays < 1 || validDays > LONGEST_INVITATION_DAYS) {
      return inviting.setMessage('邀请有效期需要在 1 至 90 天之间。');
    }
    void inviting.save(async () => {
      if (isDemoBuild) {
        const now = Date.now();
        // Both times come from one reading of the clock, so they lie exactly the chosen days
        // apart: 14 days add 1,209,600,000 ms.
        const [createdAt, expiresAt] = [now, now + validDays * DAY_MS].map((time) => new Date(time).toISOString());
        const made = { ...previewInvitation, id: `preview-${now}`, email: address, createdAt, expiresAt };
        setOfPreview((before) => [made as TeacherInvitation, ...before]);
        say('开发预览邀请已加入列表，未写入生产。');
      } else {
        // False means the invitation exists but its mail failed. That is a notice and not an
        // error, so the form is still emptied below.
        const isSent = await inviteTeacher(address, validDays);
        if (isSent) say('邀请已发送，请让教师从邮件链接完成注册。');
        else say('邀请已创建，但邮件发送失败，请在邀请记录中重发。', false);
        void load.refetch();
      }
      // A request that throws never gets here, so the typed address stays for another try.
      setEmail('');
    }, '邀请发送失败，请稍后重试');
  }

  function act({ id }: TeacherInvitation, action: 'resend' | 'revoke') {
    begin();
    if (isDemoBuild) {
      if (action === 'resend') return say('开发预览邀请已模拟重发，未发送真实邮件。');
      setOfPreview((before) => before.map((row) => (row.id === id ? { ...row, status: 'REVOKED' } : row)));
      return say('开发预览邀请已撤销，未写入生产。');
    }
    void acting.save(async () => {
      const isSent = await actOnInvitation(id, action);
      if (action === 'revoke') say('邀请已撤销。');
      else if (isSent) say('邀请邮件已重新发送。');
      else say('邀请已准备，但邮件发送失败。', false);
      await load.refetch(); // until then the row still offers what was just done
    }, '邀请操作失败，请稍后重试');
  }

  return {
    context,
    mayInvite: isDemoBuild || Boolean(load.data?.contexts.length),
    invitations: isDemoBuild ? ofPreview : (load.data?.invitations ?? []),
    isLoading: !isDemoBuild && load.isFetching,
    loadError: load.isError && !load.isFetching ? messageOf(load.error, '暂时无法读取邀请列表') : '',
    readAgain: load.refetch,
    email,
    setEmail,
    days,
    setDays,
    isSending: inviting.isSaving,
    isActing: acting.isSaving,
    notice,
    error: inviting.message || acting.message,
    invite,
    act,
  };
}

export type TeacherInvitationsState = ReturnType<typeof useTeacherInvitations>;
