/*
 * Lays out the overview of a circle as a set of sheets: facts, members, managers, linked
 * organizations, help and further management. It fetches nothing; all of it is derived from the
 * circle passed in. The active members are filtered once here and used for both the member panel
 * and the list of managers. Changes are made in the member panel, which calls onChanged to bring
 * in a new circle.
 */
import { Button } from '#core/kit/Button.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { supportEmail } from '#shell/site-settings.ts';
import type { SchoolCircle } from '../../../contract/circles.ts';
import { shownRole } from '../../../model/circle-membership.ts';
import { regionText } from '../../../model/region-text.ts';
import { MemberRow, RoleBadge } from './MemberRow.tsx';
import { MembersPanel } from './MembersPanel.tsx';

/** What everybody who is signed in may know of a circle; its managers run it here. */
export function CircleOverview({ circle, onChanged }: { circle: SchoolCircle; onChanged: () => Promise<unknown> }) {
  // The list can hold members of another status, and these are neither listed nor counted. The
  // panel takes this filtered list instead of reading circle.members, so its count matches.
  const members = circle.members.filter(({ status }) => status === 'ACTIVE');
  // Goes by the role that is shown, which also takes the creator's id into account, not by a raw
  // field. Of the three roles, OWNER and ADMIN remain: with one owner, two admins and five
  // teachers, three rows appear.
  const managers = members.filter((member) => shownRole(member, circle.creatorId) !== 'TEACHER');
  // CSS columns, not a grid, so sheets of unequal height pack closely on wide screens. Each child
  // refuses to break across columns, and the vertical space comes from its own margin, because a
  // column gap only works sideways. The order in the code runs down the first column, then the
  // second.
  return (
    <div className="gap-4 lg:columns-2 [&>*]:mb-4 [&>*]:break-inside-avoid max-md:[&>*]:mb-2">
      <CircleFacts circle={circle} />
      <MembersPanel circle={circle} members={members} onChanged={onChanged} />
      <Sheet>
        <SheetHead title="管理员权限" description="管理员可以审批入圈申请、邀请教师加入、管理成员角色和移除成员。" />
        {managers.length === 0 && <SheetPart className="text-ink-3">暂无管理员</SheetPart>}
        <ul>
          {managers.map((member) => (
            <MemberRow key={member.userId} member={member}>
              <RoleBadge role={shownRole(member, circle.creatorId)} />
            </MemberRow>
          ))}
        </ul>
      </Sheet>
      <Sheet>
        <SheetHead title="关联组织" />
        {circle.sources.organizations.length === 0 && <SheetPart className="text-ink-3">暂无关联组织</SheetPart>}
        {circle.sources.organizations.map(({ id, name, type }) => (
          <SheetPart key={id} className="flex items-center gap-3">
            <span className="min-w-0 flex-1 text-ink wrap-anywhere">{name}</span>
            <Tag>{type === 'SCHOOL' ? '学校圈' : '工作区'}</Tag>
          </SheetPart>
        ))}
        <SheetPart className="text-ink-3 text-note">圈子与个人账号的关联关系，便于跨组织协作与资源共享。</SheetPart>
      </Sheet>
      <Sheet>
        <SheetHead title="使用帮助" />
        <SheetPart>
          <Facts>
            <Fact label="帮助中心">
              <a href="/help" target="_blank" rel="noopener noreferrer" className="text-primary">
                查看文档
              </a>
            </Fact>
            <Fact label="在线客服">
              {supportEmail ? (
                <a href={`mailto:${supportEmail}`} className="text-primary">
                  联系支持
                </a>
              ) : (
                '尚未设置'
              )}
            </Fact>
          </Facts>
        </SheetPart>
      </Sheet>
      <Sheet>
        <SheetHead title="更多管理功能" description="数据导出、批量导入、高级设置等更多管理功能请前往管理后台操作。" />
        <div className="px-5 pb-4 max-md:px-4">
          <Button variant="secondary" disabled>
            管理后台（即将开放）
          </Button>
        </div>
      </Sheet>
    </div>
  );
}

/**
 * The region row is left out when there is no text for it. The creation day is written in Chinese
 * style but in the time zone of the browser: 20:00 UTC already counts as the next day at UTC+8.
 */
function CircleFacts({ circle }: { circle: SchoolCircle }) {
  const region = regionText(circle);
  return (
    <Sheet>
      <SheetHead title="圈子信息" />
      <SheetPart>
        <Facts>
          <Fact label="名称">{circle.name}</Fact>
          <Fact label="企业编号">
            <code className="rounded-stamp bg-sunken px-1.5 py-0.5 font-mono text-small">{circle.slug}</code>
          </Fact>
          {region && <Fact label="区域">{region}</Fact>}
          <Fact label="创建时间">{new Date(circle.createdAt).toLocaleDateString('zh-CN')}</Fact>
          <Fact label="认证状态">
            <StatusBadge>未认证</StatusBadge>
          </Fact>
        </Facts>
      </SheetPart>
    </Sheet>
  );
}
