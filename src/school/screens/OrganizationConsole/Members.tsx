/*
 * Lists the members of the organization that match the search and lets a manager change their role
 * or remove them. A press on a row goes through setRole or remove, which build the request and the
 * texts for it, and then through change, which sends it, reloads the list and reports the outcome.
 * The list, its loading state and the right to manage come from the console, so this component
 * keeps no state of its own. Readers without that right see the same rows without the column of
 * actions.
 */
import { RefreshCw } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { messageOf } from '#core/request/errors.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { removeOrganizationMember, setOrganizationMemberRole } from '../../client/organization-api.ts';
import type { MemberRole, OrganizationMember } from '../../contract/members.ts';
import { isAdmin, membersMatching } from '../../model/members.ts';
import type { Console } from './use-console.ts';

/**
 * Built once for the module and shared by the rows, as constructing a formatter costs far more
 * than using it.
 */
const dateFormat = new Intl.DateTimeFormat('zh-CN');
/**
 * The keys are the role values sent to the server, so setRole can look up the label of the role
 * that it asks for.
 */
const ROLE_LABELS = { organization_admin: '管理员', organization_teacher: '教师' } as const;

/**
 * Stands in the middle of a sentence, so a missing name becomes a neutral phrase; the table shows
 * the first eight characters of the user id instead.
 */
const nameOf = ({ fullName }: OrganizationMember) => fullName || '该成员';
const roleOf = (member: OrganizationMember) => (isAdmin(member) ? '管理员' : '教师');

export function Members({ console, search }: { console: Console; search: string }) {
  const { canManage, members, organization, say } = console;
  // The search narrows the rows and the number beside the title, while the count of active
  // teachers comes from the console and stays as it is.
  const listed = membersMatching(members.list, search);
  const adminCount = listed.filter(isAdmin).length;
  const isSearching = search !== '';

  // Takes the request as a function, so that a request which fails at once is caught here too. The
  // outcome is told through say either way, which is why the callers can drop the promise with
  // void.
  async function change(send: (organizationId: string) => Promise<void>, done: string, failed: string) {
    try {
      await send(organization?.id ?? '');
      // Awaited before the message, so the success text appears when the reload has finished. A
      // failed request jumps past both lines to the catch.
      await members.reload();
      say(done);
    } catch (error) {
      // The caller's text is handed over along with the error, for messageOf to choose the
      // wording.
      say(messageOf(error, failed));
    }
  }

  function setRole(member: OrganizationMember, role: MemberRole) {
    const name = nameOf(member);
    const label = ROLE_LABELS[role];
    // Asked here because the role button is a plain Button; removal has its question in
    // ConfirmButton, so remove doesn't ask again. Declining returns before a request is built.
    if (!window.confirm(`确认将 ${name} 设为${label}？`)) return;
    const send = (organizationId: string) => setOrganizationMemberRole(organizationId, member.userId, role);
    void change(send, `${name} 角色已更新为${label}。`, '角色变更失败');
  }

  function remove(member: OrganizationMember) {
    const send = (organizationId: string) => removeOrganizationMember(organizationId, member.userId);
    void change(send, `${nameOf(member)} 已移出组织。`, '移除成员失败');
  }

  // The order decides the text: an empty list that is still loading isn't reported as a search
  // without matches, and a search without matches isn't reported as an organization without
  // members.
  function emptyText() {
    if (members.isLoading) return '正在加载成员数据…';
    if (isSearching) return '没有匹配搜索条件的成员。';
    return isDemoBuild ? '预览模式未加载组织成员。' : '当前组织暂无成员数据。';
  }

  return (
    <Sheet>
      <SheetHead
        kicker="组织成员"
        title="成员列表"
        description={`在职教师 ${members.activeTeacherCount} 人${isSearching ? ` · 搜索"${search}"` : ''}`}
      >
        <span role="status" className="text-small">
          {members.isLoading ? '加载中…' : `${listed.length} 人`}
        </span>
        {canManage ? (
          <Button
            variant="secondary"
            size="sm"
            aria-label="刷新成员"
            paused={members.isLoading}
            onClick={() => void members.reload()}
          >
            <RefreshCw className={classNames(members.isLoading && 'animate-spin')} />
            刷新
          </Button>
        ) : null}
      </SheetHead>
      {members.error ? (
        <SheetPart role="alert" className="text-bad text-small">
          {members.error}
        </SheetPart>
      ) : null}
      {canManage || isDemoBuild ? null : (
        <SheetPart className="text-small">您当前为教师角色，只能查看成员列表；管理操作请由管理员执行。</SheetPart>
      )}
      {listed.length === 0 ? (
        <SheetPart className="text-small">{emptyText()}</SheetPart>
      ) : (
        <Table>
          <thead>
            <tr>
              <th>姓名</th>
              <th className="max-md:hidden">角色</th>
              <th className="max-md:hidden">状态</th>
              <th className="max-md:hidden">加入时间</th>
              {canManage ? <th className="text-right! print:hidden">操作</th> : null}
            </tr>
          </thead>
          <tbody>
            {listed.map((member) => {
              const { userId, fullName, status, joinedAt } = member;
              // A missing date becomes an empty string, which the cells replace with their own
              // wording. A date that is present must be parseable, because format throws a
              // RangeError on an invalid one.
              const joined = joinedAt ? dateFormat.format(new Date(joinedAt)) : '';
              const isLastAdmin = isAdmin(member) && adminCount <= 1;
              return (
                <tr key={userId}>
                  <th scope="row">
                    {fullName || userId.slice(0, 8)}
                    <span className="block font-normal text-ink-3 text-note md:hidden">
                      {roleOf(member)} · {joined || '加入时间未知'}
                    </span>
                  </th>
                  <td className="max-md:hidden">{roleOf(member)}</td>
                  <td className="max-md:hidden">{status === 'ACTIVE' ? '在职' : status}</td>
                  <td className="max-md:hidden">{joined || '—'}</td>
                  {canManage ? (
                    <td className="py-1! text-right!">
                      <span className="inline-flex flex-wrap items-center justify-end gap-1">
                        <Button
                          once
                          variant="ghost"
                          size="sm"
                          disabled={isLastAdmin}
                          onClick={() =>
                            setRole(member, isAdmin(member) ? 'organization_teacher' : 'organization_admin')
                          }
                        >
                          {isAdmin(member) ? '降级为教师' : '设为管理员'}
                        </Button>
                        <ConfirmButton
                          variant="ghost"
                          size="sm"
                          disabled={isLastAdmin}
                          confirmText="确认移除成员？"
                          consequence="在本校的班级与任教关系会一并结束"
                          onConfirm={() => remove(member)}
                        >
                          移除
                        </ConfirmButton>
                      </span>
                    </td>
                  ) : null}
                </tr>
              );
            })}
          </tbody>
        </Table>
      )}
    </Sheet>
  );
}
