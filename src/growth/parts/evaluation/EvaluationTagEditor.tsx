import { Trash2 } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { TextInput } from '#core/kit/TextInput.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import type { EvaluationDimensionTag } from '#shell/preferences/model/preference-keys.ts';

const LONGEST_ID = 20;
const LONGEST_LABEL = 40;

/** The headings under which the card puts its tags. */
export function EvaluationTagEditor({
  open,
  onOpenChange,
  tags,
  onSave,
}: {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  tags: readonly EvaluationDimensionTag[];
  onSave: (tags: EvaluationDimensionTag[]) => void;
}) {
  const [wasOpen, setWasOpen] = useState(false);
  const [draft, setDraft] = useState<(EvaluationDimensionTag & { key: string })[]>([]);
  const [added, setAdded] = useState('');
  const [message, setMessage] = useState('');
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) {
      setDraft(tags.map((tag) => ({ ...tag, key: randomUuidV4() })));
      setAdded('');
      setMessage('');
    }
  }

  const edit = (key: string, part: Partial<EvaluationDimensionTag>) =>
    setDraft(draft.map((tag) => (tag.key === key ? { ...tag, ...part } : tag)));

  function add() {
    const text = added.trim();
    if (!text) return;
    if (draft.some(({ id }) => id === text)) return setMessage('该标签已存在');
    setDraft([...draft, { id: text, label: text, key: randomUuidV4() }]);
    setAdded('');
    setMessage('');
  }

  function addByEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter' || isComposing(event)) return;
    event.preventDefault();
    add();
  }

  function save() {
    if (draft.length === 0) return setMessage('至少保留一个标签');
    if (new Set(draft.map(({ id }) => id)).size < draft.length) return setMessage('标签标识不能重复');
    onSave(draft.map(({ id, label }) => ({ id, label })));
    onOpenChange(false);
  }

  return (
    <Dialog
      open={open}
      onClose={() => onOpenChange(false)}
      width="sm"
      title="编辑标签"
      description="标签用于评价卡片的分组；删除标签后该分组下的既有评价规则仍保留。"
      onSubmit={save}
      cancellable
      footer={<Button type="submit">保存</Button>}
    >
      <ul className="flex flex-col gap-2">
        {draft.map(({ key, id, label }, index) => (
          <li key={key} className="flex items-center gap-2">
            <TextInput
              aria-label={`标签 ${index + 1} 标识`}
              className="w-16!"
              maxLength={LONGEST_ID}
              value={id}
              onChange={(event) => edit(key, { id: event.target.value })}
            />
            <TextInput
              aria-label={`标签 ${index + 1} 名称`}
              maxLength={LONGEST_LABEL}
              value={label}
              onChange={(event) => edit(key, { label: event.target.value })}
            />
            <IconButton
              once
              label={`删除标签 ${label}`}
              onClick={() => setDraft(draft.filter((tag) => tag.key !== key))}
            >
              <Trash2 />
            </IconButton>
          </li>
        ))}
      </ul>
      <div className="mt-4 flex gap-2">
        <TextInput
          aria-label="新增标签"
          placeholder="新增标签（如：勤）"
          maxLength={LONGEST_LABEL}
          value={added}
          onChange={(event) => setAdded(event.target.value)}
          onKeyDown={addByEnter}
        />
        <Button variant="secondary" onClick={add}>
          添加
        </Button>
      </div>
      {message && (
        <p role="alert" className="mt-2 text-bad text-small">
          {message}
        </p>
      )}
    </Dialog>
  );
}
