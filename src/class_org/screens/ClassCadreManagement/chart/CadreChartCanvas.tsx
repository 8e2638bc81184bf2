/*
 * Turns pointer, wheel-free buttons and keys on the chart into changes of the view or requests to
 * the page. A press starts a gesture, which either pans the view or carries a role card; while a
 * card is carried, a copy floats under the pointer and the drawing marks the target. The view and
 * the drag live in local state, but the store is only read: selecting, moving, renaming and
 * exporting go out through callbacks. Right click, long press and keyboard share one menu, and
 * opening it ends a running drag.
 */
import { Download, Maximize, Minimize, Minus, Plus } from 'lucide-react';
import { type FocusEvent, type KeyboardEvent, type PointerEvent, type Ref, useEffect, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { ContextMenu, useContextMenu } from '#core/kit/ContextMenu.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { usePointerDrag } from '#core/page/use-pointer-drag.ts';
import { useLatest } from '#core/use-latest.ts';
import { type CadreSelection, type CadreStore, cadreSelectionNodeId } from '../../../model/cadre/cadre-store.ts';
import type { CadreChartLayout } from '../../../model/cadre/chart-layout.ts';
import { LEAST_ZOOM, MOST_ZOOM } from '../../../model/cadre/chart-view.ts';
import { CadreChartDrawing, type CadreDropTarget } from './CadreChartDrawing.tsx';
import { CadreRoleCard } from './CadreRoleCard.tsx';
import { type CadreNodeAction, ChartMenuItems } from './ChartMenuItems.tsx';
import { dropTargetAt, selectionAt } from './drop-target.ts';
import { useChartView } from './use-chart-view.ts';

/**
 * Fixed by begin and handed back with each move. For 'pan', x and y are where the view stood at
 * the press, so the whole distance moved is added to them.
 */
type Gesture =
  | { kind: 'pan'; x: number; y: number }
  /** `grab`: from the card's corner to the pointer. */
  | { kind: 'role'; nodeId: string; role: string; grab: { x: number; y: number } };

/**
 * Replaced by each move of a 'role' gesture and cleared at its end. While it is null, no copy
 * floats over the canvas.
 */
interface DraggedRole {
  nodeId: string;
  role: string;
  /** Of the card, in the canvas. */
  left: number;
  top: number;
  /**
   * Null where letting go would change nothing.
   */
  target: CadreDropTarget | null;
}

interface CanvasProps {
  store: CadreStore;
  layout: CadreChartLayout;
  selectedNodeId: string | null;
  selectedRole?: string | null;
  /** Nothing can be changed now; looking around goes on. */
  busy?: boolean;
  fullScreen?: boolean;
  /** The drawing, for the export. */
  drawing?: Ref<SVGSVGElement>;
  onSelectNode: (nodeId: string) => void;
  onSelectRole: (role: string) => void;
  onAction: (action: CadreNodeAction, target: CadreSelection) => void;
  /**
   * Left out, cards can't be carried, and a press on one pans like a press elsewhere.
   */
  onMoveRole?: (nodeId: string, role: string, target: CadreDropTarget) => void;
  onExport: () => void;
  onFullScreen: () => void;
}

/**
 * A factor, not an amount: out is 1 / 1.2, about 0.83, so one step in and one step out cancel each
 * other between the limits.
 */
const ZOOM_STEP = 1.2;

/** The chart to look around in, and to arrange by mouse, finger and keyboard. What is asked for, the page does. */
export function CadreChartCanvas({
  store,
  layout,
  selectedNodeId,
  selectedRole = null,
  busy = false,
  fullScreen = false,
  drawing,
  onSelectNode,
  onSelectRole,
  onAction,
  onMoveRole,
  onExport,
  onFullScreen,
}: CanvasProps) {
  // box is the outer element, against which a dragged card is measured; corner places the drawing
  // within it and scale sizes it.
  const { box, view, scale, corner, zoom, fit, moveTo, reveal } = useChartView(layout);
  const [isMoving, setMoving] = useState(false);
  const [dragged, setDragged] = useState<DraggedRole | null>(null);
  const menu = useContextMenu<CadreSelection>();

  const drag = usePointerDrag<Gesture>({
    onMove(gesture, point) {
      // Set by a move and not by the press, so a plain click keeps the open hand as cursor.
      setMoving(true);
      // A view that stood at x 40 when pressed goes to 55 once the pointer has moved 15 to the
      // right.
      if (gesture.kind === 'pan') return moveTo(gesture.x + point.movedX, gesture.y + point.movedY);
      // Pointer positions count from the window, the floating copy from the canvas. With the
      // pointer at 500, a grab of 30 and the canvas starting at 200, left becomes 270.
      const frame = box.current?.getBoundingClientRect();
      if (!frame) return;
      setDragged({
        nodeId: gesture.nodeId,
        role: gesture.role,
        left: point.x - gesture.grab.x - frame.left,
        top: point.y - gesture.grab.y - frame.top,
        target: dropTargetAt(point.over, point.x, gesture, store),
      });
    },
    onDrop(gesture, point) {
      if (gesture.kind === 'pan') return;
      // Worked out anew from the point of the drop, since the target in dragged belongs to the
      // last move.
      const target = dropTargetAt(point.over, point.x, gesture, store);
      if (target) onMoveRole?.(gesture.nodeId, gesture.role, target);
    },
    onEnd() {
      setMoving(false);
      setDragged(null);
    },
  });

  // The card's rectangle is taken at the press, while it tells exactly where within the card the
  // pointer went down.
  function begin(event: PointerEvent) {
    const selection = selectionAt(event.target as Element);
    const card = (event.target as Element).closest('[data-cadre-role-name]')?.getBoundingClientRect();
    // A press that can't move a card pans instead, so the view can still be shifted by a press on
    // a card while busy.
    if (busy || !onMoveRole || selection.kind !== 'role' || !card) {
      return drag.begin(event, { kind: 'pan', x: view.x, y: view.y });
    }
    // selection brings kind, nodeId and role. The grab is in screen pixels, which fits the
    // floating copy because that is drawn at the current scale, too.
    drag.begin(event, { ...selection, grab: { x: event.clientX - card.left, y: event.clientY - card.top } });
  }

  const { opened } = menu;
  // The node the menu is about becomes the selected one, so page and menu speak of the same node.
  // A target without a node id leaves the selection alone.
  const menuOpens = useLatest((target: CadreSelection) => {
    drag.cancel(); // a long press opens it while the finger still rests on the card
    const nodeId = cadreSelectionNodeId(target);
    if (nodeId) onSelectNode(nodeId);
  });
  // Hangs on the opened menu and not on an event, so that it runs however the menu was opened.
  useEffect(() => {
    if (opened) menuOpens(opened.target);
  }, [opened, menuOpens]);

  /** What browsers do by themselves on some systems only. */
  function openMenuByKey(event: KeyboardEvent) {
    if (event.key !== 'ContextMenu' && !(event.key === 'F10' && event.shiftKey)) return;
    // Keeps a browser that opens a menu on this key from adding its own.
    event.preventDefault();
    const from = event.target as Element;
    // The menu opens at the middle of the focused element's width and at most 28 pixels below its
    // top: at 28 for a node 200 tall, at 20 for a card 40 tall.
    const rect = from.getBoundingClientRect();
    const clientX = rect.left + rect.width / 2;
    const clientY = rect.top + Math.min(rect.height / 2, 28);
    // Sent from the focused element and bubbling, it reaches the same handlers as a right click
    // there, which know the part it is about.
    from.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, button: 2, clientX, clientY }));
  }

  /** The Tab key may lead to a card that is out of sight. */
  function showFocused({ target, currentTarget }: FocusEvent) {
    // Only focus that came by keyboard moves the view; after a click, the drawing would shift
    // under the pointer. The canvas itself and the toolbar's buttons are no SVG elements and are
    // left out.
    if (target !== currentTarget && target instanceof SVGElement && target.matches(':focus-visible')) reveal(target);
  }

  // Missing when nothing is dragged or the layout no longer has the card; then no copy is drawn.
  // The copy sets x and y to 0, since the card's own are its place within the node.
  const draggedCard = dragged && cardOf(layout, dragged);
  const percentage = `${Math.round(scale * 100)}%`;
  // The drawing gets the same value, so while busy the menu is off for the canvas, the nodes and
  // the cards alike.
  const menuOn = busy ? undefined : menu.on;

  return (
    // biome-ignore lint/a11y/useSemanticElements: it lies inside a section
    <div
      ref={box}
      role="region"
      aria-label="可缩放拖拽的架构画布"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: its menu opens by keyboard, too
      tabIndex={0}
      onKeyDown={openMenuByKey}
      onFocus={showFocused}
      {...menuOn?.({ kind: 'canvas' })}
      className={classNames(
        'relative touch-none overflow-clip bg-[radial-gradient(var(--color-line)_1px,transparent_1px)] bg-[length:20px_20px] bg-canvas -outline-offset-2',
        fullScreen ? 'size-full min-h-100' : 'h-[min(62vh,600px)]',
      )}
    >
      <div
        onPointerDown={begin}
        className={classNames('absolute inset-0', isMoving ? 'cursor-grabbing' : 'cursor-grab')}
      >
        <div className="absolute" style={corner}>
          <CadreChartDrawing
            ref={drawing}
            layout={layout}
            scale={scale}
            selectedNodeId={selectedNodeId}
            selectedRole={selectedRole}
            dragged={dragged}
            dropTarget={dragged?.target}
            onSelectNode={onSelectNode}
            onRenameNode={(id) => !busy && onAction('rename', { kind: 'node', id })}
            onSelectRole={onSelectRole}
            menuOn={menuOn}
          />
        </div>
        {dragged && draggedCard ? (
          <svg
            aria-hidden="true"
            width={draggedCard.width * scale}
            height={draggedCard.height * scale}
            viewBox={`0 0 ${draggedCard.width} ${draggedCard.height}`}
            className="pointer-events-none absolute overflow-visible"
            style={{ left: dragged.left, top: dragged.top }}
          >
            <CadreRoleCard card={{ ...draggedCard, x: 0, y: 0 }} />
          </svg>
        ) : null}
      </div>
      <div
        role="toolbar"
        aria-label="架构画布工具"
        className="absolute top-3 right-3 flex max-md:top-auto max-md:right-1/2 max-md:bottom-3 max-md:translate-x-1/2 items-center rounded-control border border-line bg-sheet"
      >
        <IconButton
          size="icon-sm"
          label="缩小架构画布"
          disabled={scale <= LEAST_ZOOM}
          onClick={() => zoom(1 / ZOOM_STEP)}
        >
          <Minus />
        </IconButton>
        <Button
          variant="ghost"
          size="sm"
          aria-label="适应画布并显示缩放比例"
          data-tooltip="适应画布"
          onClick={fit}
          className="min-w-13"
        >
          {percentage}
        </Button>
        <IconButton size="icon-sm" label="放大架构画布" disabled={scale >= MOST_ZOOM} onClick={() => zoom(ZOOM_STEP)}>
          <Plus />
        </IconButton>
        <Button variant="ghost" size="sm" aria-label="适应画布" onClick={fit}>
          适应
        </Button>
        <IconButton size="icon-sm" label="导出班干部架构 SVG" onClick={onExport}>
          <Download />
        </IconButton>
        <IconButton
          size="icon-sm"
          label={fullScreen ? '退出全屏编辑' : '全屏编辑架构'}
          aria-pressed={fullScreen}
          onClick={onFullScreen}
        >
          {fullScreen ? <Minimize /> : <Maximize />}
        </IconButton>
      </div>
      <ContextMenu menu={menu} label="架构画布菜单">
        {(target) => (
          <ChartMenuItems
            store={store}
            target={target}
            onAction={(action) => onAction(action, target)}
            canvas={{
              percentage,
              zoomOut: scale > LEAST_ZOOM ? () => zoom(1 / ZOOM_STEP) : undefined,
              zoomIn: scale < MOST_ZOOM ? () => zoom(ZOOM_STEP) : undefined,
              fit,
              fullScreen,
              toggleFullScreen: onFullScreen,
            }}
          />
        )}
      </ContextMenu>
    </div>
  );
}

/**
 * Looks for the role within the named node only; undefined if either is gone from the layout.
 */
const cardOf = ({ nodes }: CadreChartLayout, { nodeId, role }: { nodeId: string; role: string }) =>
  nodes.find(({ id }) => id === nodeId)?.roles.find((card) => card.role === role);
