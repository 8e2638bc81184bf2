/*
 * Shows the tags that operators gave by hand, and lets those with the right add or remove them.
 * Both ways go through `setTag`, which asks the service, brings the parent's list in line with the
 * answer and returns the message to show. Only the text of the new tag is kept here; tags and the
 * state of writing come from the parent.
 */
import { type FormEvent, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { setPlatformUserTag } from '../../client/platform-api.ts';
import { type ManualTag, MOST_TAG_LETTERS } from '../../contract/people.ts';
import { tagsAfter } from '../../model/tags-after.ts';
import { DetailPart } from './DetailPart.tsx';
import type { Writes } from './writes.ts';

export function UserTags({
  userId,
  canAnnotateUsers,
  writing,
  write,
  tags,
  onChange,
}: Writes & { tags: ManualTag[]; onChange: (make: (tags: ManualTag[]) => ManualTag[]) => void }) {
  const [text, setText] = useState('');

  const setTag = (name: string, enabled: boolean) =>
    write(
      'tag',
      async () => {
        // The list takes the tag as the service answers it, not as it was typed, so 'vip' doesn't
        // stand beside a held 'VIP' when both are one tag there. This is done even when nothing
        // changed, in case the list here was behind.
        const answer = await setPlatformUserTag({ userId, name, enabled });
        onChange((held) => tagsAfter(held, { name, enabled, tag: answer.tag }));
        // Removing a tag leaves a name that is half typed in the field.
        if (enabled) setText('');
        if (!answer.changed) return '标签状态未变化';
        return enabled ? '标签已添加' : '标签已移除';
      },
      '标签暂时无法保存',
    );

  function add(event: FormEvent) {
    event.preventDefault();
    // The name is sent without outer blanks, and a blank one not at all.
    if (text.trim()) void setTag(text.trim(), true);
  }

  // During any write, of a note too, the tags can't be removed and the button to add is paused.
  return (
    <DetailPart title="手工标签" note={canAnnotateUsers ? undefined : '当前账号只读'}>
      {tags.length === 0 ? (
        <p className="text-ink-3 text-small">还没有手工标签。</p>
      ) : (
        <div className="flex flex-wrap gap-1.5">
          {tags.map(({ id, name }) =>
            canAnnotateUsers ? (
              <EnteredName
                key={id}
                name={name}
                removeLabel={`移除标签 ${name}`}
                disabled={writing !== null}
                onRemove={() => setTag(name, false)}
              />
            ) : (
              <Tag key={id}>{name}</Tag>
            ),
          )}
        </div>
      )}
      {canAnnotateUsers ? (
        <form onSubmit={add} className="mt-2 flex gap-2">
          <TextInput
            aria-label="新标签"
            placeholder="输入标签，例如：高意向"
            maxLength={MOST_TAG_LETTERS}
            value={text}
            onChange={(event) => setText(event.target.value)}
          />
          <Button type="submit" variant="secondary" disabled={!text.trim()} paused={writing !== null}>
            添加
          </Button>
        </form>
      ) : null}
    </DetailPart>
  );
}
