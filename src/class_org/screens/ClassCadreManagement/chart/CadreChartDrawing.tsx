/*
 * Draws a finished layout as one SVG: links first, then the nodes over them, each with its header,
 * note and role cards. It keeps no state; selection, drag and drop target come in as props and
 * only change the look. What can be pressed depends on the handlers given, so with a layout alone
 * it is a still picture. The data attributes on nodes and cards mark the parts in the page; the
 * role name is what the canvas looks for when a press begins.
 */
import type { DOMAttributes, KeyboardEvent, ReactNode, Ref, SVGAttributes } from 'react';
import type { CadreSelection } from '../../../model/cadre/cadre-store.ts';
import type { CadreChartLayout, CadreChartNode } from '../../../model/cadre/chart-layout.ts';
import { CadreRoleCard } from './CadreRoleCard.tsx';

/** Where a position that is being dragged would go. */
export type CadreDropTarget =
  { kind: 'node'; nodeId: string } | { kind: 'role'; nodeId: string; role: string; side: 'before' | 'after' };

/**
 * layout is the only thing needed; the others add size, marks and handling on top of it.
 */
interface DrawingProps {
  layout: CadreChartLayout;
  scale?: number;
  selectedNodeId?: string | null;
  selectedRole?: string | null;
  dragged?: { nodeId: string; role: string } | null;
  dropTarget?: CadreDropTarget | null;
  /** Without these nothing in the drawing can be pressed. */
  onSelectNode?: (nodeId: string) => void;
  onRenameNode?: (nodeId: string) => void;
  onSelectRole?: (role: string) => void;
  /** What opens a menu about a part of the drawing. */
  menuOn?: (selection: CadreSelection) => DOMAttributes<Element>;
  ref?: Ref<SVGSVGElement>;
}

/**
 * Like all measures here in units of the layout, before scaling.
 */
const RADIUS = 20;
/**
 * Line steps of label and note. headerHeight and the places of the cards come from the layout, so
 * larger steps here would run into what lies below.
 */
const LABEL_LINE = 20;
const ANNOTATION_LINE = 17;

/**
 * An estimate, as nothing is measured: 20 for the ends, 10 for a Chinese character, 6 for another.
 * '班级' gives 40, and '3 个岗位' gives 20 + 6 + 6 + 30 = 62.
 */
const pillWidth = (text: string) =>
  [...text].reduce((width, character) => width + (/[\u4e00-\u9fff]/.test(character) ? 10 : 6), 20);

/** For what is drawn: an element of the page would be a button. */
function pressable(
  label: string,
  isPressed: boolean,
  press: (() => void) | undefined,
  pressTwice?: () => void,
): SVGAttributes<SVGGElement> {
  // Without a handler the part gets no role, label or tabIndex either, so the Tab key passes it
  // by. With one, a double click calls press for its clicks before pressTwice, so a node is
  // selected before its renaming starts.
  if (!press) return {};
  return {
    role: 'button',
    tabIndex: 0,
    'aria-label': label,
    'aria-pressed': isPressed,
    className: 'cursor-pointer not-focus-visible:outline-none', // browsers ring what is drawn after a click, too
    onClick: press,
    onDoubleClick: pressTwice,
    // A drawn group isn't clicked by Enter or Space as a real button is, so both call press here.
    // preventDefault stops Space from scrolling the page.
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== 'Enter' && event.key !== ' ') return;
      event.preventDefault();
      press();
    },
  };
}

/**
 * What isn't needed for the frame, such as selection, drag and handlers, goes on unchanged to each
 * node.
 */
export function CadreChartDrawing({ layout, scale = 1, ref, ...parts }: DrawingProps) {
  // Scale changes the outer size only; the viewBox stays in layout units. A layout of 800 by 500
  // at scale 0.5 takes 400 by 250 pixels, with the same coordinates inside.
  const { width, height, nodes, links } = layout;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be drawn
    <svg
      ref={ref}
      xmlns="http://www.w3.org/2000/svg"
      width={width * scale}
      height={height * scale}
      viewBox={`0 0 ${width} ${height}`}
      role="group"
      aria-label="班干部组织架构图"
      className="block select-none font-sans"
    >
      <defs>
        <marker
          id="cadre-hierarchy-arrow"
          viewBox="0 0 10 10"
          refX={8}
          refY={5}
          markerWidth={7}
          markerHeight={7}
          markerUnits="userSpaceOnUse"
          orient="auto"
        >
          <path d="M 0 0 L 10 5 L 0 10 z" fill="var(--color-ink-3)" />
        </marker>
      </defs>
      {nodes.length === 0 ? (
        <text x={24} y={60} fontSize={14} fill="var(--color-ink-2)">
          暂无架构，请添加初始节点或独立部门。
        </text>
      ) : null}
      {links.map(({ id, path }) => (
        <path
          key={id}
          d={path}
          data-parent-link={id}
          data-link-kind="hierarchy"
          fill="none"
          stroke="var(--color-ink-3)"
          strokeWidth={1.75}
          strokeLinecap="round"
          strokeLinejoin="round"
          markerEnd="url(#cadre-hierarchy-arrow)"
        />
      ))}
      {nodes.map((node) => (
        <ChartNode key={node.id} node={node} {...parts} />
      ))}
    </svg>
  );
}

/**
 * One group moved to the node's place, so everything within counts from the node's own corner. The
 * header alone is the button for the node: the cards lie beside it in the tree, not inside it, so
 * a click on a card doesn't select the node as well.
 */
