/*
 * Shows the filters kept in this browser and lets one be used, deleted or added. The list comes
 * from the `savedFilters` store through `useBrowserStore`; the name being typed and the id to
 * delete are local state. `choose` hands a stored filter up through `onUse`, while saving and
 * deleting go to the store and leave the applied filters as they are.
 */
import { type FormEvent, useState } from 'react';
import { useBrowserStore } from '#core/browser-store.ts';
import { Button } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { UserDirectoryFilters } from '../../contract/people.ts';
import { deleteFilter, MOST_NAME_LETTERS, savedFilters, saveFilter } from './saved-filters.ts';

/** Named filters of this browser: one is used, deleted, or made of the one that is applied. */
export function SavedFilters({
  filters,
  onUse,
}: {
  filters: UserDirectoryFilters;
  onUse: (filters: UserDirectoryFilters) => void;
}) {
  const saved = useBrowserStore(savedFilters);
  const [name, setName] = useState('');
  const [doomedId, setDoomedId] = useState('');
  // Shared by the select that applies a filter and the one that marks it for deletion.
  const options = saved.map((filter) => (
    <option key={filter.id} value={filter.id}>
      {filter.name}
    </option>
  ));

  // The select's own value stays empty, so it works as a menu: the same filter can be chosen again
  // after others were changed by hand.
  function choose(id: string) {
    const chosen = saved.find((filter) => filter.id === id);
    if (!chosen) return;
    // `id` and `name` stay behind; they would otherwise get into the page's filters and from there
    // into its requests.
    const { query, plan, activation, segment } = chosen;
    onUse({ query, plan, activation, segment });
  }

  function save(event: FormEvent) {
    event.preventDefault();
    // The field is emptied only when `saveFilter` reports success, so a failed write keeps the
    // typed name.
    if (name.trim() && saveFilter(name.trim(), filters)) setName('');
  }

  return (
    <div className="flex flex-wrap items-center gap-2">
      <span className="text-small">保存筛选</span>
      <Select aria-label="已保存筛选" className="w-44" value="" onChange={(event) => choose(event.target.value)}>
        <option value="">选择已保存筛选</option>
        {options}
      </Select>
      {saved.length > 0 ? (
        <>
          <Select
            aria-label="选择要删除的已保存筛选"
            className="w-36"
            value={doomedId}
            onChange={(event) => setDoomedId(event.target.value)}
          >
            <option value="">删除哪条？</option>
            {options}
          </Select>
          <Button
            variant="ghost"
            disabled={!doomedId}
            onClick={() => {
              deleteFilter(doomedId);
              // The id is gone from the options; left in place, it would keep the delete button
              // enabled.
              setDoomedId('');
            }}
          >
            删除
          </Button>
        </>
      ) : null}
      <form onSubmit={save} className="flex gap-2 md:ml-auto">
        <TextInput
          aria-label="筛选名称"
          placeholder="给当前筛选命名"
          maxLength={MOST_NAME_LETTERS}
          className="w-44"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <Button type="submit" variant="secondary" disabled={!name.trim()}>
          保存
        </Button>
      </form>
    </div>
  );
}
