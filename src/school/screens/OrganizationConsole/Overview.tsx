/*
 * Sums up the organization in four figures, lists the role contexts of the current account and
 * states whether it may manage. Everything is derived from the console on each render; a demo
 * build takes its roles from a fixed list instead. Both sources are brought to the same shape of
 * id, role and scope, so the markup below doesn't need to tell them apart.
 */
import { Link } from 'react-router';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { placeOfRole } from '../../model/role-texts.ts';
import type { Console } from './use-console.ts';

/**
 * Read in demo builds only. The ids serve as list keys and must stay distinct; the four entries
 * also make the role figure read 4 项.
 */
const previewRoles = [
  { id: 'owner', role: '平台所有者', scope: '全部组织与业务' },
  { id: 'admin', role: '组织管理员', scope: '全校范围' },
  { id: 'homeroom', role: '班主任', scope: '2026级 7班' },
  { id: 'club', role: '班级创建者', scope: '林老师的个人账号 · 机器人社' },
];

/**
 * Figures show an ellipsis while loading and fall back to 0 when there is no bundle afterwards.
 * The link to the members is for managers in the embedded form, since the console on its own has
 * that entry in its navigation.
 */
export function Overview({
  console: { organization, schoolContext, canManage, bundle, isLoading },
  embedded,
}: {
  console: Console;
  embedded: boolean;
}) {
  // Without a school context the list is empty, which gives 0 项 and the text for no roles. A role
  // for which placeOfRole yields an empty text is shown as covering the whole organization.
  const roles = isDemoBuild
    ? previewRoles
    : (schoolContext?.roleContexts ?? []).map((context) => ({
        id: context.id,
        role: context.role,
        scope: placeOfRole(context) || '全组织范围',
      }));
  return (
    <>
      <FigureGrid>
        <Figure
          label="当前组织"
          value={
            <span className="text-lead">
              {isDemoBuild ? '青禾实验学校（预览）' : organization?.name || '尚未加入组织'}
            </span>
          }
        >
          {isDemoBuild ? '开发预览组织' : '组织账号'}
        </Figure>
        <Figure label="教师档案" value={isDemoBuild ? '—' : isLoading ? '…' : (bundle?.profiles.length ?? 0)}>
          教师
        </Figure>
        <Figure label="行政班级" value={isLoading ? '…' : (bundle?.classes.length ?? 0)}>
          历史班级关系不会直接删除
        </Figure>
        <Figure label="角色上下文" value={`${roles.length} 项`}>
          {canManage ? '当前角色具备学校管理能力' : '只读'}
        </Figure>
      </FigureGrid>
      <Sheet>
        <SheetHead title="角色上下文" />
        {roles.length === 0 ? <SheetPart className="text-small">当前没有可切换角色上下文。</SheetPart> : null}
        {roles.length > 0 ? (
          <ul className="grid border-line border-t sm:grid-cols-2 xl:grid-cols-3">
            {roles.map(({ id, role, scope }) => (
              <li key={id} className="min-w-0 px-5 py-3 max-md:px-4">
                <p className="truncate font-semibold text-ink">{role}</p>
                <p className="truncate text-note">{scope}</p>
              </li>
            ))}
          </ul>
        ) : null}
      </Sheet>
      <Sheet>
        <SheetHead title="管理边界">
          {canManage && embedded ? (
            <Link to="/school/organization?view=members" className="text-primary text-small hover:underline">
              组织管理
            </Link>
          ) : null}
        </SheetHead>
        <SheetPart className="text-small">
          <p>{canManage ? '当前角色具备学校管理能力。' : '当前为只读，权限调整请联系上级管理员。'}</p>
          <p>组织单元负责人不自动获得权限；上级授予的管理或只读权限会形成独立角色上下文。</p>
        </SheetPart>
      </Sheet>
    </>
  );
}
