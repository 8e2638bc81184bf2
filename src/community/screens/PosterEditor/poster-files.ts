/*
 * Keeps a poster draft in the browser's local storage and turns the drawing on screen into a PNG.
 * The draft functions catch their own errors and answer with a message to show. The export passes
 * the drawing through SVG text, an image and a canvas, and answers with a message for each step
 * that yields nothing.
 */
import { saveFile } from '#core/files/save-file.ts';
import { type PosterDocument, posterSizes, posterTemplates, readPoster } from '../../model/poster/poster-document.ts';

const DRAFT = 'kelvo.resources.poster-draft.v1';

/**
 * There is one key, so each save replaces the draft before it. The try also covers a browser that
 * refuses access to localStorage altogether.
 */
export function savePosterDraft(poster: PosterDocument): { isSaved: boolean; message: string } {
  try {
    localStorage.setItem(DRAFT, JSON.stringify(poster));
    return { isSaved: true, message: '已保存在当前浏览器。草稿不会上传到学校圈。' };
  } catch {
    return { isSaved: false, message: '浏览器没有可用的本地存储空间，当前页面内容仍可继续编辑。' };
  }
}

/**
 * The caller tells success by the presence of poster. Broken JSON throws and ends in the catch,
 * while JSON that readPoster turns down gets its own message.
 */
export function loadPosterDraft(): { poster?: PosterDocument; message: string } {
  try {
    const stored = localStorage.getItem(DRAFT);
    if (stored === null) return { message: '当前浏览器还没有保存过板报草稿。' };
    const poster = readPoster(JSON.parse(stored));
    if (!poster) return { message: '本机草稿格式无法识别，请选择一个版式重新制作。' };
    return { poster, message: '已载入本机草稿。' };
  } catch {
    return { message: '读取本机草稿失败。' };
  }
}

/** Twice as large as the drawing: 1600 × 2264 pixels upright. */
const SCALE = 2;

/** Saves the drawing as a picture, without the marks of the selection, and answers what came of it. */
export async function exportPoster(drawing: SVGSVGElement, poster: PosterDocument): Promise<string> {
  const { width, height } = posterSizes[poster.orientation];
  // Works on a copy, so the selection marks stay on the drawing on screen.
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  for (const mark of copy.querySelectorAll('[data-marks]')) mark.remove();
  copy.setAttribute('width', String(width));
  copy.setAttribute('height', String(height));

  const source = new XMLSerializer().serializeToString(copy);
  const address = URL.createObjectURL(new Blob([source], { type: 'image/svg+xml;charset=utf-8' }));
  try {
    const image = await decoded(address);
    if (!image) return '图片生成失败，请使用打印功能保存 PDF。';
    const canvas = Object.assign(document.createElement('canvas'), { width: width * SCALE, height: height * SCALE });
    const context = canvas.getContext('2d');
    if (!context) return '当前浏览器不支持图片导出，请使用打印功能保存 PDF。';
    // An upright poster is drawn at 800 × 1132 units, which this scale spreads over all 1600 ×
    // 2264 pixels.
    context.scale(SCALE, SCALE);
    context.drawImage(image, 0, 0, width, height);
    const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    if (!picture) return '图片生成失败，请重试或使用打印功能。';
    saveFile(picture, `${posterTemplates[poster.templateId].label}.png`);
    return '作品图片已导出。';
  } finally {
    URL.revokeObjectURL(address);
  }
}

/**
 * Answers null instead of rejecting, so the caller can handle failure with a plain check.
 */
const decoded = (address: string) =>
  new Promise<HTMLImageElement | null>((resolve) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => resolve(null);
    image.src = address;
  });
