/*
 * Draws one page of users, as list rows on a phone and as a table elsewhere, with the pager in the
 * head. It holds no page state: the users come in as `list`, the pager asks the parent for another
 * offset through `onPage`, and a click on a user calls `onShow`. `UserRow` lays out the cells of
 * the table, and `stageText` gives both layouts the same words for the activation stage.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { Ref } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { ListRow, Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import type { ActivationStage, PlatformUserList, PlatformUserRow } from '../../contract/people.ts';
import {
  contactText,
  countText,
  dataStateLabel,
  membershipLabel,
  planLabel,
  registrationMethodLabel,
  userTime,
} from '../../model/people-texts.ts';

/**
 * Further tags are merely counted: five tags show as two and `+3`.
 */
const SHOWN_TAGS = 2;
/**
 * A completed stage gets one fixed text, whatever its label; an open one shows the label.
 */
const stageText = ({ completed, label }: ActivationStage) => (completed ? '已激活' : label);

export function UserTable({
  ref,
  list,
  offset,
  pageSize,
  onPage,
  onShow,
}: {
  ref: Ref<HTMLElement>;
  list: PlatformUserList;
  /**
   * Must be the offset that `list` was asked with, since the shown range is reckoned from it.
   */
  offset: number;
  /**
   * The step of both pager buttons. It must equal the limit of the request, or users are skipped
   * or shown twice; with 50, offset 100 leads to 50 or 150.
   */
  pageSize: number;
  onPage: (offset: number) => void;
  onShow: (userId: number) => void;
}) {
  // Picks one layout to render instead of hiding the other by style, so that each user stands in
  // the document once.
  const phone = usePhone();
  // `hasMore` alone decides whether one can go forward; the total serves the texts.
  const { users, totalUsers, generatedAt, hasMore } = list;
  // Counted from 1: offset 50 begins at 51. With no users at all the range reads 0–0.
  const first = totalUsers === 0 ? 0 : offset + 1;
  // Reckoned from the rows that came, not from the page size: 20 rows at offset 100 end at 120,
  // not at 150.
  const last = Math.min(offset + users.length, totalUsers);
  return (
    <Sheet ref={ref} aria-label="用户列表">
      <SheetHead title="用户列表" count={`共 ${countText(totalUsers)} 位用户 · 更新时间 ${userTime(generatedAt)}`}>
        <span className="text-small">
          {countText(first)}–{countText(last)}
        </span>
        <IconButton
          label="上一页"
          size="icon-sm"
          disabled={offset === 0}
          onClick={() => onPage(Math.max(0, offset - pageSize))}
        >
          <ChevronLeft />
        </IconButton>
        <IconButton label="下一页" size="icon-sm" disabled={!hasMore} onClick={() => onPage(offset + pageSize)}>
          <ChevronRight />
        </IconButton>
      </SheetHead>
      {users.length === 0 ? (
        <SheetPart>
          <p className="py-6 text-center text-ink-3 text-small">没有符合条件的用户。调整筛选条件后重试。</p>
        </SheetPart>
      ) : phone ? (
        users.map((user) => (
          <ListRow
            key={user.userId}
            title={user.displayName}
            note={`#${user.userId} · ${contactText(user)} · ${user.classCount} 个班级`}
            onClick={() => onShow(user.userId)}
          >
            <span className="text-small">{stageText(user.activationStage)}</span>
          </ListRow>
        ))
      ) : (
        <Table scroll>
          <thead>
            <tr>
              <th data-tooltip="固定用户编号，可能不连续">#编号</th>
              <th>用户</th>
              <th>注册方式</th>
              <th>会员</th>
              <th>教学规模</th>
              <th>激活阶段与使用频次</th>
              <th>标签</th>
              <th>最近活跃</th>
            </tr>
          </thead>
          <tbody>
            {users.map((user) => (
              <UserRow key={user.userId} user={user} onShow={onShow} />
            ))}
          </tbody>
        </Table>
      )}
    </Sheet>
  );
}

/**
 * The smaller line beneath the main text of a cell; `block` is what puts the span on a line of its
 * own.
 */
const second = 'block text-ink-3 text-note';

/**
 * The name is a real button, so the detail can be opened from the keyboard; the rest of the row
 * doesn't react to clicks, unlike a `ListRow` on the phone.
 */
function UserRow({ user, onShow }: { user: PlatformUserRow; onShow: (userId: number) => void }) {
  // A stage whose `dataState` is anything but `COMPLETE` keeps its text and count and gets a
  // warning badge as well.
  const { activationStage: stage, manualTags: tags } = user;
  // Cells don't wrap, so the name and contact are cut at a greatest width; the contact's full text
  // stays in its `title`.
  return (
    <tr className="*:py-1.5 *:whitespace-nowrap">
      <td data-tooltip="固定用户编号，筛选或分页不会改变">#{user.userId}</td>
      <td>
        <button type="button" onClick={() => onShow(user.userId)} className="group block text-left">
          <span className="block max-w-48 truncate font-semibold text-ink group-hover:text-primary">
            {user.displayName}
          </span>
          <span className={second}>{user.publicCode}</span>
        </button>
      </td>
      <td>
        <span className="block max-w-48 truncate" title={contactText(user)}>
          {contactText(user)}
        </span>
        <span className={second}>{registrationMethodLabel(user.registrationMethod)}</span>
      </td>
      <td>
        {planLabel(user.plan)}
        <span className={second}>{membershipLabel(user.membershipStatus)}</span>
      </td>
      <td>
        {user.classCount} 个班级
        <span className={second}>{user.studentCount} 名学生</span>
      </td>
      <td>
        {stageText(stage)}
        <span className={second}>
          第 {stage.order}/{stage.totalStages} 步 · 近30天使用 {countText(user.usageEvents30d)} 次
        </span>
        {stage.dataState === 'COMPLETE' ? null : <StatusBadge tone="warning">{dataStateLabel(stage)}</StatusBadge>}
      </td>
      <td>
        {tags.length === 0 ? (
          <span className="text-ink-3">未标记</span>
        ) : (
          <span className="flex items-center gap-1">
            {tags.slice(0, SHOWN_TAGS).map(({ id, name }) => (
              <Tag key={id} className="max-w-28 truncate">
                {name}
              </Tag>
            ))}
            {tags.length > SHOWN_TAGS ? <span className="text-note">+{tags.length - SHOWN_TAGS}</span> : null}
          </span>
        )}
      </td>
      <td>{userTime(user.lastActiveAt)}</td>
    </tr>
  );
}
