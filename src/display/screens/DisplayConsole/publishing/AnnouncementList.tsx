import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { announcementImageUrl, retireAnnouncement } from '../../../client/announcements-api.ts';
import type { Announcement } from '../../../contract/announcements.ts';
import { announcementFacts } from './announcement-choices.ts';
import type { usePanelMessages } from './PanelMessages.tsx';

/** What the displays of a class show and have shown. What stands there can be taken back. */
export function AnnouncementList({
  announcements,
  messages,
  onRetired,
}: {
  announcements: readonly Announcement[];
  messages: ReturnType<typeof usePanelMessages>;
  onRetired: () => Promise<unknown>;
}) {
  const [askedId, setAskedId] = useState<string | null>(null);
  const { isSaving: isRetiring, save } = useSaving({ say: messages.setError });

  async function retire(id: string) {
    messages.clear();
    await retireAnnouncement(id, randomUuidV4());
    messages.setNotice('通知已撤回，并已从班级大屏移除。');
    await onRetired();
  }

  return (
    <ul className="divide-y divide-line">
      {announcements.map((announcement) => {
        const { id, content, status, imageFileId } = announcement;
        const [state, ...facts] = announcementFacts(announcement);
        const isActive = status === 'ACTIVE';
        return (
          <li key={id} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5">
            {imageFileId ? (
              <img
                src={announcementImageUrl(imageFileId)}
                alt="公告图片"
                loading="lazy"
                className="size-12 shrink-0 rounded-stamp bg-sunken object-cover"
              />
            ) : null}
            <div className="min-w-0 flex-1 basis-60">
              <p className={isActive ? 'whitespace-pre-wrap break-words text-ink' : 'whitespace-pre-wrap break-words'}>
                {content}
              </p>
              <p className="text-note">
                <span className={isActive ? 'font-semibold text-good' : undefined}>{state}</span>
                {facts.map((fact) => ` · ${fact}`)}
              </p>
            </div>
            {isActive && askedId !== id ? (
              <Button
                variant="secondary"
                size="sm"
                aria-label={`撤回通知 ${content.slice(0, 10)}`}
                disabled={isRetiring}
                onClick={() => setAskedId(id)}
              >
                撤回通知
              </Button>
            ) : null}
            {isActive && askedId === id ? (
              <div className="flex items-center gap-2 text-small">
                确认撤回通知？
                <Button
                  variant="danger"
                  size="sm"
                  autoFocus
                  loading={isRetiring}
                  loadingText="撤回中…"
                  onClick={() => save(() => retire(id).finally(() => setAskedId(null)), '通知撤回失败，请稍后重试。')}
                >
                  确认撤回
                </Button>
                <Button variant="ghost" size="sm" disabled={isRetiring} onClick={() => setAskedId(null)}>
                  取消
                </Button>
              </div>
            ) : null}
          </li>
        );
      })}
    </ul>
  );
}
