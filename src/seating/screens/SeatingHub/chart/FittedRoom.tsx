import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import './seat-chart.css';

/**
 * A room at the zoom that is asked for, or made smaller until it fits; what is still too wide scrolls. In full screen and
 * on paper it fills its box: a `fluid` one by its tracks, another as a picture.
 */
export function FittedRoom({
  leastWidth,
  mostWidth = leastWidth,
  height,
  zoom,
  leastScale,
  isFluid = false,
  fillsBox = false,
  children,
}: {
  /** In full size. Between the two widths it takes what there is. */
  leastWidth: number;
  mostWidth?: number;
  height: number;
  /** In percent; 0 fits it. */
  zoom: number;
  leastScale: number;
  isFluid?: boolean;
  fillsBox?: boolean;
  children: ReactNode;
}) {
  const scroller = useRef<HTMLDivElement>(null);
  const [box, setBox] = useState({ width: leastWidth, height });
  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const observer = new ResizeObserver(([entry]) => {
      if (entry?.contentRect.width) setBox(entry.contentRect);
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  const fitted = Math.min(Math.max(box.width / leastWidth, leastScale), 1);
  const scale = fillsBox ? Math.min(box.width / leastWidth, box.height / height) : zoom ? zoom / 100 : fitted;
  const width = Math.min(Math.max(box.width / scale, leastWidth), mostWidth);
  const look = { '--room-width': `${width}px`, '--room-height': `${height}px`, '--room-scale': scale } as CSSProperties;
  return (
    <div ref={scroller} className="fitted-room" data-fluid={isFluid} data-fills-box={fillsBox} style={look}>
      <div>
        <div>{children}</div>
      </div>
    </div>
  );
}
