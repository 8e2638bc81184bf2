import { Plus, Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import {
  articleLabel,
  chineseOrdinal,
  SUBITEM_MAX_LENGTH,
  subitemLabel,
  wholeSubitems,
} from '../../../model/convention.ts';

/** Writes on a copy: only 保存子项目 changes the article. */
export function SubitemsEditor({
  index,
  subitems,
  onClose,
  onSave,
}: {
  /** Of the article. */
  index: number;
  subitems: readonly string[];
  onClose: () => void;
  onSave: (subitems: string[]) => void;
}) {
  const [drafts, setDrafts] = useState<readonly string[]>(subitems.length > 0 ? subitems : ['']);
  return (
    <section aria-label={`${articleLabel(index)}的子项目`} className="flex flex-col gap-2 bg-sunken px-3 py-2">
      <header className="flex items-center justify-between">
        <h4 className="font-semibold text-ink text-small">设置子项目</h4>
        <IconButton size="icon-sm" label="关闭子项目编辑" onClick={onClose}>
          <X />
        </IconButton>
      </header>
      {drafts.map((text, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are what stands at a place
        <div key={place} className="flex items-center gap-2">
          <span className="shrink-0 text-small">{subitemLabel(place)}</span>
          <TextInput
            aria-label={`第${chineseOrdinal(place + 1)}个子项目`}
            placeholder="输入子项目"
            maxLength={SUBITEM_MAX_LENGTH}
            autoFocus={place === drafts.length - 1}
            value={text}
            onChange={({ target }) => setDrafts(drafts.map((draft, other) => (other === place ? target.value : draft)))}
          />
          <IconButton
            once
            size="icon-sm"
            label="删除子项目"
            onClick={() => setDrafts(drafts.filter((_, other) => other !== place))}
          >
            <Trash2 />
          </IconButton>
        </div>
      ))}
      <div className="flex justify-between">
        <Button variant="ghost" size="sm" onClick={() => setDrafts([...drafts, ''])}>
          <Plus />
          添加子项目
        </Button>
        <Button variant="secondary" size="sm" onClick={() => onSave(wholeSubitems(drafts))}>
          保存子项目
        </Button>
      </div>
    </section>
  );
}
