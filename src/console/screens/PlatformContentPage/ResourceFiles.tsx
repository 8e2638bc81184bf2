/*
 * Lists the files of the open resource as links and, where changes are allowed, offers one upload
 * for originals and one for previews. A chosen file goes from `FileChooser` through `upload` into
 * the desk's `write`, which reads the resource again afterwards, so the new file reaches the list
 * by way of `resource`. Both choosers follow the desk's busy state.
 */
import { Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { publicResourceFileAddress, uploadPublicResourceFile } from '../../client/content-api.ts';
import { LONGEST_PREVIEW_TEXT, type PublicResource, type PublicResourceFile } from '../../contract/public-resources.ts';
import type { ResourceDesk } from './use-resource-desk.ts';

export function ResourceFiles({
  desk: { isBusy, write },
  resource,
  mayChange,
}: {
  desk: ResourceDesk;
  resource: PublicResource;
  /**
   * When false, the links stay and only the upload controls disappear.
   */
  mayChange: boolean;
}) {
  // An upload does not clear this text, so the next preview carries the same words unless they are
  // edited. While it is blank, the preview chooser is disabled.
  const [alt, setAlt] = useState('');
  // Takes the kind first, which yields the handler that a chooser needs. The alternative text goes
  // along with previews only; an original is sent with an empty one. Without `keepsTexts`, the
  // reading after the upload would overwrite what is typed in the form but not saved.
  const upload = (kind: PublicResourceFile['kind']) => (file: File) =>
    write(() => uploadPublicResourceFile(resource, file, kind, kind === 'PREVIEW' ? alt : ''), { keepsTexts: true });

  return (
    <section aria-labelledby="resource-files" className="flex flex-col gap-3 border-line border-t pt-4">
      <div>
        <h3 id="resource-files" className="font-semibold text-ink">
          附件与预览
        </h3>
        <p className="text-small">
          公开资源原件仅收 PDF、DOCX、XLSX 文档，登录后才可下载；PNG/JPG
          只作对应文档的预览图。上传前检查空白数据、隐藏内容和授权。
        </p>
      </div>
      <ul className="flex flex-col gap-1 text-small">
        {resource.files.map(({ id, kind, name, status }) => (
          <li key={id} className="break-all">
            <a href={publicResourceFileAddress(id)} target="_blank" rel="noopener noreferrer" className="text-primary">
              {kind === 'PREVIEW' ? '预览' : '原文件'} · {name}
            </a>{' '}
            · {status}
          </li>
        ))}
      </ul>
      {mayChange ? (
        <div className="flex flex-wrap items-end gap-3">
          <FileChooser accept=".pdf,.docx,.xlsx" isBusy={isBusy} onChoose={upload('ORIGINAL')}>
            上传文档原件（PDF、DOCX、XLSX）
          </FileChooser>
          <Field label="预览替代文字" className="min-w-52 flex-1">
            <TextInput maxLength={LONGEST_PREVIEW_TEXT} value={alt} onChange={(event) => setAlt(event.target.value)} />
          </Field>
          <FileChooser accept=".png,.jpg,.jpeg" disabled={!alt.trim()} isBusy={isBusy} onChoose={upload('PREVIEW')}>
            上传预览图（PNG、JPG）
          </FileChooser>
        </div>
      ) : null}
    </section>
  );
}

/**
 * A visible button stands in for the hidden native input: its click is passed on to the input,
 * which opens the file picker of the browser.
 */
function FileChooser({
  accept,
  disabled = false,
  isBusy,
  onChoose,
  children,
}: {
  accept: string;
  disabled?: boolean;
  isBusy: boolean;
  onChoose: (file: File) => void;
  /**
   * Must be a plain string, because it is also the accessible name of the hidden input.
   */
  children: string;
}) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={picker}
        type="file"
        hidden
        accept={accept}
        disabled={disabled || isBusy}
        aria-label={children}
        onChange={({ target }) => {
          // The list can be empty or null, and then nothing is uploaded. The file is taken out
          // before the value is cleared, as clearing also empties the list.
          const [file] = target.files ?? [];
          if (file) onChoose(file);
          target.value = ''; // the same file can be chosen again
        }}
      />
      <Button variant="secondary" disabled={disabled} paused={isBusy} onClick={() => picker.current?.click()}>
        <Upload />
        {children}
      </Button>
    </>
  );
}
