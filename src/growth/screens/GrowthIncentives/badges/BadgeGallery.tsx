/*
 * Shows the outcome of reading an achievement book. The cases are tried in order: nobody to show,
 * a failed read, no data yet, and at last the book with its badges or a hint that the filter left
 * none. The caller owns the query and the filtering; this part only renders them and can ask the
 * query to read again.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { Button } from '#core/kit/Button.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import { Skeleton, TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import type { AchievementBook, BadgeRecord } from '../../../contract/achievements.ts';
import { badgeDate } from '../../../model/badge-gallery.ts';
import { BadgeCard } from './BadgeCard.tsx';

/**
 * Shared by the list and its skeleton so that the columns do not jump when data arrives. The steps
 * go by the width of the container, not the window: one column, two from 680px, three from 1020px.
 */
const grid = 'grid grid-cols-1 @min-[680px]:grid-cols-2 @min-[1020px]:grid-cols-3 overflow-hidden border-line border-t';

/** A book with those of its badges that were asked for, or why there is none. */
export function BadgeGallery({
  book,
  isSomebodys,
  badges,
}: {
  /**
   * The whole query is passed, since the fetching and error states and refetch are needed besides
   * the data.
   */
  book: UseQueryResult<AchievementBook>;
  /**
   * False when no class or student is selected; the query is then not looked at.
   */
  isSomebodys: boolean;
  /**
   * Already filtered, so an empty list does not mean that the book itself is empty.
   */
  badges: readonly BadgeRecord[];
}) {
  if (!isSomebodys) return <SheetPart className="py-8! text-center text-ink-3">请选择要查看的学生。</SheetPart>;
  // A retry takes the error away at once: while it runs, the skeleton shows, or the former book if
  // the query still holds one.
  if (book.isError && !book.isFetching) {
    return (
      <SheetPart>
        <StatusPanel
          tone="error"
          title={messageOf(book.error, '勋章图鉴暂时不可用，请重试。')}
          action={
            <Button variant="secondary" onClick={() => book.refetch()}>
              重试读取
            </Button>
          }
        />
      </SheetPart>
    );
  }
  // Missing data means a first read; a refresh over existing data keeps the book on screen.
  if (!book.data) return <GallerySkeleton />;
  const { subjectName, asOf, scope } = book.data;
  return (
    <>
      <SheetPart className="py-2.5! text-ink-3 text-note">
        {subjectName} · 统计截至 {badgeDate(asOf) ?? '当前记录'} · 进行中的挑战优先显示
      </SheetPart>
      {badges.length > 0 ? (
        <ul className={grid}>
          {badges.map((badge) => (
            <BadgeCard key={badge.id} scope={scope} badge={badge} />
          ))}
        </ul>
      ) : (
        <SheetPart className="py-8! text-center">
          <p className="font-semibold text-ink">没有符合当前筛选的徽章</p>
          <p className="text-small">可切换路线或状态查看完整图鉴。</p>
        </SheetPart>
      )}
    </>
  );
}

/**
 * Six places fill whole rows in each layout: six of one, three of two or two of three.
 */
function GallerySkeleton() {
  return (
    <div role="status" aria-busy="true" aria-label="正在加载勋章图鉴" className={grid}>
      {Array.from({ length: 6 }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the places are all alike
        <div key={place} className="flex gap-4 px-5 py-4 max-md:px-4">
          <Skeleton className="size-18 shrink-0" />
          <div className="flex-1">
            <TextSkeleton lines={4} />
          </div>
        </div>
      ))}
    </div>
  );
}
