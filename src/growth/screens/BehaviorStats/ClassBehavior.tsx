/*
 * Lays out the record list, the side panels and the two dialogs for one class. `useBehaviorPage`
 * is called once, and its result goes to most of the children, so they read the same counts and
 * write through the same document. What is kept here is the state that several children share: the
 * selected students and which dialog is open. The list and the detail dialog both lead to the
 * registration dialog, which works on the selected students.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useOpening } from '#core/kit/use-opening.ts';
import { LATENESS } from '../../model/behavior-counts.ts';
import { BehaviorChips } from './BehaviorChips.tsx';
import { BehaviorRanking } from './BehaviorRanking.tsx';
import { FollowUpPanel } from './FollowUpPanel.tsx';
import { LatenessRulePanel } from './LatenessRulePanel.tsx';
import { termNotice, ViewDatePanel } from './PeriodControls.tsx';
import { RegistrationDialog } from './RegistrationDialog.tsx';
import { ServiceTaskSummary } from './ServiceTaskSummary.tsx';
import { StudentDetailDialog } from './StudentDetailDialog.tsx';
import { StudentList } from './StudentList.tsx';
import { type BehaviorPage, type BehaviorView, useBehaviorPage } from './use-behavior-page.ts';

/** Everything about one class. It is made anew for each. */
export function ClassBehavior({
  classId,
  view,
  onViewChange,
  saving,
}: {
  classId: string;
  view: BehaviorView;
  /**
   * Takes only the fields that change; the owner of the view merges them into the rest.
   */
  onViewChange: (change: Partial<BehaviorView>) => void;
  saving: [boolean, (isSaving: boolean) => void];
}) {
  const page = useBehaviorPage(classId, view, onViewChange, saving);
  const { document } = page;
  const notice = termNotice(page);
  // Stays as it is when the period becomes the whole term. The date panel is only hidden then, and
  // shows again once another period is chosen.
  const [isDateOpen, setDateOpen] = useState(false);
  // Shared by the list, which ticks students, and the registration dialog, which registers them.
  // It is emptied when a registration is done, also after one for a single student.
  const [selectedIds, setSelectedIds] = useState<string[]>([]);
  // The subject tells only whether the dialog names one student or a number of them. Its `number`
  // is the dialog's key, which gives each opening a new form.
  const registration = useOpening<{ isForOne: boolean }>();
  const detail = useOpening<string>();

  // Registering for one student replaces the selection, so earlier ticks are lost. The detail
  // dialog is closed first, since this is also called from there and the two shouldn't lie on top
  // of each other.
  function registerOne(studentId: string) {
    setSelectedIds([studentId]);
    detail.close();
    registration.open({ isForOne: true });
  }

  return (
    <>
      <OlderRecords page={page} />
      <div className="grid items-start gap-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_360px]">
        <Sheet aria-label="行为记录名单">
          <SheetHead
            title="行为记录"
            description={
              <>
                <span role="status">{document.status}</span>
                {document.readAgain && (
                  <Button variant="secondary" size="sm" onClick={document.readAgain} className="ml-2">
                    重试
                  </Button>
                )}
                {notice && <span className="block text-ink-3 text-note">{notice}</span>}
              </>
            }
          >
            {view.period !== 'TERM' && (
              <Button variant="ghost" aria-expanded={isDateOpen} onClick={() => setDateOpen(!isDateOpen)}>
                {isDateOpen ? '收起日期' : `查看日期 · ${view.date}`}
              </Button>
            )}
          </SheetHead>
          {isDateOpen && view.period !== 'TERM' && <ViewDatePanel page={page} />}
          <BehaviorChips page={page} />
          <StudentList
            page={page}
            selectedIds={selectedIds}
            onSelect={setSelectedIds}
            onRegister={registerOne}
            onRegisterSelected={() => registration.open({ isForOne: false })}
            onShow={detail.open}
          />
        </Sheet>
        <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
          <BehaviorRanking page={page} />
          {page.behavior.id === LATENESS.id && document.isRead && <LatenessRulePanel page={page} />}
          <FollowUpPanel page={page} />
          <ServiceTaskSummary classId={classId} />
        </div>
      </div>
      <RegistrationDialog
        key={registration.number}
        page={page}
        open={registration.isOpen}
        isForOne={registration.subject?.isForOne ?? false}
        studentIds={selectedIds}
        onClose={registration.close}
        onDone={() => setSelectedIds([])}
      />
      <StudentDetailDialog
        page={page}
        studentId={detail.subject ?? ''}
        isOpen={detail.isOpen}
        onClose={detail.close}
        onRegister={registerOne}
      />
    </>
  );
}

/** What this browser counted before the service did can be taken over, as long as the class has saved nothing. */
function OlderRecords({ page: { document } }: { page: BehaviorPage }) {
  // `olderStats` decides whether the panel is there at all. Importing ignores the state that the
  // updater is given and puts the older statistics in its place as a whole; nothing is merged.
  const { olderStats, canWrite, persistBehaviorStats } = document;
  if (!olderStats) return null;
  return (
    <StatusPanel
      compact
      title="检测到此账号、此班级的旧浏览器记录。云端当前为空，可导入后在小程序查看；原本地记录保留。"
      action={
        <Button
          variant="secondary"
          size="sm"
          disabled={!canWrite}
          onClick={() => persistBehaviorStats(() => olderStats)}
        >
          导入历史记录到云端
        </Button>
      }
    />
  );
}
