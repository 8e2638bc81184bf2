/*
 * Shows the outcome of a linked download or resource request, offering a retry once a file id was
 * accepted and a way back once a resource slug was.
 */
import { Button, buttonLook } from '#core/kit/Button.tsx';
import type { LinkedResource } from './use-linked-resource.ts';

export function ResourceNoticeBar({ linked }: { linked: LinkedResource }) {
  const { notice, fileId, backTo, downloadAgain } = linked;
  // Without a notice nothing is drawn, even if fileId or backTo is set.
  if (!notice) return null;
  return (
    <div
      role="status"
      className="mb-4 flex flex-wrap items-center gap-2 rounded-sheet border border-info/45 bg-info-soft px-4 py-2 text-ink text-small max-md:mb-0 max-md:rounded-none max-md:border-x-0"
    >
      <p className="mr-auto">{notice}</p>
      {fileId && (
        <Button variant="secondary" size="sm" onClick={downloadAgain}>
          继续下载
        </Button>
      )}
      {backTo && (
        <a href={`/resources/${backTo}`} className={buttonLook('ghost', 'sm')}>
          返回资源详情
        </a>
      )}
    </div>
  );
}
