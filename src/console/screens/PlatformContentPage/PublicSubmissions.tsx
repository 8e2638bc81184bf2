/*
 * Lists the documents recommended from schools and shows the chosen one with its declared rights
 * and origin. List and details are fetched separately, but both go through one read helper and so
 * share a single busy flag and error message. Nothing is changed here: the button in the details
 * only hands the id of the public draft to the page, which opens it in the resource editor.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLatest } from '#core/use-latest.ts';
import { getPublicSubmission, listPublicSubmissions } from '../../client/content-api.ts';
import type { PublicSubmission } from '../../contract/content.ts';
import { besideList, EntryButton } from './EntryButton.tsx';

/** What teachers recommend to everybody out of their circles. */
export function PublicSubmissions({ onOpenDraft }: { onOpenDraft: (publicResourceId: string) => void }) {
  const [items, setItems] = useState<PublicSubmission[]>([]);
  const [detail, setDetail] = useState<PublicSubmission | null>(null);
  // Starts as true because the first read begins only after the first render; otherwise the empty
  // text would flash up before it.
  const [isBusy, setBusy] = useState(true);
  const [error, setError] = useState('');

  // Takes a request that has already been started and gives its answer to show. On failure the
  // earlier list or details stay and the message appears. An old message disappears only once a
  // read succeeds, not when the next one begins. The busy flag is cleared either way.
  async function read<Answer>(asked: Promise<Answer>, show: (answer: Answer) => void, failed: string) {
    setBusy(true);
    try {
      show(await asked);
      setError('');
    } catch (failure) {
      setError(messageOf(failure, failed));
    }
    setBusy(false);
  }
  const readList = useLatest(() =>
    read(listPublicSubmissions(), (answer) => setItems(answer.items), '校内推荐读取失败'),
  );
  useEffect(() => {
    void readList();
  }, [readList]);

  // Rows are paused while a read runs, so a second choice cannot overtake the first and leave the
  // wrong details showing. The open row is matched by id, because a refresh brings new objects
  // while the details stay as they were.
  return (
    <Sheet aria-label="校内公开推荐">
      <SheetHead
        title="校内公开推荐"
        description="教师明确授权后生成独立私有候选文档；须补齐公开预览和说明，再经平台审核。"
      >
        <Button variant="secondary" size="sm" paused={isBusy} onClick={readList}>
          <RefreshCw />
          刷新
        </Button>
      </SheetHead>
      {error ? (
        <p role="alert" className="px-5 pb-3 text-bad text-small max-md:px-4">
          {error}
        </p>
      ) : null}
      {items.length === 0 ? (
        <p className="px-5 pb-4 text-small max-md:px-4">{isBusy ? '正在读取推荐…' : '暂无待整理的校内推荐。'}</p>
      ) : (
        <div className={`border-line border-t ${besideList}`}>
          <ul className="py-2">
            {items.map(({ id, title, rightsBasis, createdAt }) => (
              <EntryButton
                key={id}
                title={title}
                note={`${rightsBasis === 'ORIGINAL' ? '原创声明' : '授权声明'} · ${new Date(createdAt).toLocaleDateString('zh-CN')}`}
                isOpen={id === detail?.id}
                paused={isBusy}
                onOpen={() => read(getPublicSubmission(id), setDetail, '推荐详情读取失败')}
              />
            ))}
          </ul>
          {detail ? (
            <Detail shown={detail} isBusy={isBusy} onOpenDraft={onOpenDraft} />
          ) : (
            <p className="px-5 py-4 text-small max-md:px-4">选择一项查看作者的授权说明。</p>
          )}
        </div>
      )}
    </Sheet>
  );
}

function Detail({
  shown,
  isBusy,
  onOpenDraft,
}: {
  shown: PublicSubmission;
  isBusy: boolean;
  onOpenDraft: (publicResourceId: string) => void;
}) {
  // The draft opens by publicResourceId, not by the submission's own id, and not at all once the
  // school source is unavailable. Sizes are rounded to whole kilobytes: 1536 bytes show as 2 KB,
  // fewer than 512 as 0 KB.
  return (
    <div className="flex min-w-0 flex-col gap-1.5 px-5 py-4 text-small [overflow-wrap:anywhere] max-md:px-4">
      <h3 className="font-semibold text-ink text-lead">{shown.title}</h3>
      {shown.sourceAvailable ? null : <p className="text-bad">校内来源已撤回或下架，不能继续发布。</p>}
      <p>
        文档：{shown.sourceName}（{Math.round(shown.sourceBytes / 1024)} KB）
      </p>
      <p>
        权利依据：{shown.rightsBasis === 'ORIGINAL' ? '本人原创' : '取得授权'}；{shown.rightsStatement}
      </p>
      <p>来源：{shown.sourceNote}</p>
      <p>使用许可：{shown.usageLicense}</p>
      <p>公开署名：{shown.attribution}</p>
      <p className="text-ink-3">
        原件哈希：{shown.sourceSha256}。公开草稿仅有经扫描的原件；预览、内容与权利证据仍须人工核验。
      </p>
      <Button
        variant="secondary"
        className="mt-1.5 self-start"
        disabled={!shown.sourceAvailable}
        paused={isBusy}
        onClick={() => onOpenDraft(shown.publicResourceId)}
      >
        打开独立公开草稿
      </Button>
    </div>
  );
}
