/*
 * Fills the context menu of the chart for the part it was opened on. The target is resolved to a
 * node id and then to the initial node or a group of the store; from these come the heading, the
 * wording and which entries are enabled. Node entries change nothing here but hand their action to
 * `onAction`, while the canvas entries call the commands they are given.
 */
import type { ReactNode } from 'react';
import { MenuItem, MenuLine } from '#core/kit/Menu.tsx';
import { type CadreSelection, type CadreStore, cadreSelectionNodeId } from '../../../model/cadre/cadre-store.ts';
import { type CadreNodeEdit, siblingsOf } from '../../../model/cadre/edit-cadre-store.ts';

export type CadreNodeAction = CadreNodeEdit | 'role' | 'role-ownership' | 'move-up' | 'move-down' | 'delete';

interface CanvasCommands {
  percentage: string;
  /**
   * Absent when the drawing can't be zoomed further that way; the entry is then disabled.
   */
  zoomOut?: () => void;
  zoomIn?: () => void;
  fit: () => void;
  fullScreen: boolean;
  toggleFullScreen: () => void;
}

const Heading = ({ children }: { children: ReactNode }) => (
  <p className="max-w-60 truncate px-2.5 py-1 text-ink-3 text-note">{children}</p>
);

/** What can be done with the part of the chart on which the menu was opened. */
export function ChartMenuItems({
  store,
  target,
  onAction,
  canvas,
}: {
  store: CadreStore;
  target: CadreSelection;
  onAction: (action: CadreNodeAction) => void;
  canvas: CanvasCommands;
}) {
  const nodeId = cadreSelectionNodeId(target);
  const root = store.initialNode?.id === nodeId ? store.initialNode : null;
  const group = store.groups.find(({ id }) => id === nodeId);
  // The canvas, or an id that the store no longer has, leaves both empty and gets the general
  // name.
  const label = (root ?? group)?.label ?? '架构画布';
  const isNode = target.kind === 'node';
  const isRole = target.kind === 'role';
  const isNote = target.kind === 'annotation';

  // -1 stands for a target that is no position, or one that its group doesn't list.
  const place = isRole ? (group?.roles.indexOf(target.role) ?? -1) : -1;
  // The initial node and the canvas belong to no group, so they have no siblings and both moves
  // are disabled.
  const siblings = group ? siblingsOf(store, group) : {};
  // A position that wasn't found counts as first here and as last below, so it can move neither
  // way. Of three positions, place 0 is first and place 2 is last, since 2 === 3 - 1.
  const isFirst = isRole ? place <= 0 : !siblings.before;
  const isLast = isRole ? place < 0 || place === (group?.roles.length ?? 0) - 1 : !siblings.after;

  const item = (action: CadreNodeAction, text: string, isPossible: boolean) => (
    <MenuItem disabled={!isPossible} danger={action === 'delete'} onClick={() => onAction(action)}>
      {text}
    </MenuItem>
  );
  return (
    <>
      <Heading>{isRole ? target.role : isNote ? `${label} · 注释` : label}</Heading>
      {item('initial', '初始节点', !store.initialNode)}
      {item('child', '下设子部门', isNode)}
      {item('independent', '独立部门', true)}
      {item('role', '设置岗位', group !== undefined && !isNote)}
      {item('annotation', '添加注释', isNode || isNote)}
      {item('rename', '重命名', isNode)}
      {item('role-ownership', '编辑岗位归属', (group?.roles.length ?? 0) > 0)}
      {item('move-up', isRole ? '岗位上移' : '同级上移', !isFirst)}
      {item('move-down', isRole ? '岗位下移' : '同级下移', !isLast)}
      <MenuLine />
      {item('delete', isRole ? '删除岗位' : isNote ? '删除注释' : '删除', target.kind !== 'canvas')}
      <MenuLine />
      <Heading>画布 · {canvas.percentage}</Heading>
      <MenuItem disabled={!canvas.zoomOut} onClick={canvas.zoomOut}>
        缩小画布
      </MenuItem>
      <MenuItem disabled={!canvas.zoomIn} onClick={canvas.zoomIn}>
        放大画布
      </MenuItem>
      <MenuItem onClick={canvas.fit}>适应画布</MenuItem>
      <MenuItem onClick={canvas.toggleFullScreen}>{canvas.fullScreen ? '退出全屏' : '全屏编辑'}</MenuItem>
    </>
  );
}
