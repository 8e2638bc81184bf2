import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { createAnnouncement, listAnnouncements } from '../../../client/announcements-api.ts';
import { ANNOUNCEMENT_MAX_LENGTH, type AnnouncementPriority } from '../../../contract/announcements.ts';
import { validateAnnouncementDraft } from '../../../model/announcements.ts';
import { AnnouncementList } from './AnnouncementList.tsx';
import { AnnouncementPicture } from './AnnouncementPicture.tsx';
import {
  type AnnouncementKind,
  announcementKinds,
  pinChoices,
  priorityChoices,
  validityChoices,
} from './announcement-choices.ts';
import { PanelMessages, usePanelMessages } from './PanelMessages.tsx';
import { PublishingClassSelect } from './PublishingClassSelect.tsx';
import { useAnnouncementPicture } from './use-announcement-picture.ts';
import { usePublishingClass } from './use-publishing-class.ts';

interface Draft {
  kind: AnnouncementKind;
  content: string;
  marquee: boolean;
  priority: AnnouncementPriority;
  pinMinutes: number;
  hours: number;
}

const EMPTY: Draft = {
  kind: 'NOTICE',
  content: '',
  marquee: true,
  priority: 'NORMAL',
  pinMinutes: 0,
  hours: 720,
};

const LIST = 'class-announcements';