function ChartNode({
  node,
  selectedNodeId,
  selectedRole,
  dragged,
  dropTarget,
  onSelectNode,
  onRenameNode,
  onSelectRole,
  menuOn,
}: Omit<DrawingProps, 'layout' | 'scale' | 'ref'> & { node: CadreChartNode }) {
  const { id, label, width, height, headerHeight, roles } = node;
  // The root has its mark at the left, so its label starts at 52 instead of 16 and lower down. Up
  // to 12 characters keep size 17; a line of 20 shrinks to 220 / 20 = 11.
  const isRoot = node.kind === 'initial';
  const isSelected = id === selectedNodeId;
  // Only for a drop on the node as a whole; a drop beside a card marks that card and leaves the
  // node's frame as it is.
  const isTarget = dropTarget?.kind === 'node' && dropTarget.nodeId === id;
  // Its pill ends 16 units before the node's right edge: in a node 300 wide, '3 个岗位' is 62 wide
  // and starts at 222.
  const pill = isRoot ? '班级' : `${node.roleCount} 个岗位`;
  /** Where there is a note, it has this place. */
  const firstCard = node.annotation.length > 0 ? undefined : roles[0];

  function roleCard(card: CadreChartNode['roles'][number]): ReactNode {
    const { role, assignedCount } = card;
    // Node and role must both match, so a card of the same name in another node isn't faded. The
    // pressed state further down goes by the name alone.
    const isDragged = dragged?.nodeId === id && dragged.role === role;
    const isDropTarget = dropTarget?.kind === 'role' && dropTarget.nodeId === id && dropTarget.role === role;
    // Spoken only, as part of the card's label for screen readers.
    const state = assignedCount > 0 ? `已任命 ${assignedCount} 人` : '待任命';
    return (
      <CadreRoleCard
        key={role}
        card={card}
        data-cadre-role-name={role}
        opacity={isDragged ? 0.35 : undefined}
        dropSide={isDropTarget ? dropTarget.side : null}
        {...pressable(
          `任命岗位 ${role}，${state}，点击查看完整名单`,
          role === selectedRole,
          onSelectRole && (() => onSelectRole(role)),
        )}
        {...menuOn?.({ kind: 'role', nodeId: id, role })}
      />
    );
  }

  // data-selected is left off when false, because the frame's classes ask only whether it is
  // there. Those classes win over the stroke attributes, so a selected node that is also the
  // target has width 2 but keeps its dashes. The header is drawn after the frame and starts 1 unit
  // inside it, which leaves the line visible.
  return (
    <g
      transform={`translate(${node.x} ${node.y})`}
      data-cadre-node-id={id}
      data-cadre-node-kind={node.kind}
      data-selected={isSelected || undefined}
      {...menuOn?.({ kind: 'node', id })}
    >
      <rect
        width={width}
        height={height}
        rx={RADIUS}
        fill="var(--color-sheet)"
        stroke={isRoot || isTarget ? 'var(--color-primary)' : 'var(--color-line-strong)'}
        strokeWidth={isTarget ? 3 : 1}
        strokeDasharray={isTarget ? '6 4' : undefined}
        className="in-data-selected:stroke-2 in-data-selected:stroke-primary"
      />
      <g
        {...pressable(
          `选择节点 ${label}`,
          isSelected,
          onSelectNode && (() => onSelectNode(id)),
          onRenameNode && (() => onRenameNode(id)),
        )}
      >
        <path
          d={`M 1 ${headerHeight} V ${RADIUS} Q 1 1 ${RADIUS} 1 H ${width - RADIUS} Q ${width - 1} 1 ${width - 1} ${RADIUS} V ${headerHeight} Z`}
          fill={isRoot ? 'var(--color-primary-soft)' : 'var(--color-sunken)'}
        />
        {isRoot ? (
          <>
            <rect x={16} y={16} width={26} height={26} rx={6} fill="var(--color-primary)" />
            <text x={29} y={33.5} fontSize={13} fontWeight={600} textAnchor="middle" fill="var(--color-on-primary)">
              班
            </text>
            <text x={52} y={26.5} fontSize={11} fill="var(--color-primary)">
              班级根节点
            </text>
          </>
        ) : null}
        <rect
          x={width - 16 - pillWidth(pill)}
          y={17}
          width={pillWidth(pill)}
          height={23}
          rx={11.5}
          fill="var(--color-sheet)"
        />
        <text
          x={width - 16 - pillWidth(pill) / 2}
          y={17 + 15.5}
          fontSize={11}
          textAnchor="middle"
          fill={isRoot ? 'var(--color-primary)' : 'var(--color-ink-2)'}
        >
          {pill}
        </text>
        {node.lines.map((line, index) => (
          <text
            // biome-ignore lint/suspicious/noArrayIndexKey: lines of one text
            key={index}
            x={isRoot ? 52 : 16}
            y={(isRoot ? 50 : 34) + index * LABEL_LINE}
            // Beside the mark of the root a long line has less room.
            fontSize={isRoot ? Math.min(17, 220 / [...line].length) : 17}
            fontWeight={600}
            fill="var(--color-ink)"
          >
            {line}
          </text>
        ))}
      </g>
      {node.annotation.length > 0 ? (
        <text
          data-cadre-annotation-id={id}
          fontSize={12}
          fill="var(--color-ink-2)"
          {...menuOn?.({ kind: 'annotation', nodeId: id })}
        >
          {node.annotation.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: lines of one text
            <tspan key={index} x={16} y={headerHeight + 20 + index * ANNOTATION_LINE}>
              {line}
            </tspan>
          ))}
        </text>
      ) : null}
      {firstCard ? (
        <text x={16} y={firstCard.y - 11} fontSize={11} fill="var(--color-ink-3)">
          岗位配置
        </text>
      ) : null}
      {roles.map(roleCard)}
    </g>
  );
}
