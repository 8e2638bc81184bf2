/*
 * Lets the user look through the badges of a class or of one student, filter them, and have
 * honours checked or exam honours settled. The parent holds the look (scope and student), while
 * the filter and the messages live here. The look and the balances determine the student, the
 * student determines the query, and its badges pass through the filter into BadgeGallery. Both
 * writing actions end in a refetch of the book in view.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import { fetchAchievementBook, syncAchievements } from '../../../client/achievements.ts';
import type { BadgeScope } from '../../../contract/achievements.ts';
import { type BadgeFilter, BadgeStatusLabels, badgeRoutes, shownBadges } from '../../../model/badge-gallery.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { BadgeGallery } from './BadgeGallery.tsx';
import { ExamHonourDialog } from './ExamHonourDialog.tsx';

const SCOPES = [
  { value: 'CLASS', label: '班级徽章' },
  { value: 'PERSONAL', label: '个人徽章' },
] as const;
/**
 * Built once at load; the order of BadgeStatusLabels is the order of the options.
 */
const STATUSES = Object.entries(BadgeStatusLabels);

/** Whose badges are shown. */
export interface BadgeLook {
  scope: BadgeScope;
  /**
   * May be absent or name a student who is not in the balances; the tab then falls back to the
   * first one.
   */
  studentId?: string;
}

