import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedInput } from '#core/kit/LimitedField.tsx';

const LONGEST_TITLE = 100;

export interface EventDraft {
  title: string;
  date: string;
}

export function SchoolEventDialog({
  open,
  draft,
  isSaving,
  message,
  onChange,
  onSave,
  onClose,
}: {
  open: boolean;
  draft: EventDraft;
  isSaving: boolean;
  message: string;
  onChange: (draft: EventDraft) => void;
  onSave: () => void;
  onClose: () => void;
}) {
  const title = draft.title.trim();
  return (
    <Dialog
      open={open}
      busy={isSaving}
      onClose={onClose}
      title="创建学校日程"
      description="只新增学校范围事件，不改写课表、作业或考试事实。"
      onSubmit={() => title && title.length <= LONGEST_TITLE && onSave()}
      cancellable
      footer={
        <Button
          type="submit"
          disabled={!title || title.length > LONGEST_TITLE}
          loading={isSaving}
          loadingText="保存中…"
        >
          保存日程
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="标题">
          <LimitedInput
            data-initial-focus
            quiet
            maxLength={LONGEST_TITLE}
            value={draft.title}
            onValueChange={(next) => onChange({ ...draft, title: next })}
            placeholder="例如：家长开放日"
          />
        </Field>
        <Field label="日期">
          <DateInput value={draft.date} onChange={(date) => onChange({ ...draft, date })} />
        </Field>
        {message ? (
          <p role="alert" className="text-bad text-small">
            {message}
          </p>
        ) : null}
      </div>
    </Dialog>
  );
}
