/*
 * Reads a manifest of ready files and draws them as titled shelves of tiles. An image tile opens a
 * preview dialog with a download link, and any other kind is a plain link to the file. The shelf
 * is optional: while the manifest loads, when it fails or when it lists nothing, the section draws
 * nothing at all.
 */
import { File, FileImage, FileSpreadsheet, FileText, Presentation } from 'lucide-react';
import { Fragment, useState } from 'react';
import { buttonLook } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import { useLoad } from '#core/request/load.tsx';
import {
  formatShelfSize,
  readShelves,
  type ShelfFile,
  shelfAssetUrl,
  withoutExtension,
} from '../../../model/tables-shelf.ts';
import { cardGrid, gridCell } from '../ResourceCard.tsx';

/** None where nobody has laid tables beside the workbench. */
export function useShelves(manifest: string) {
  // The manifest path is part of the key, so two different shelves do not share an answer. The
  // signal lets an abandoned load cancel its fetch.
  const { data } = useLoad(['tables-shelf', manifest], async (signal) => {
    const answer = await fetch(manifest, { signal });
    // Fetch does not reject on a status such as 404, so ok has to be checked here. A missing
    // manifest becomes an empty list rather than an error.
    return answer.ok ? readShelves(await answer.json()) : [];
  });
  // There is no data while the first load runs or after it has failed. Callers get an empty list
  // then, and need no loading or error case of their own.
  return data ?? [];
}

/** Tables that somebody has laid beside the workbench. */
export function TablesShelf({ manifest, folder }: { manifest: string; folder: string }) {
  const shelves = useShelves(manifest);
  // Set only by image tiles, so the dialog can put the file straight into an img element. Null
  // closes it.
  const [preview, setPreview] = useState<ShelfFile | null>(null);
  // Must stay below the hooks, which React needs to run in the same order on each render, also
  // when the list goes from empty to filled.
  if (shelves.length === 0) return null;
  const urlOf = (path: string) => shelfAssetUrl(folder, path);
  return (
    <section aria-label="班主任常用表格书架">
      {shelves.map(({ name, fileCount, files }) => (
        <Fragment key={name}>
          <SheetPart className="py-2.5">
            <h3 className="font-semibold text-ink">
              {name} <span className="font-normal text-ink-3 text-note">{fileCount} 份</span>
            </h3>
          </SheetPart>
          <ul className={cardGrid}>
            {files.map((file) => (
              <ShelfTile key={file.file} file={file} urlOf={urlOf} onPreview={() => setPreview(file)} />
            ))}
          </ul>
        </Fragment>
      ))}
      <Dialog
        open={preview !== null}
        onClose={() => setPreview(null)}
        width="lg"
        title={preview && withoutExtension(preview.name)}
        description={preview && formatShelfSize(preview.size)}
        footer={
          preview && (
            <a href={urlOf(preview.file)} download={preview.name} className={buttonLook()}>
              下载原图
            </a>
          )
        }
      >
        {preview && <img src={urlOf(preview.file)} alt={preview.name} className="mx-auto max-w-full" />}
      </Dialog>
    </section>
  );
}

/**
 * One tile, whose content is the same for both kinds of file while the element around it differs:
 * a button for an image, since it acts on this page, and a link for the others, since it leads to
 * a URL.
 */
function ShelfTile({
  file,
  urlOf,
  onPreview,
}: {
  file: ShelfFile;
  urlOf: (path: string) => string;
  onPreview: () => void;
}) {
  const name = withoutExtension(file.name);
  // An empty extension or size text is filtered out before joining, so no lone dot is left over.
  // With extension 'xlsx' and size text '12 KB' the line reads 'XLSX · 12 KB'; with no extension
  // it reads '12 KB'.
  const content = (
    <>
      {file.thumbnail ? (
        <img
          src={urlOf(file.thumbnail)}
          alt=""
          loading="lazy"
          className="size-10 shrink-0 rounded-stamp object-cover"
        />
      ) : (
        <span className="grid size-10 shrink-0 place-items-center rounded-stamp bg-sunken text-ink-3">
          <FileIcon file={file} />
        </span>
      )}
      <span className="min-w-0">
        <span className="block break-words text-ink">{name}</span>
        <span className="block text-ink-3 text-note">
          {[file.extension.toUpperCase(), formatShelfSize(file.size)].filter(Boolean).join(' · ')}
        </span>
      </span>
    </>
  );
  const look = 'flex w-full items-center gap-3 text-left';
  return (
    <li className={gridCell}>
      {file.kind === 'image' ? (
        <button type="button" aria-label={`预览${name}`} onClick={onPreview} className={look}>
          {content}
        </button>
      ) : (
        <a href={urlOf(file.file)} target="_blank" rel="noopener" aria-label={`下载${name}`} className={look}>
          {content}
        </a>
      )}
    </li>
  );
}

/**
 * Stands in when a file has no thumbnail. The kind is checked before the extension, so an image
 * gets the image icon whatever its ending.
 */
function FileIcon({ file: { kind, extension } }: { file: ShelfFile }) {
  if (kind === 'image') return <FileImage />;
  // Lower-cased first, so 'XLSX' and 'xlsx' find the same icon. Unlisted endings, 'pdf' among
  // them, get the general one.
  switch (extension.toLowerCase()) {
    case 'xls':
    case 'xlsx':
      return <FileSpreadsheet />;
    case 'ppt':
    case 'pptx':
      return <Presentation />;
    case 'doc':
    case 'docx':
      return <FileText />;
    default:
      return <File />;
  }
}
