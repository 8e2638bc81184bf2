/*
 * Shows a student's guardians in two parts: the links in force as a list, and the invites with
 * their state as a table. Both are driven by their props and keep no data of their own; a
 * confirmed revocation hands the whole link or invite back to the parent, which does the write.
 * The two share the wording of the visible scopes.
 */
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Table } from '#core/kit/Table.tsx';
import { momentText } from '#core/time/moment-text.ts';
import {
  GUARDIAN_SCOPE_LABELS,
  type GuardianInvite,
  type GuardianLink,
  type GuardianVisibleScope,
} from '../contract/guardians.ts';

/**
 * Keyed by plain strings, so a status without an entry here is still accepted: the table then
 * shows the raw status.
 */
const STATUS_LABELS: Record<string, string> = {
  PENDING: '待使用',
  ACCEPTED: '已接受',
  REVOKED: '已撤销',
  EXPIRED: '已过期',
};

/**
 * Joins the labels in the order given. Without scopes the text is empty, which the link list
 * replaces by 无.
 */
const scopesText = (scopes: readonly GuardianVisibleScope[]) =>
  scopes.map((scope) => GUARDIAN_SCOPE_LABELS[scope]).join('、');

export function GuardianLinkList({
  links,
  disabled,
  onRevoke,
}: {
  links: readonly GuardianLink[];
  disabled: boolean;
  /**
   * Gets the whole link and not just its id, because the parent needs its version too.
   */
  onRevoke: (link: GuardianLink) => void;
}) {
  // Links in other states are dropped here, so the parent may pass all it has read. If none is
  // left, no empty frame is drawn.
  const active = links.filter(({ status }) => status === 'ACTIVE');
  if (active.length === 0) return null;
  return (
    <ul aria-label="已生效家长绑定" className="divide-y divide-line rounded-control border border-line">
      {active.map((link) => (
        <li key={link.id} className="flex items-center gap-3 px-4 py-2">
          <div className="min-w-0 flex-1">
            <p className="font-semibold text-ink">{link.relation} · 已绑定</p>
            <p className="text-note">
              可见：{scopesText(link.visibleScopes) || '无'} · 家长用户 #{link.guardianUserId}
            </p>
          </div>
          <ConfirmButton
            variant="danger"
            size="sm"
            confirmText="确认撤销绑定？"
            disabled={disabled}
            onConfirm={() => onRevoke(link)}
          >
            撤销绑定
          </ConfirmButton>
        </li>
      ))}
    </ul>
  );
}

export function GuardianInviteTable({
  invites,
  isLoading,
  disabled,
  onRevoke,
}: {
  /** Absent as long as they could not be read. */
  invites: readonly GuardianInvite[] | undefined;
  /**
   * Looked at before `invites`, which is also absent during the first read.
   */
  isLoading: boolean;
  disabled: boolean;
  onRevoke: (invite: GuardianInvite) => void;
}) {
  if (isLoading) return <p className="text-small">正在读取邀请码…</p>;
  // Not loading and still no list means that reading failed. Nothing is shown then, as the
  // sentence below would wrongly say that no invite was ever issued.
  if (!invites) return null;
  // An empty list is a real answer, unlike an absent one, and gets its own sentence.
  if (invites.length === 0) return <p className="text-small">还没有签发过邀请码。</p>;
  return (
    <Table dense scroll className="whitespace-nowrap">
      <thead>
        <tr>
          <th>关系</th>
          <th>可见范围</th>
          <th>状态</th>
          <th>有效至</th>
          <th data-number className="print:hidden">
            操作
          </th>
        </tr>
      </thead>
      <tbody>
        {invites.map((invite) => (
          <tr key={invite.id}>
            <td>{invite.relation}</td>
            <td>{scopesText(invite.visibleScopes)}</td>
            <td>
              <StatusBadge tone={invite.status === 'PENDING' ? 'success' : 'muted'}>
                {STATUS_LABELS[invite.status] ?? invite.status}
              </StatusBadge>
            </td>
            <td>{momentText(invite.expiresAt)}</td>
            <td data-number>
              {invite.status === 'PENDING' && (
                <ConfirmButton
                  variant="danger"
                  size="sm"
                  confirmText="确认撤销邀请码？"
                  disabled={disabled}
                  onConfirm={() => onRevoke(invite)}
                >
                  撤销
                </ConfirmButton>
              )}
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
