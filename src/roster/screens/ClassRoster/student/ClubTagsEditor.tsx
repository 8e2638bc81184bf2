/*
 * Shows a student's club tags as a short row of chips and, where editing is allowed, makes that
 * row the trigger of a popover in which custom tags are added or removed. Automatic tags are
 * displayed beside the custom ones but never go into a save. Each change builds a complete new
 * list from the customTags prop and hands it to onSave; the card keeps no copy, so a saved change
 * appears once the parent passes the new list down. Typed names pass refusalOf first, while
 * suggestions are filtered beforehand and disabled once the list is full.
 */
import { Button } from '#core/kit/Button.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { Popover } from '#core/kit/Popover.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { LONGEST_TAG, MOST_TAGS } from '../../../contract.ts';
import { NameInput, NameSuggestions } from '../../../parts/EnteredNames.tsx';
import { hasName } from '../../../parts/entered-name.ts';
import { ValueButton } from './ValueButton.tsx';

const SHOWN = 2;
/**
 * Applied after the tags already held are filtered out, so those don't use up places among the
 * suggestions.
 */
const MOST_SUGGESTIONS = 24;

interface EditorProps {
  /** Given by the teacher. */
  customTags: readonly string[];
  /** From the student's club classes; nobody edits them here. */
  automaticTags: readonly string[];
  suggestedTags?: readonly string[];
  /**
   * Receives the whole new list of custom tags, not the one that changed. It has to reject on
   * failure, or the card has nothing to report.
   */
  onSave: (customTags: string[]) => Promise<void>;
}

export function ClubTagsEditor({ editable, ...props }: EditorProps & { editable: boolean }) {
  const summary = <TagSummary {...props} />;
  if (!editable) return summary;
  return (
    <Popover
      label="社团信息"
      align="end"
      className="w-80"
      trigger={
        <ValueButton aria-label="编辑社团信息" title="编辑社团信息">
          {summary}
        </ValueButton>
      }
    >
      {(close) => <TagsCard {...props} onClose={close} />}
    </Popover>
  );
}

function TagSummary({ customTags, automaticTags }: Pick<EditorProps, 'customTags' | 'automaticTags'>) {
  // Automatic tags come first, and a custom tag of the same text is dropped, which also keeps the
  // React keys unique. With automatic [A] and custom [A, B, C] the list is A, B, C: two chips and
  // "+1".
  const tags = [...automaticTags, ...customTags.filter((tag) => !automaticTags.includes(tag))];
  if (tags.length === 0) return '—';
  return (
    <span className="inline-flex flex-wrap justify-end gap-1">
      {tags.slice(0, SHOWN).map((tag) => {
        const isAutomatic = automaticTags.includes(tag);
        return (
          <Tag key={tag} club title={isAutomatic ? `${tag} · 流动班自动标签` : tag}>
            {tag}
            {isAutomatic && '·自动'}
          </Tag>
        );
      })}
      {tags.length > SHOWN && <Tag club>+{tags.length - SHOWN}</Tag>}
    </span>
  );
}

function TagsCard({
  customTags,
  automaticTags,
  suggestedTags = [],
  onSave,
  onClose,
}: EditorProps & { onClose: () => void }) {
  const { isSaving, message, setMessage, save } = useSaving();
  // Counts custom tags alone; automatic ones take no place. It disables the suggestions but not
  // the input, where a further name gets the refusal that explains the limit.
  const isFull = customTags.length >= MOST_TAGS;

  // The controls that change tags are disabled while isSaving, because a second list built from
  // the same customTags would leave out the first change.
  const saveTags = (next: string[]) => save(() => onSave(next), '社团信息保存失败，请稍后重试。');

  function add(name: string) {
    // An empty refusal means the name is accepted, and setting it also clears an older message.
    // The result goes back to NameInput at once, before the request settles; a failed save shows
    // up later through message.
    const refusal = refusalOf(name, customTags, automaticTags);
    setMessage(refusal);
    if (!refusal) void saveTags([...customTags, name]);
    return !refusal;
  }

  return (
    <div className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-ink text-small">社团信息</h3>
        <p className="text-note">流动班标签自动生成且不可编辑；自定义标签可添加或移除。</p>
      </div>
      <div className="flex flex-wrap gap-1.5">
        {automaticTags.map((tag) => (
          <EnteredName key={tag} name={tag} note=" · 流动班" />
        ))}
        {customTags.map((tag) => (
          <EnteredName
            key={tag}
            name={tag}
            disabled={isSaving}
            onRemove={() => saveTags(customTags.filter((held) => held !== tag))}
          />
        ))}
        {automaticTags.length + customTags.length === 0 && <p className="text-ink-3 text-small">尚未设置社团信息</p>}
      </div>
      <NameInput placeholder="输入自定义社团标签" isFull={isSaving} onTyping={() => setMessage('')} onAdd={add} />
      <NameSuggestions
        caption="班级已有标签 · 点击快速添加"
        groupName="班级已有标签"
        names={suggestedTags
          .filter((tag) => !automaticTags.includes(tag) && !customTags.includes(tag))
          .slice(0, MOST_SUGGESTIONS)}
        disabled={isSaving || isFull}
        onAdd={(tag) => saveTags([...customTags, tag])}
      />
      {message && (
        <p role="alert" className="text-bad text-note">
          {message}
        </p>
      )}
      <Button variant="secondary" size="sm" disabled={isSaving} onClick={onClose} className="self-end">
        关闭
      </Button>
    </div>
  );
}

function refusalOf(name: string, tags: readonly string[], automaticTags: readonly string[]): string {
  if (name.length > LONGEST_TAG) return '社团标签不超过 20 个字符。';
  // Checked before the limit, so a name already held is called a duplicate even when the list is
  // full. The limits in the texts, 20 and 12, are written out by hand and must change along with
  // LONGEST_TAG and MOST_TAGS.
  if (hasName([...automaticTags, ...tags], name)) return '该社团标签已存在。';
  return tags.length >= MOST_TAGS ? '最多保留 12 个自定义社团标签。' : '';
}
