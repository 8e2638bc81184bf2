/*
 * Puts the poster editor together and owns its state: the poster, the version last kept, the
 * selected layer and a status message. Canvas and side panel get the poster from here and send
 * back partial changes, which are applied through the functions of the poster model. Replacing the
 * whole poster, by a template or a draft, first asks whether unsaved work may go. Selection is
 * held as an id and looked up at each render, so the panel shows the layer's current values.
 */
import { ArrowLeft, Download, FolderOpen, Printer, RotateCcw, Save } from 'lucide-react';
import { useRef, useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { mayDrop, useUnsavedWork } from '#core/page/unsaved-work.ts';
import {
  addedLayer,
  changeLayer,
  changePoster,
  freshPoster,
  type PosterDocument,
  type PosterTextElement,
  posterSizes,
} from '../../model/poster/poster-document.ts';
import { LayerStyle } from './LayerStyle.tsx';
import { PosterCanvas } from './PosterCanvas.tsx';
import { Layers, PageStyle, Templates } from './poster-controls.tsx';
import { exportPoster, loadPosterDraft, savePosterDraft } from './poster-files.ts';
import './poster.css';

/** What the controls change stays in sight, where the phone has room for both. */
const staysOnPhones = 'max-md:[@media(min-height:740px)]:sticky max-md:top-(--top-bar) max-md:z-10';

export default function PosterEditor() {
  const [search] = useSearchParams();
  // The function form builds the starting poster once, on the first render; a later change of the
  // address's `template` does not replace the poster being edited.
  const [poster, setPoster] = useState(() => freshPoster(search.get('template')));
  /** As it was begun or saved last: leaving loses nothing of it. */
  const [kept, setKept] = useState(poster);
  // Compared by identity, not by content: a poster edited back to its old look still counts as
  // changed if it is a new object. Wherever a whole poster is taken over, the same object must
  // therefore go to both setPoster and setKept.
  const isChanged = poster !== kept;
  useUnsavedWork(isChanged);
  // Relies on the template having a layer with the id `title`. If there is none, nothing is
  // selected and the style panel stays away.
  const [selectedId, setSelectedId] = useState<string | undefined>('title');
  const [message, setMessage] = useState('');
  // Filled by PosterCanvas with its SVG element and read by the PNG export, which does nothing
  // while it is still null.
  const drawing = useRef<SVGSVGElement>(null);

  const isUpright = poster.orientation === 'portrait';
  const selected = poster.elements.find(({ id }) => id === selectedId);

  // Used both for choosing a template and for resetting, which passes the current template's id.
  // If the user declines to drop unsaved work, poster, selection and message all stay as they are.
  function startFrom(template: string) {
    if (!mayDrop(isChanged)) return;
    const fresh = freshPoster(template);
    setPoster(fresh);
    setKept(fresh);
    setSelectedId('title');
    setMessage('已载入版式。需要保留原稿时，请先保存到本机。');
  }

  // For settings of the whole page. Clearing the message keeps an earlier notice, such as one
  // about saving, from standing beside a poster that has since changed.
  function restyle(change: Partial<PosterDocument>) {
    setPoster((latest) => changePoster(latest, change));
    setMessage('');
  }

  // Pointer moves can come faster than renders, so each change is applied to the latest poster and
  // not to the one this render saw; otherwise a later move could undo what an earlier one set.
  const dragLayer = (id: string, change: Partial<PosterTextElement>) =>
    setPoster((latest) => changeLayer(latest, id, change));

  // The new layer goes to the end of the list. SVG paints in document order, so it lies on top of
  // the others, and it is selected at once for editing.
  function addLayer() {
    const layer = addedLayer();
    setPoster(changePoster(poster, { elements: [...poster.elements, layer] }));
    setSelectedId(layer.id);
  }

  // Selection passes to the first layer left: deleting `title` from `title`, `date` selects
  // `date`. After the last layer is deleted nothing is selected and the style panel disappears.
  function deleteLayer(id: string) {
    const elements = poster.elements.filter((element) => element.id !== id);
    setPoster(changePoster(poster, { elements }));
    setSelectedId(elements[0]?.id);
  }

  // Asks before reading the draft. The message is shown whether or not there was one to load;
  // without a poster in the result, the current work and its unsaved mark remain.
  function loadDraft() {
    if (!mayDrop(isChanged)) return;
    const draft = loadPosterDraft();
    setMessage(draft.message);
    if (!draft.poster) return;
    setPoster(draft.poster);
    setKept(draft.poster);
    setSelectedId(draft.poster.elements[0]?.id);
  }

  function saveDraft() {
    const { isSaved, message } = savePosterDraft(poster);
    // Only a successful save moves the mark. After a failure the poster still counts as unsaved,
    // so leaving or loading something else keeps asking.
    if (isSaved) setKept(poster);
    setMessage(message);
  }

  return (
    <PageShell
      header={
        <PageHeader
          kicker={
            <Link
              to="/resources"
              className="mb-1 inline-flex items-center gap-1.5 text-ink-2 text-small hover:text-ink"
            >
              <ArrowLeft className="size-3.5" />
              返回资源专区
            </Link>
          }
          title="花边字"
          description="描边作用于文字字形，可单独设置颜色和宽度。"
          actions={
            <>
              <Button variant="secondary" onClick={loadDraft}>
                <FolderOpen />
                载入草稿
              </Button>
              <Button variant="secondary" onClick={saveDraft}>
                <Save />
                保存到本机
              </Button>
              <Button variant="secondary" onClick={() => window.print()}>
                <Printer />
                打印 / PDF
              </Button>
              <Button onClick={async () => drawing.current && setMessage(await exportPoster(drawing.current, poster))}>
                <Download />
                导出 PNG
              </Button>
            </>
          }
        />
      }
    >
      <div className="grid items-start gap-4 max-md:gap-2 lg:grid-cols-[minmax(0,1fr)_320px]">
        <div className="max-md:contents lg:sticky lg:top-[calc(var(--top-bar)+16px)]">
          <Sheet aria-label="花边字画布预览" className={isUpright ? undefined : staysOnPhones}>
            <div className="flex min-h-14 flex-wrap items-center justify-between gap-x-3 border-line border-b px-5 py-2.5 max-md:px-4">
              <p className="text-small">
                <span className="font-semibold text-ink">{posterSizes[poster.orientation].label}</span> ·
                拖动文字移动，拖角点调大小
              </p>
              <Button variant="ghost" size="sm" onClick={() => startFrom(poster.templateId)}>
                <RotateCcw />
                重置版式
              </Button>
            </div>
            <div className="bg-sunken p-6 max-md:p-4">
              <div
                data-upright={isUpright || undefined}
                className={classNames(
                  'kit-paper poster-frame mx-auto border border-line',
                  // On a computer the whole sheet is in sight.
                  isUpright
                    ? 'max-w-140 lg:max-w-[clamp(24rem,(100dvh-var(--top-bar)-12rem)*0.7067,35rem)]'
                    : 'max-w-195',
                )}
              >
                <PosterCanvas
                  ref={drawing}
                  poster={poster}
                  selectedId={selectedId}
                  onSelect={setSelectedId}
                  onLayerChange={dragLayer}
                />
              </div>
              {/* Seen from the buttons at the head, too, when a tall sheet reaches beyond the window. */}
              <p
                role="status"
                className="pointer-events-none sticky bottom-3 mx-auto mt-3 w-fit rounded-control border border-line-strong bg-raised px-3 py-1 text-center text-ink text-small empty:mt-0 empty:border-0 empty:p-0 max-md:bottom-20"
              >
                {message}
              </p>
            </div>
          </Sheet>
          <p className="mt-3 text-ink-3 text-note max-md:px-4">
            图片导出使用 SVG 矢量预览生成 2 倍 PNG。打印时可在浏览器中选择“另存为 PDF”。
          </p>
        </div>
        <Sheet aria-label="花边字设置">
          <Templates templateId={poster.templateId} onChoose={startFrom} />
          <PageStyle poster={poster} onChange={restyle} />
          <Layers elements={poster.elements} selectedId={selectedId} onSelect={setSelectedId} onAdd={addLayer} />
          {selected ? (
            <LayerStyle
              key={selected.id}
              layer={selected}
              onDelete={() => deleteLayer(selected.id)}
              onChange={(change) => {
                // dragLayer itself leaves the message alone, as the canvas calls it for every
                // move; edits from the panel clear it here.
                dragLayer(selected.id, change);
                setMessage('');
              }}
            />
          ) : null}
        </Sheet>
      </div>
    </PageShell>
  );
}
