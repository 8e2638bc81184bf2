/*
 * Runs the panel of photos stored on this device, where they can be exported or deleted. Opening,
 * deleting, clearing and a timer all lead to `refreshCaptureGallery`, which asks the store anew
 * and brings the list in line with it. Each card owns an object URL that keeps its picture in
 * memory, so `cards` is also the record of what has to be revoked. `wireGallery` must run before
 * the buttons, the Escape key and the timer work.
 */
import {
  clearThresholdCaptures,
  deleteThresholdCapture,
  listThresholdCaptures,
  pruneThresholdCaptures,
  type ThresholdCapture,
} from './capture-store.ts';
import { element } from './page.ts';
import { toast } from './toast.ts';

const REFRESH_MS = 30_000;
const BETWEEN_DOWNLOADS_MS = 250;
/**
 * A download may still be reading its address after the click, so the address is not revoked at
 * once.
 */
const ADDRESS_KEPT_MS = 2000;

const gallery = element('threshold-capture-gallery');
const list = element('threshold-capture-gallery-list');
const exportButton = element('threshold-capture-gallery-export', HTMLButtonElement);

interface GalleryCard {
  item: HTMLElement;
  address: string;
}

/** What the list shows, by photo id; none when it shows no photos at all or has yet to be filled. */
let cards: Map<string, GalleryCard> | undefined;
let refreshes = 0;
let openedFrom: Element | null = null;

export function isCaptureGalleryOpen(): boolean {
  return !gallery.hidden;
}

export function openCaptureGallery(): void {
  // Has to be read before the gallery takes the focus, so that closing can give it back.
  openedFrom = document.activeElement;
  gallery.hidden = false;
  gallery.focus();
  // Comes after the gallery is shown: while it is hidden, a refresh only prunes.
  refreshCaptureGallery();
}

export function hideCaptureGallery(): void {
  gallery.hidden = true;
  if (openedFrom instanceof HTMLElement) openedFrom.focus();
}

/** Expired photos go even while the gallery is hidden; full-size pictures are only read to be shown. */
export async function refreshCaptureGallery(): Promise<void> {
  if (gallery.hidden) {
    await pruneThresholdCaptures().catch(() => {});
    return;
  }
  refreshes += 1;
  const mine = refreshes;
  // `undefined` stands for a store that failed, as opposed to an empty one.
  const captures = await listThresholdCaptures().catch(() => undefined);
  // An older listing that arrives late would bring a deleted photo back.
  if (mine !== refreshes) return;
  if (!captures) {
    showLine('本机照片存储暂不可用');
  } else if (captures.length === 0) {
    showLine('暂无本机照片');
  } else {
    showCaptures(captures);
  }
}

export function revokeCaptureGalleryUrls(): void {
  for (const { address } of cards?.values() ?? []) URL.revokeObjectURL(address);
  // A card whose address is revoked must not be used again. Without `cards` the next listing
  // builds all of them anew.
  cards = undefined;
}

function showLine(text: string): void {
  revokeCaptureGalleryUrls();
  const line = document.createElement('li');
  line.className = 'gallery-line';
  line.textContent = text;
  list.replaceChildren(line);
}

function showCaptures(captures: ThresholdCapture[]): void {
  const before = cards ?? new Map<string, GalleryCard>();
  const unchanged = before.size === captures.length && captures.every(({ id }) => before.has(id));
  if (unchanged) return;
  // Cards already there are kept along with their addresses, so only new photos are built. The
  // next line then revokes the addresses of those that are gone.
  cards = new Map(captures.map((capture) => [capture.id, before.get(capture.id) ?? buildCard(capture)]));
  for (const [id, { address }] of before) if (!cards.has(id)) URL.revokeObjectURL(address);
  list.replaceChildren(...[...cards.values()].map(({ item }) => item));
}

function buildCard({ id, capturedAt, blob }: ThresholdCapture): GalleryCard {
  const address = URL.createObjectURL(blob);
  const time = new Date(capturedAt).toLocaleString('zh-CN');
  const item = document.createElement('li');
  item.className = 'capture';

  const image = document.createElement('img');
  image.src = address;
  image.alt = `超阈值抓拍 ${time}`;
  const caption = document.createElement('time');
  caption.dateTime = new Date(capturedAt).toISOString();
  caption.textContent = time;
  const download = document.createElement('a');
  download.href = address;
  download.download = `${id}.jpg`;
  download.textContent = '导出';
  const remove = document.createElement('button');
  remove.type = 'button';
  remove.textContent = '删除';
  remove.onclick = () => change(deleteThresholdCapture(id));

  item.append(image, caption, download, remove);
  return { item, address };
}

async function change(done: Promise<void>): Promise<void> {
  // A store that fails here fails the listing too, which then says so.
  await done.catch(() => {});
  await refreshCaptureGallery();
  // The button just pressed may have vanished with its card. With the focus back on the gallery,
  // Escape still reaches its key handler.
  gallery.focus();
}

async function exportAll(): Promise<void> {
  exportButton.disabled = true;
  try {
    const captures = await listThresholdCaptures();
    if (captures.length === 0) {
      toast('还没有可导出的照片');
      return;
    }
    for (const { capturedAt, blob } of captures) {
      const link = document.createElement('a');
      // Each export makes its own address, since a refresh may revoke those of the cards in the
      // meantime.
      link.href = URL.createObjectURL(blob);
      // Colons are not allowed in file names everywhere: 08:30:00.000Z becomes 08-30-00-000Z.
      link.download = `无声树海抓拍-${new Date(capturedAt).toISOString().replace(/[:.]/g, '-')}.jpg`;
      link.click();
      setTimeout(() => URL.revokeObjectURL(link.href), ADDRESS_KEPT_MS);
      await new Promise((resolve) => setTimeout(resolve, BETWEEN_DOWNLOADS_MS));
    }
    toast(`已导出 ${captures.length} 张照片到浏览器下载目录`);
  } catch {
    toast('导出失败，请稍后重试');
  } finally {
    exportButton.disabled = false;
  }
}

/**
 * To be called once: each further call would start another timer.
 */
export function wireGallery(): void {
  exportButton.onclick = exportAll;
  element('threshold-capture-gallery-clear').onclick = () => change(clearThresholdCaptures());
  element('threshold-capture-gallery-close').onclick = hideCaptureGallery;
  gallery.onkeydown = (event) => {
    if (event.key === 'Escape') hideCaptureGallery();
  };
  setInterval(refreshCaptureGallery, REFRESH_MS);
  refreshCaptureGallery();
}