/** The badges of the class and of each student, and what the next are earned by. */
export function BadgesTab({
  page: { classId, balances, canManagePoints },
  look,
  onLookChange,
}: {
  page: GrowthPage;
  look: BadgeLook;
  /**
   * Receives the complete new look, not just the changed part.
   */
  onLookChange: (look: BadgeLook) => void;
}) {
  const isPersonal = look.scope === 'PERSONAL';
  // An id left over from another class is not found in the new balances, so the first student
  // takes its place. With no balances at all this is undefined.
  const chosen = balances.find(({ studentId }) => studentId === look.studentId) ?? balances[0];
  // Stays undefined in the class scope even if a student is chosen, because the fetch and the sync
  // then concern the whole class.
  const studentId = isPersonal ? chosen?.studentId : undefined;
  // Both scopes need a class, and the personal one needs a student too. This one flag holds back
  // the read, disables the check button and makes the gallery ask for a student.
  const isSomebodys = classId !== '' && (!isPersonal || studentId !== undefined);
  // Class and student are part of the key, so changing either leads to another book instead of
  // showing the former one under a new heading.
  const book = useLoad(
    ['growth', 'badges', classId, studentId],
    (signal) => fetchAchievementBook(classId, studentId, signal),
    isSomebodys,
  );
  const badges = book.data?.badges ?? [];
  const routes = badgeRoutes(badges);
  const [filter, setFilter] = useState<BadgeFilter>({ status: 'ALL', family: 'ALL' });
  // A route chosen in one book may not exist in the next. The stored choice is not reset but
  // counts as ALL meanwhile: pick a route for the class, switch to a student without it and all
  // badges show, switch back and the route applies again.
  const family = routes.some((route) => route.family === filter.family) ? filter.family : 'ALL';
  // The filters are locked during a read, since the routes on offer come from the book that is
  // being replaced.
  const isFilterable = book.data !== undefined && !book.isFetching;

  // Failures arrive in message from useSaving, successes in the separate notice below.
  const { isSaving: isSyncing, message, setMessage, save } = useSaving();
  const [notice, setNotice] = useState('');
  // The count in openings.settlement is the key of the exam dialog, so whenever it changes the
  // dialog is mounted anew, with the default form, no draft and new idempotency keepers.
  const { open, openings, show: openDialog, close } = useDialogs<'settlement'>();
  // Keeps success and failure from standing side by side: setting the notice wipes the error. An
  // empty text clears both.
  function say(done: string) {
    setNotice(done);
    setMessage('');
  }

  // Messages speak of the look they arose in, so they are cleared before it changes. Fields not
  // named in the change are carried over, which keeps the student when only the scope switches.
  function show(change: Partial<BadgeLook>) {
    say('');
    onLookChange({ ...look, ...change });
  }

  // Old messages go first, then the sync must succeed before the notice and the refetch; a
  // rejection skips both. The refetch is not awaited, so the button stops showing the sync as
  // running while the book is still being read.
  const confirmBadges = () =>
    save(async () => {
      say('');
      await syncAchievements(classId, studentId);
      say('已提交荣誉核对，正在读取最新结果。');
      void book.refetch();
    }, '荣誉核对暂时无法完成，请稍后重试。');

  return (
    <Sheet>
      <SheetHead
        title="勋章图鉴"
        count={`已收藏 ${book.data ? badges.filter(({ status }) => status === 'EARNED').length : '—'} 枚`}
        description="收藏成长中的每一步，也记录全班共同赢得的荣誉。"
      >
        <Button variant="secondary" onClick={() => classId && openDialog('settlement')}>
          结算考试荣誉
        </Button>
        <Button variant="secondary" disabled={book.isFetching || isSyncing} onClick={() => book.refetch()}>
          <RefreshCw className={classNames(book.isFetching && 'animate-spin')} />
          刷新
        </Button>
        <Button
          disabled={!canManagePoints || book.isFetching || !isSomebodys}
          loading={isSyncing}
          loadingText="核对中…"
          onClick={confirmBadges}
        >
          核对并更新荣誉
        </Button>
      </SheetHead>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 pb-4 text-small *:max-md:w-full max-md:px-4">
        <Segmented
          ariaLabel="徽章范围"
          options={SCOPES}
          value={look.scope}
          onChange={(scope) => show({ scope })}
          className="mr-auto"
        />
        {isPersonal && (
          <div className="flex items-center gap-2">
            查看学生
            <Select
              aria-label="选择学生查看个人徽章"
              disabled={book.isFetching || balances.length === 0}
              value={studentId}
              onChange={(event) => show({ studentId: event.target.value })}
              className="w-52 max-md:flex-1"
            >
              {balances.length === 0 && <option>暂无可选学生</option>}
              {balances.map((balance) => (
                <option key={balance.studentId} value={balance.studentId}>
                  {[nameBesideNumber(balance), balance.studentNo].filter(Boolean).join(' · ')}
                </option>
              ))}
            </Select>
          </div>
        )}
        <div className="flex items-center gap-2">
          <span className="max-md:sr-only">路线</span>
          <Select
            aria-label="按徽章路线筛选"
            disabled={!isFilterable}
            value={family}
            onChange={(event) => setFilter({ ...filter, family: event.target.value })}
            className="w-40 max-md:flex-1"
          >
            <option value="ALL">全部路线</option>
            {routes.map((route) => (
              <option key={route.family} value={route.family}>
                {route.label}
              </option>
            ))}
          </Select>
          <span className="ml-2 max-md:sr-only">状态</span>
          <Select
            aria-label="按徽章状态筛选"
            disabled={!isFilterable}
            value={filter.status}
            onChange={(event) => setFilter({ ...filter, status: event.target.value as BadgeFilter['status'] })}
            className="w-32 max-md:flex-1"
          >
            <option value="ALL">全部状态</option>
            {STATUSES.map(([status, label]) => (
              <option key={status} value={status}>
                {label}
              </option>
            ))}
          </Select>
        </div>
      </div>
      {notice && (
        <SheetPart role="status" className="py-2.5! text-good text-small">
          {notice}
        </SheetPart>
      )}
      {message && (
        <SheetPart role="alert" className="py-2.5! text-bad text-small">
          ⚠ {message}
        </SheetPart>
      )}
      <BadgeGallery book={book} isSomebodys={isSomebodys} badges={shownBadges(badges, { ...filter, family })} />
      <ExamHonourDialog
        key={openings.settlement}
        classId={classId}
        open={open === 'settlement'}
        onClose={close}
        onSettled={() => {
          // The settlement happened on the server while the query still holds the old book, hence
          // the refetch once the dialog is closed and the notice set.
          close();
          say('考试荣誉已结算，正在读取最新图鉴。');
          void book.refetch();
        }}
      />
    </Sheet>
  );
}
