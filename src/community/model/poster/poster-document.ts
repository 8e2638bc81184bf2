import * as z from 'zod/mini';

const colour = z.string().check(z.regex(/^#[0-9a-f]{6}$/i));
const between = (least: number, most: number) => z.number().check(z.minimum(least), z.maximum(most));

export const MOST_LAYERS = 30;
export const MOST_LETTERS = 180;

export const fontSizes = { min: 20, max: 140 };
export const strokeWidths = { min: 0, max: 18 };

const textElement = z.object({
  id: z.string().check(z.minLength(1)),
  text: z.string().check(z.maxLength(MOST_LETTERS)),
  /** Where the anchor stands, in percent of the page's width. */
  x: between(0, 100),
  /** The baseline of the first line, in percent of the page's height. */
  y: between(0, 100),
  fontSize: between(fontSizes.min, fontSizes.max),
  fill: colour,
  stroke: z.union([z.literal('transparent'), colour]),
  strokeWidth: between(strokeWidths.min, strokeWidths.max),
  letterSpacing: between(strokeWidths.min, strokeWidths.max),
  fontFamily: z.enum(['sans-serif', 'serif', 'cursive']),
  // Older drafts hold a number.
  fontWeight: z.pipe(z.coerce.string(), z.enum(['400', '600', '800'])),
  anchor: z.enum(['start', 'middle', 'end']),
});

const posterDocument = z.object({
  version: z.literal(1),
  templateId: z.enum(['culture', 'reading', 'celebration']),
  orientation: z.enum(['portrait', 'landscape']),
  background: colour,
  borderColor: colour,
  borderStyle: z.enum(['none', 'double', 'dotted']),
  elements: z.array(textElement).check(
    z.maxLength(MOST_LAYERS),
    z.refine((elements) => new Set(elements.map(({ id }) => id)).size === elements.length),
  ),
});

export type PosterTextElement = z.output<typeof textElement>;
export type PosterDocument = z.output<typeof posterDocument>;
export type PosterTemplateId = PosterDocument['templateId'];

/** The poster that any value holds, or none. */
export const readPoster = (value: unknown): PosterDocument | undefined => posterDocument.safeParse(value).data;

/** In page units. */
export const posterSizes = {
  portrait: { width: 800, height: 1132, label: 'A4 纵向' },
  landscape: { width: 1132, height: 800, label: 'A4 横向' },
};

const title = {
  id: 'title',
  x: 50,
  y: 54,
  fontSize: 140,
  letterSpacing: 8,
  fontFamily: 'serif',
  fontWeight: '800',
  anchor: 'middle',
} as const;

/** The title's stroke has the colour of the page, so that the letters stand out from what lies under them. */
export const posterTemplates: Record<
  PosterTemplateId,
  { label: string; background: string; borderColor: string; elements: PosterTextElement[] }
> = {
  culture: {
    label: '文明班级',
    background: '#fffdf5',
    borderColor: '#32a66a',
    elements: [{ ...title, text: '文明班级', fill: '#167b4b', stroke: '#fffdf5', strokeWidth: 8 }],
  },
  reading: {
    label: '读书分享',
    background: '#fffaf0',
    borderColor: '#c58d45',
    elements: [{ ...title, text: '与好书相遇', fill: '#9b5d2d', stroke: '#fffaf0', strokeWidth: 8 }],
  },
  celebration: {
    label: '节日板报',
    background: '#fff7f5',
    borderColor: '#d56d62',
    elements: [{ ...title, text: '班级好消息', fill: '#ba493f', stroke: '#fff7f5', strokeWidth: 9 }],
  },
};

export const posterTemplateIds = Object.keys(posterTemplates) as PosterTemplateId[];

export function freshPoster(template: string | null): PosterDocument {
  const templateId = posterTemplateIds.find((id) => id === template) ?? 'culture';
  const { background, borderColor, elements } = posterTemplates[templateId];
  return {
    version: 1,
    templateId,
    orientation: 'landscape',
    background,
    borderColor,
    borderStyle: 'none',
    elements: elements.map((element) => ({ ...element })),
  };
}

export const addedLayer = (): PosterTextElement => ({
  id: `text-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`,
  text: '新增文字',
  x: 50,
  y: 75,
  fontSize: 36,
  fill: '#303a33',
  stroke: 'transparent',
  strokeWidth: 0,
  letterSpacing: 2,
  fontFamily: 'sans-serif',
  fontWeight: '600',
  anchor: 'middle',
});

/** Every change of a poster goes through here: one that a saved draft could not hold is not made. */
export function changePoster(poster: PosterDocument, change: Partial<PosterDocument>): PosterDocument {
  return readPoster({ ...poster, ...change }) ?? poster;
}

export function changeLayer(poster: PosterDocument, id: string, change: Partial<PosterTextElement>): PosterDocument {
  return changePoster(poster, {
    elements: poster.elements.map((element) => (element.id === id ? { ...element, ...change } : element)),
  });
}

/** Characters that XML forbids come along with text copied from other programs, and no picture can be made of them. */
const FORBIDDEN = /[^\t\n\r\u0020-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;

export const drawnLines = (text: string): string[] => text.replace(FORBIDDEN, '').split(/\r\n?|\n/);
