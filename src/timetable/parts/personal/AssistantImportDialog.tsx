/*
 * Takes a timetable as JSON that an assistant outside the app has written, and hands it on only
 * after a check. The prompt is copied out, the answer is pasted in, and the check turns the text
 * into either entries or a refusal. Only checked entries bring up the confirm button, which passes
 * them to the caller. The dialog neither saves nor closes by itself: the caller does both and
 * reports through isSaving.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { PasteArea } from '#core/kit/PasteArea.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import type { CourseSchool } from '../../contract.ts';
import { inPeriodsCalledSo } from '../../model/course-changes.ts';
import type { PersonalTimetableEntry } from '../../model/personal-entry.ts';
import { parsePersonalTimetableJson, personalTimetableImportPrompt } from '../../model/personal-import.ts';

/**
 * Keyed by the outcome of the copying, which is also what picks the colour of the line below the
 * prompt.
 */
const copyMessages = {
  copied: '提示词已复制，回到豆包整理后把 JSON 粘贴回来。',
  refused: '复制失败，请手动复制下方提示词。',
};

interface AssistantImportDialogProps {
  open: boolean;
  schools: readonly CourseSchool[];
  isSaving: boolean;
  onClose: () => void;
  /** Puts these courses in the place of the whole timetable. */
  onReplace: (entries: PersonalTimetableEntry[]) => void;
}

/** The way round for a timetable that exists as a picture: an assistant of the teacher's choice makes JSON of it. */
export function AssistantImportDialog({ open, schools, isSaving, onClose, onReplace }: AssistantImportDialogProps) {
  const [text, setText] = useState('');
  const [refusal, setRefusal] = useState('');
  // Null until a check succeeds. Its being set shows the preview, makes the check button secondary
  // and adds the confirm button, so there is no separate flag to keep in step.
  const [verified, setVerified] = useState<PersonalTimetableEntry[] | null>(null);
  const [copied, copy] = useCopied(Number.POSITIVE_INFINITY);

  function verify() {
    const read = parsePersonalTimetableJson(text);
    // Two stages with one shape of result: text that can't be parsed skips the second stage and
    // keeps its own message, while parsed entries still have to pass the one that looks at the
    // schools.
    const result = read.kind === 'ready' ? inPeriodsCalledSo(read.entries, schools) : read;
    // Both states are written on each check, so a failed one also takes away the entries of an
    // earlier success, and a success clears the old message.
    setVerified(result.kind === 'ready' ? result.entries : null);
    setRefusal(result.kind === 'invalid' ? result.message : '');
  }

  return (
    <Dialog
      open={open}
      width="lg"
      busy={isSaving}
      onClose={onClose}
      title="AI 整理课表后导入"
      description="仅复制提示词给豆包等工具；Kelvo 不会把你的课表发送给第三方。导入前必须在本页预览确认。"
      footer={
        <>
          <Button variant={verified ? 'secondary' : 'primary'} onClick={verify}>
            校验并预览
          </Button>
          {verified ? (
            <Button loading={isSaving} onClick={() => onReplace(verified)}>
              确认替换并导入
            </Button>
          ) : null}
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <div className="flex flex-wrap items-center justify-between gap-2">
          <h3 className="text-small">给 AI 的提示词</h3>
          <Button variant="secondary" size="sm" onClick={() => copy(personalTimetableImportPrompt())}>
            复制提示词
          </Button>
        </div>
        <Textarea
          readOnly
          rows={7}
          value={personalTimetableImportPrompt()}
          aria-label="给 AI 的提示词"
          onFocus={(event) => event.currentTarget.select()}
          className="max-h-37 text-note max-md:max-h-24"
        />
        {copied ? (
          <p role="status" className={copied === 'copied' ? 'text-primary text-small' : 'text-bad text-small'}>
            {copyMessages[copied]}
          </p>
        ) : null}
        <Field label="粘贴 AI 返回的 JSON" error={refusal}>
          <PasteArea
            data-initial-focus
            rows={8}
            value={text}
            spellCheck={false}
            placeholder='{ "entries": [ ... ] }'
            onValueChange={(pasted) => {
              setText(pasted);
              // Without this the confirm button would still import the entries of the earlier text
              // while the field shows another. Each edit therefore asks for a new check.
              setVerified(null);
              setRefusal('');
            }}
            className="max-h-40 min-h-40 font-mono text-note max-md:max-h-32 max-md:min-h-32"
          />
        </Field>
        {verified ? (
          <p role="status" className="rounded-control bg-primary-soft px-3 py-2 text-small">
            <strong className="block font-semibold text-ink">预览通过：{verified.length} 条课程</strong>
            导入会替换当前个人课表，以保证日期替换/停课与循环课程的引用一致。
          </p>
        ) : null}
      </div>
    </Dialog>
  );
}
