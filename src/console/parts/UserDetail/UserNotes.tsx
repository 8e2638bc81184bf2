/*
 * Lets an operator add a follow-up note and lists those that there are. The draft lives here,
 * while the notes belong to the parent and are changed through `onChange`. Saving hands the steps
 * to the shared `write`, whose outcome comes back as `error` or `success`. Without the right to
 * annotate, a hint stands in place of the form, but the notes can still be read.
 */
import { type FormEvent, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { addPlatformUserNote } from '../../client/platform-api.ts';
import { MOST_NOTE_LETTERS, type UserNote } from '../../contract/people.ts';
import { userTime } from '../../model/people-texts.ts';
import { DetailPart } from './DetailPart.tsx';
import type { Writes } from './writes.ts';

/** Below the form stands what came of the last write, of a tag too. */
export function UserNotes({
  userId,
  canAnnotateUsers,
  writing,
  write,
  notes,
  onChange,
  error,
  success,
}: Writes & {
  notes: UserNote[];
  onChange: (make: (notes: UserNote[]) => UserNote[]) => void;
  error: string;
  success: string;
}) {
  const [text, setText] = useState('');
  // Blanks alone are no unsaved work, just as `save` doesn't store them.
  useUnsavedWork(text.trim() !== '', '跟进备注还没有保存，离开后将丢失。是否继续？');

  function save(event: FormEvent) {
    event.preventDefault();
    const note = text.trim();
    if (!note) return;
    // The order matters: the draft is emptied only after the service has stored the note, so a
    // failed write leaves it to be sent again. The new note goes in front, by a function, so that
    // it is added to the list as it is then and not as it was at the press.
    const steps = async () => {
      const stored = await addPlatformUserNote({ userId, note });
      onChange((held) => [stored, ...held]);
      setText('');
      return '跟进备注已保存';
    };
    void write('note', steps, '备注暂时无法保存');
  }

  // The text is read-only while a note is being saved, or letters typed meanwhile would go with
  // `setText('')`. The button shows loading for a note only, but is paused during the write of a
  // tag too.
  return (
    <DetailPart title="跟进备注">
      {canAnnotateUsers ? (
        <form onSubmit={save}>
          <Textarea
            data-unwatched
            aria-label="跟进备注"
            placeholder="记录本次联系、用户反馈或下一步安排"
            maxLength={MOST_NOTE_LETTERS}
            value={text}
            readOnly={writing === 'note'}
            onChange={(event) => setText(event.target.value)}
          />
          <div className="mt-2 flex items-center justify-between gap-3">
            <p className="text-ink-3 text-note">普通文本，最多500字；保存后不可修改历史。</p>
            <Button
              type="submit"
              variant="secondary"
              loading={writing === 'note'}
              disabled={!text.trim()}
              paused={writing !== null}
            >
              保存备注
            </Button>
          </div>
        </form>
      ) : (
        <p className="text-ink-3 text-small">当前账号没有编辑标签和备注的权限。</p>
      )}
      {error ? (
        <p role="alert" className="mt-2 text-bad text-small">
          {error}
        </p>
      ) : null}
      <p role="status" className="text-good text-small not-empty:mt-2">
        {success}
      </p>
      {notes.length === 0 ? (
        <p className="mt-2 text-ink-3 text-small">暂无跟进备注。</p>
      ) : (
        <ul className="mt-2 divide-y divide-line">
          {notes.map(({ id, note, authorName, createdAt }) => (
            <li key={id} className="py-2">
              <p className="wrap-anywhere whitespace-pre-wrap text-ink">{note}</p>
              <p className="text-ink-3 text-note">
                {authorName} · {userTime(createdAt)}
              </p>
            </li>
          ))}
        </ul>
      )}
    </DetailPart>
  );
}