export function ClassAnnouncementsPanel() {
  const publishingClass = usePublishingClass();
  const { classId, classes, isLoading, failure } = publishingClass;
  const messages = usePanelMessages();
  const image = useAnnouncementPicture(messages.setError, messages.setNotice);
  const [draft, setDraft] = useState(EMPTY);
  const { isSaving: isPublishing, save } = useSaving({ say: messages.setError });
  /** Until it stands there: pressed again after a lost answer, it is published once. */
  const pendingKey = useRef<string>(null);
  const queries = useQueryClient();
  const list = useLoad(
    [LIST, classId],
    (signal) => listAnnouncements(classId, { includeInactive: true }, signal),
    classId !== '',
  );
  /** Of the class that is shown by then. */
  const readList = () => queries.invalidateQueries({ queryKey: [LIST] });

  const change = (changed: Partial<Draft>) => setDraft((present) => ({ ...present, ...changed }));
  const { word, category, example } = announcementKinds[draft.kind];
  const { length } = draft.content.trim();
  const isSuper = draft.priority === 'SUPER';

  async function publish() {
    const sent = {
      content: draft.content,
      marquee: draft.marquee,
      priority: draft.priority,
      pinDurationMinutes: draft.pinMinutes,
      category,
      expiresHours: draft.hours,
      imageFileId: image.picture?.imageFileId,
    };
    const refusal = validateAnnouncementDraft(sent);
    if (refusal) return messages.setError(refusal);
    await save(async () => {
      messages.clear();
      pendingKey.current ??= randomUuidV4();
      await createAnnouncement(classId, sent, pendingKey.current);
      pendingKey.current = null;
      setDraft(EMPTY);
      image.remove();
      messages.setNotice(`${word}已发布，大屏将在下次刷新时展示。`);
      await readList();
    }, '公告发布失败，请稍后重试。');
  }

  const classMessage = isLoading
    ? '正在读取班级…'
    : failure || (classes.length > 0 ? '' : '当前账号暂无可用班级。组织班级请联系管理员分配，个人班级可自行创建。');
  const listFailure = list.error ? messageOf(list.error, '暂时无法读取班级公告。') : '';

  return (
    <>
      <div className="flex flex-col gap-3">
        <div className="flex flex-wrap items-end justify-between gap-3">
          <PublishingClassSelect
            publishingClass={publishingClass}
            label="选择公告班级"
            onChange={() => {
              image.remove();
              messages.setError('');
            }}
          />
          <Segmented
            ariaLabel="发布内容类型"
            options={(['NOTICE', 'UPDATE'] as const).map((kind) => ({
              value: kind,
              label: announcementKinds[kind].word,
              unavailable: isPublishing ? '正在发布…' : undefined,
            }))}
            value={draft.kind}
            onChange={(kind) => change({ kind })}
          />
        </div>
        {classMessage ? <p className="text-small">{classMessage}</p> : null}
        <Field label={`${word}内容（${length}/${ANNOUNCEMENT_MAX_LENGTH}）`}>
          <Textarea
            data-initial-focus
            maxLength={ANNOUNCEMENT_MAX_LENGTH}
            placeholder={example}
            value={draft.content}
            disabled={isPublishing}
            onChange={({ target }) => change({ content: target.value })}
          />
        </Field>
        <fieldset disabled={isPublishing} className="flex flex-wrap items-end gap-3">
          <Field label="优先级">
            <Select
              aria-label="公告优先级"
              value={draft.priority}
              onChange={({ target }) => {
                const priority = target.value as AnnouncementPriority;
                change({ priority, pinMinutes: 0, marquee: priority === 'SUPER' || draft.marquee });
              }}
              className="w-36"
            >
              {priorityChoices.map(({ value, label }) => (
                <option key={value} value={value}>
                  {label}
                </option>
              ))}
            </Select>
          </Field>
          {draft.priority === 'IMPORTANT' ? (
            <Field label="置顶时长">
              <NumberSelect
                label="重要公告置顶时长"
                choices={pinChoices}
                value={draft.pinMinutes}
                onChange={(pinMinutes) => change({ pinMinutes })}
              />
            </Field>
          ) : null}
          <Field label="有效期">
            <NumberSelect
              label="公告有效期"
              choices={validityChoices}
              value={draft.hours}
              onChange={(hours) => change({ hours })}
            />
          </Field>
          <Checkbox
            checked={draft.marquee}
            disabled={isSuper}
            onChange={({ target }) => change({ marquee: target.checked })}
            className="ml-3 h-control"
          >
            大屏跑马灯
          </Checkbox>
        </fieldset>
        <div className="text-note">
          <p>个人提醒会公开显示在班级大屏，请仅填写适合公开的内容。</p>
          <p>
            普通公告滚动 30 秒后自动隐藏；重要公告滚动 1 分钟后自动隐藏，可先按设置的时长置顶；超强提醒会全屏提示 1
            分钟，可随时关闭。
          </p>
        </div>
        <div className="flex flex-wrap items-center justify-end gap-3">
          <AnnouncementPicture image={image} classId={classId} disabled={isPublishing} />
          <Button
            loading={isPublishing}
            loadingText="正在发布…"
            disabled={!classId || image.isUploading || length === 0 || length > ANNOUNCEMENT_MAX_LENGTH}
            onClick={publish}
          >
            发布{word}
          </Button>
        </div>
        <PanelMessages error={messages.error || listFailure} notice={messages.notice} />
      </div>
      <section
        aria-label="本班公告与动态"
        className="-mx-6 mt-5 border-line border-t px-6 pt-4 max-md:-mx-4 max-md:px-4"
      >
        <h3 className="font-semibold text-ink text-lead">本班公告与动态</h3>
        {!classId ? (
          <p className="py-2 text-small">选择班级后展示公告列表。</p>
        ) : list.isPending ? (
          <p className="py-2 text-small">正在读取班级公告…</p>
        ) : list.isError ? (
          <Button variant="secondary" size="sm" className="mt-2" onClick={() => list.refetch()}>
            重试
          </Button>
        ) : list.data.length === 0 ? (
          <p className="py-2 text-small">该班当前没有公告或动态。</p>
        ) : (
          <AnnouncementList announcements={list.data} messages={messages} onRetired={readList} />
        )}
      </section>
    </>
  );
}

function NumberSelect({
  label,
  choices,
  value,
  onChange,
}: {
  label: string;
  choices: readonly { value: number; label: string }[];
  value: number;
  onChange: (value: number) => void;
}) {
  return (
    <Select aria-label={label} value={value} onChange={({ target }) => onChange(Number(target.value))} className="w-36">
      {choices.map((choice) => (
        <option key={choice.value} value={choice.value}>
          {choice.label}
        </option>
      ))}
    </Select>
  );
}
