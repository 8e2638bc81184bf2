/*
 * Shows the poster as an editable drawing in which text layers are picked, moved and resized. A
 * pointer pressed on a layer or handle starts a drag, which is kept in a ref; the moves that
 * follow are turned into layer changes and handed to the parent, and the redrawn poster then leads
 * to a new measurement of the selection box. The box comes from the rendered text, not from the
 * document. All positions are in the drawing's own units, into which pointer positions are
 * converted first.
 */
import { type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react';
import {
  type Box,
  type Handle,
  handlePoint,
  handles,
  movedLayer,
  type Point,
  scaledLayer,
} from '../../model/poster/layer-drag.ts';
import {
  drawnLines,
  type PosterDocument,
  type PosterTextElement,
  posterSizes,
} from '../../model/poster/poster-document.ts';
import { PosterDrawing } from './PosterDrawing.tsx';

/**
 * Space between the text and its selection frame, in the drawing's units.
 */
const AROUND = 6;

/**
 * What was true when the drag began. Layer, point and box are not updated while it lasts, so each
 * move is reckoned from the start.
 */
interface Drag {
  pointerId: number;
  layer: PosterTextElement;
  from: Point;
  box: Box;
  /** The corner or edge that is pulled. When there is none, the whole layer is moved. */
  handle?: Handle;
}

/**
 * Gives nothing for a layer that is not there or has no extent, such as an empty text, so that no
 * frame is drawn around it. Otherwise the space is added on both sides: a text at 100, 50
 * measuring 200 by 40 gives a box at 94, 44 measuring 212 by 52.
 */
function boxOf(layer: SVGGraphicsElement | null | undefined): Box | undefined {
  const { x, y, width, height } = layer?.getBBox() ?? { x: 0, y: 0, width: 0, height: 0 };
  if (width === 0 || height === 0) return undefined;
  return { x: x - AROUND, y: y - AROUND, width: width + 2 * AROUND, height: height + 2 * AROUND };
}

export function PosterCanvas({
  ref,
  poster,
  selectedId,
  onSelect,
  onLayerChange,
}: {
  ref: RefObject<SVGSVGElement | null>;
  poster: PosterDocument;
  selectedId: string | undefined;
  onSelect: (id: string) => void;
  onLayerChange: (id: string, change: Partial<PosterTextElement>) => void;
}) {
  const { elements, orientation } = poster;
  // The rendered text of each layer by its id, filled by the ref callbacks below and read for
  // measuring.
  const layers = useRef(new Map<string, SVGTextElement>());
  // A ref and not state: starting or ending a drag needs no new render, and the move handler must
  // see it at once.
  const drag = useRef<Drag>(undefined);
  const [box, setBox] = useState<Box>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the box changes with the layers and the page
  useEffect(() => {
    // Measures in the next animation frame. If something changes before then, the cleanup cancels
    // the pending frame, so an outdated measurement does not overwrite a newer one.
    const frame = requestAnimationFrame(() => setBox(boxOf(layers.current.get(selectedId ?? ''))));
    return () => cancelAnimationFrame(frame);
  }, [selectedId, elements, orientation]);

  // A finger on a layer or handle drags it; everywhere else it scrolls the page.
  useEffect(() => {
    const drawing = ref.current;
    const keepPage = (event: TouchEvent) => {
      if (event.target instanceof Element && event.target.closest('.poster-layer, .poster-handle'))
        event.preventDefault();
    };
    // Added by hand because React registers touchstart as a passive listener, where preventDefault
    // has no effect.
    drawing?.addEventListener('touchstart', keepPage, { passive: false });
    return () => drawing?.removeEventListener('touchstart', keepPage);
  }, [ref]);

  // Selects the layer in any case, but starts a drag only if the pointer could be placed on the
  // page and the layer has a box.
  function begin(event: PointerEvent<SVGElement>, layer: PosterTextElement, handle?: Handle) {
    const drawing = event.currentTarget.ownerSVGElement;
    const from = drawing && pagePoint(drawing, event);
    // A handle belongs to the frame on show, so its box is the one in state. A layer may be
    // pressed before it is selected, when the state still describes another one, so it is measured
    // afresh.
    const startBox = handle ? box : boxOf(layers.current.get(layer.id));
    event.stopPropagation();
    event.preventDefault();
    onSelect(layer.id);
    if (!from || !startBox) return;
    // With the pointer captured by the drawing, moves and the release reach its handlers even when
    // the pointer leaves it.
    drawing.setPointerCapture(event.pointerId);
    drag.current = { pointerId: event.pointerId, layer, from, box: startBox, ...(handle && { handle }) };
  }

  function move(event: PointerEvent<SVGSVGElement>) {
    const { current } = drag;
    const to = pagePoint(event.currentTarget, event);
    // Ignores a second finger during a drag, and pointers that merely pass over when there is
    // none.
    if (current?.pointerId !== event.pointerId || !to) return;
    const { layer, from, box: startBox, handle } = current;
    // If the pointer goes from 100 by way of 110 to 130, the last call is given 100 and 130, not
    // the step of 20. Steps therefore never add up their errors.
    onLayerChange(
      layer.id,
      handle ? scaledLayer(layer, startBox, handle, to) : movedLayer(layer, from, to, posterSizes[orientation]),
    );
  }

  // Serves release and cancellation alike; another finger being lifted does not end the drag.
  function end(event: PointerEvent<SVGSVGElement>) {
    if (drag.current?.pointerId === event.pointerId) drag.current = undefined;
  }

  const selected = elements.find(({ id }) => id === selectedId);
  const marks =
    selected && box
      ? { box, begin: (event: PointerEvent<SVGElement>, handle: Handle) => begin(event, selected, handle) }
      : null;

  return (
    <PosterDrawing
      ref={ref}
      poster={poster}
      role="group"
      aria-label="花边字画布。拖动文字可移动位置，拖动选中文字的控制点可调整大小。"
      className="poster-canvas block h-auto w-full"
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
      layerProps={(element) => ({
        // The function returned is run by React when the element goes, so a deleted layer does not
        // linger in the map.
        ref: (text) => {
          if (text) layers.current.set(element.id, text);
          return () => void layers.current.delete(element.id);
        },
        role: 'button',
        tabIndex: 0,
        'aria-label': `拖动文字移动：${drawnLines(element.text)[0] || '空白'}`,
        'aria-pressed': element.id === selectedId,
        className: 'poster-layer',
        onPointerDown: (event) => begin(event, element),
        // Covers a click that comes without a pointer press, as assistive technology may send.
        onClick: () => onSelect(element.id),
        // An SVG text is no native button, so Enter and Space have to be handled here.
        // preventDefault keeps Space from scrolling the page.
        onKeyDown: (event) => {
          if (event.key !== 'Enter' && event.key !== ' ') return;
          event.preventDefault();
          onSelect(element.id);
        },
      })}
      belowLayers={marks ? <FingerRings {...marks} /> : null}
      aboveLayers={marks ? <SelectionMarks {...marks} /> : null}
    />
  );
}

/**
 * Turns window coordinates into the drawing's units. On a poster shown at half size, a point 50
 * pixels from its left edge lies at 100. There is no result when the drawing has no screen matrix.
 */
function pagePoint(drawing: SVGSVGElement, { clientX, clientY }: PointerEvent): Point | undefined {
  const toPage = drawing.getScreenCTM()?.inverse();
  return toPage && new DOMPoint(clientX, clientY).matrixTransform(toPage);
}

interface MarksProps {
  box: Box;
  begin: (event: PointerEvent<SVGElement>, handle: Handle) => void;
}

/** On a phone a handle is smaller than a fingertip. What catches it lies under the text, so that the text itself is still moved. */
function FingerRings({ box, begin }: MarksProps) {
  return (
    // biome-ignore lint/a11y/noAriaHiddenOnFocusable: handles take no focus; sliders do the same by keyboard
    <g aria-hidden="true" data-marks>
      {handles.map((handle) => {
        const { x, y } = handlePoint(box, handle);
        return (
          // A round dot as wide as its line, whatever the size of the drawing.
          <path
            key={handle}
            d={`M${x} ${y}h0.01`}
            stroke="transparent"
            strokeWidth={36}
            strokeLinecap="round"
            vectorEffect="non-scaling-stroke"
            className="poster-handle"
            style={{ cursor: `${handle}-resize` }}
            onPointerDown={(event) => begin(event, handle)}
          />
        );
      })}
    </g>
  );
}

/**
 * The dashed frame takes no pointer events, so pressing on it reaches what lies beneath.
 */
function SelectionMarks({ box, begin }: MarksProps) {
  const line = { stroke: '#0b6e45', strokeWidth: 2, vectorEffect: 'non-scaling-stroke' };
  return (
    // biome-ignore lint/a11y/noAriaHiddenOnFocusable: handles take no focus; sliders do the same by keyboard
    <g aria-hidden="true" data-marks>
      <rect {...box} {...line} fill="none" strokeDasharray="6 5" pointerEvents="none" />
      {handles.map((handle) => {
        // The radius is in the drawing's units and shrinks with it: 8 becomes 4 pixels at half
        // size. The outline alone keeps its width, through the non-scaling stroke.
        const { x, y } = handlePoint(box, handle);
        return (
          <circle
            key={handle}
            {...line}
            cx={x}
            cy={y}
            r={8}
            fill="#ffffff"
            className="poster-handle"
            style={{ cursor: `${handle}-resize` }}
            onPointerDown={(event) => begin(event, handle)}
          />
        );
      })}
    </g>
  );
}
