/*
 * Shows one page of the public resources, with a filter, paging and a dialog for new drafts.
 * Filter and paging change only `place`; the desk reads the list again in answer, and the result
 * comes back through `list`. A chosen entry is passed to `onOpen`, while a new draft goes through
 * the desk's `write`, which also opens it. Only the dialog and the category chosen in it are state
 * of this component.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { mayDrop } from '#core/page/unsaved-work.ts';
import { CONTENT_PAGE, createPublicResource } from '../../client/content-api.ts';
import { publicCategories, REVISION_TEXT_LIMITS } from '../../contract/public-resources.ts';
import { contentStateLabel } from '../../model/content-texts.ts';
import { usePlatformAccess } from '../../parts/platform-access.ts';
import { EntryButton } from './EntryButton.tsx';
import { NewDraftDialog } from './NewDraftDialog.tsx';
import type { ResourceDesk } from './use-resource-desk.ts';

/**
 * The values are those that `reviewState` of the desk's place accepts; `as const` keeps them
 * narrow enough to be passed on without a cast. The first one stands for no filter.
 */
const FILTERS = [
  { value: '', label: '全部' },
  { value: 'PENDING_REVIEW', label: '待审核' },
] as const;

export function ResourceList({ desk, onOpen }: { desk: ResourceDesk; onOpen: (id: string) => void }) {
  // `resource` is needed only to mark the entry that lies open. `error` holds back the hint for an
  // empty list, because after a failed read an empty list does not prove that there are no
  // resources.
  const { place, setPlace, list, isReading, resource, isChanged, isBusy, error, write } = desk;
  const { canEditContent } = usePlatformAccess();
  // `mayDrop` is asked before this becomes true: a created draft is opened at once, and its texts
  // replace those typed for the resource that was open.
  const [isCreating, setCreating] = useState(false);
  // The first value must be a key of `publicCategories` to match an option. The state lives here
  // and not in the dialog's children, so the last choice is still there when the dialog is opened
  // again.
  const [category, setCategory] = useState('DAILY_CLASS');
  // A new filter goes back to offset 0, since the old offset may lie beyond the end of a shorter
  // list. Paging keeps the filter and moves by one page, and going back stops at 0.
  const { offset, reviewState } = place;
  // Index of the first item after this page, not yet limited by the total. If a page held 20,
  // offset 20 and a total of 33 would give 40: the text reads 21–33 / 33, and the next button is
  // disabled because 40 is not below 33.
  const end = offset + CONTENT_PAGE;

  return (
    <section aria-labelledby="public-resources" className="min-w-0 pb-3">
      <div className="flex flex-wrap items-center gap-2 px-5 py-3 max-md:px-4">
        <h2 id="public-resources" className="mr-auto font-semibold text-ink text-lead">
          公开资源
        </h2>
        {canEditContent ? (
          <Button variant="secondary" size="sm" paused={isBusy} onClick={() => mayDrop(isChanged) && setCreating(true)}>
            <Plus />
            新建草稿
          </Button>
        ) : null}
      </div>
      <div className="flex items-center gap-3 px-5 pb-3 max-md:px-4">
        <Segmented
          size="sm"
          ariaLabel="审核状态"
          options={FILTERS}
          value={reviewState}
          onChange={(value) => setPlace({ offset: 0, reviewState: value })}
        />
        <span role="status" className="text-ink-3 text-note">
          {isReading ? '正在读取资源…' : ''}
        </span>
      </div>
      {list.items.length === 0 && !isReading && !error ? (
        <p className="px-5 py-2 text-small max-md:px-4">
          {reviewState ? '暂无待审核资源。' : '还没有资源。先新建草稿，收到真实文件后再上传。'}
        </p>
      ) : null}
      <ul>
        {list.items.map(({ id, revision }) => (
          <EntryButton
            key={id}
            title={revision.title}
            note={`${contentStateLabel(revision.reviewState)} · 第 ${revision.revisionNo} 版`}
            isOpen={id === resource?.id}
            onOpen={() => onOpen(id)}
          />
        ))}
      </ul>
      {list.total > CONTENT_PAGE ? (
        <div className="flex items-center justify-between gap-2 px-5 pt-3 text-ink-3 text-small max-md:px-4">
          <Button
            variant="secondary"
            size="sm"
            disabled={offset === 0}
            paused={isReading}
            onClick={() => setPlace({ ...place, offset: Math.max(0, offset - CONTENT_PAGE) })}
          >
            上一页
          </Button>
          {offset + 1}–{Math.min(end, list.total)} / {list.total}
          <Button
            variant="secondary"
            size="sm"
            disabled={end >= list.total}
            paused={isReading}
            onClick={() => setPlace({ ...place, offset: end })}
          >
            下一页
          </Button>
        </div>
      ) : null}
      <NewDraftDialog
        open={isCreating}
        name="新建公开资源草稿"
        description="先建立卡片，收到真实表格并核实权利后再提交审核。"
        label="标题"
        maxLength={REVISION_TEXT_LIMITS.title}
        isBusy={isBusy}
        onCreate={(title) => write(() => createPublicResource(title, category))}
        onClose={() => setCreating(false)}
      >
        <Field label="分类">
          <Select value={category} onChange={(event) => setCategory(event.target.value)}>
            {Object.entries(publicCategories).map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
      </NewDraftDialog>
    </section>
  );
}
