/*
 * Takes a text to be sent to the account space, and files pasted into the same field. The two go
 * separate ways: text waits in state until the button or the keys send it, while pasted files are
 * uploaded at once and leave the text untouched. Both pass on `readCourseware`, or call it, so
 * that the list is read again. Unsent text is registered as unsaved work.
 */
import { SendHorizontal } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastInfo } from '#core/toasts.tsx';
import { coursewareMessageMaxLength } from './courseware.ts';
import { postCoursewareMessage } from './courseware-client.ts';
import { uploadFiles } from './courseware-uploads.ts';
import { pastedFiles } from './pasted-files.ts';
import { useReadCourseware } from './use-courseware.ts';

export function TextComposer() {
  const [text, setText] = useState('');
  const { isSaving, save } = useSaving();
  const readCourseware = useReadCourseware();
  // This trimmed form is what is sent and what decides whether there is anything to send; the
  // counter and `maxLength` go by the untrimmed text.
  const content = text.trim();
  useUnsavedWork(content !== '', '输入的文字还没有发送，离开页面后将丢失。是否继续？');

  function send() {
    // The disabled button doesn't cover Ctrl + Enter, which calls `send` directly, so blank text
    // is stopped here as well.
    if (!content) return;
    void save(async () => {
      // Must come first: if it throws, the field keeps its text and neither the toast nor the new
      // read follows.
      await postCoursewareMessage(content);
      // What was typed while it was on its way stays.
      setText((latest) => (latest === text ? '' : latest));
      toastInfo('文本已发送');
      readCourseware();
    });
  }

  // Collects files from both clipboard views and leaves it to `pastedFiles` to make one list of
  // them. `getAsFile` may give null, which `?? []` lets `flatMap` drop.
  function paste(event: ClipboardEvent) {
    const { files, items } = event.clipboardData;
    const ofItems = [...items].filter(({ kind }) => kind === 'file').flatMap((item) => item.getAsFile() ?? []);
    const pasted = pastedFiles([...files], ofItems);
    // Without files the event goes on, and the browser inserts plain text as usual.
    if (pasted.length === 0) return;
    // Keeps text that lies on the clipboard beside the files out of the field.
    event.preventDefault();
    toastInfo(pasted.length === 1 ? '已识别粘贴文件，正在上传…' : `已识别 ${pasted.length} 个粘贴文件，正在上传…`);
    uploadFiles(pasted, readCourseware);
  }

  function sendByKeys(event: KeyboardEvent) {
    // Enter alone still breaks the line. While an input method is composing, as for Chinese, Enter
    // confirms the characters and must not send them.
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isComposing(event)) return;
    event.preventDefault();
    send();
  }

  return (
    <form
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        send();
      }}
    >
      <div className="mb-2 flex flex-wrap items-baseline justify-between gap-x-3">
        <label htmlFor="courseware-text" className="font-semibold text-ink text-small">
          发送文本
        </label>
        <span className="text-ink-3 text-note">支持链接、文件和图片</span>
      </div>
      <Textarea
        data-unwatched
        id="courseware-text"
        rows={3}
        maxLength={coursewareMessageMaxLength}
        placeholder="输入文字或粘贴链接；也可直接粘贴文件、图片…"
        value={text}
        onChange={(event) => setText(event.target.value)}
        onPaste={paste}
        onKeyDown={sendByKeys}
      />
      <div className="mt-2 flex flex-wrap items-center justify-between gap-x-3 gap-y-2">
        <p className="min-w-0 flex-1 basis-60 text-ink-3 text-note">
          {text.length}/{coursewareMessageMaxLength} · ⌘/Ctrl + Enter 发送 · 粘贴文件/图片会直接上传
        </p>
        <Button type="submit" disabled={!content} loading={isSaving} loadingText="发送中…" className="ml-auto">
          <SendHorizontal />
          发送
        </Button>
      </div>
    </form>
  );
}
