import type { ComponentProps, ReactNode } from 'react';
import {
  drawnLines,
  type PosterDocument,
  type PosterTextElement,
  posterSizes,
} from '../../model/poster/poster-document.ts';

const LINE_HEIGHT = 1.55;

type PosterDrawingProps = Omit<ComponentProps<'svg'>, 'children'> & {
  poster: PosterDocument;
  /** What else a layer's text carries, as the way it is chosen. */
  layerProps?: (element: PosterTextElement) => ComponentProps<'text'>;
  belowLayers?: ReactNode;
  aboveLayers?: ReactNode;
};

/**
 * The poster as it is shown, exported and printed. A picture knows neither the page's language, by which the browser
 * chooses Chinese letters, nor its rules for text: the drawing brings its own.
 */
export function PosterDrawing({ poster, layerProps, belowLayers, aboveLayers, ...rest }: PosterDrawingProps) {
  const { width, height } = posterSizes[poster.orientation];
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: named by whoever shows it
    <svg xmlns="http://www.w3.org/2000/svg" viewBox={`0 0 ${width} ${height}`} {...rest}>
      <g style={{ all: 'initial' }}>
        <g lang="zh-CN">
          <rect width={width} height={height} fill={poster.background} />
          <Border poster={poster} width={width} height={height} />
          {belowLayers}
          {poster.elements.map((element) => (
            <text
              key={element.id}
              {...layerProps?.(element)}
              xmlSpace="preserve"
              textAnchor={element.anchor}
              fill={element.fill}
              stroke={element.stroke}
              strokeWidth={element.strokeWidth}
              strokeLinejoin="round"
              paintOrder="stroke"
              fontSize={element.fontSize}
              fontFamily={element.fontFamily}
              fontWeight={element.fontWeight}
              letterSpacing={element.letterSpacing}
            >
              {drawnLines(element.text).map((line, index) => (
                <tspan
                  // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place
                  key={index}
                  x={(width * element.x) / 100}
                  y={(height * element.y) / 100 + index * LINE_HEIGHT * element.fontSize}
                >
                  {line}
                </tspan>
              ))}
            </text>
          ))}
          {aboveLayers}
        </g>
      </g>
    </svg>
  );
}

function Border({ poster, width, height }: { poster: PosterDocument; width: number; height: number }) {
  const { borderStyle, borderColor } = poster;
  if (borderStyle === 'none') return null;
  const outer = { x: 24, y: 24, width: width - 48, height: height - 48, rx: 18, fill: 'none', stroke: borderColor };
  if (borderStyle === 'dotted')
    return <rect {...outer} strokeWidth={14} strokeDasharray="1 28" strokeLinecap="round" />;
  return (
    <>
      <rect {...outer} strokeWidth={8} />
      <rect {...outer} x={42} y={42} width={width - 84} height={height - 84} rx={12} strokeWidth={2} opacity={0.55} />
    </>
  );
}
