import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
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
  onViewChange: (change: Partial<BehaviorView>) => void;
  saving: [boolean, (isSaving: boolean) => void];
}) {
  const page = useBehaviorPage(classId, view, onViewChange, saving);
  const { document } = page;
  const notice = termNotice(page);
  const [isDateOpen, setDateOpen] = useState(false);
  const [selectedIds, setSelectedIds] = useState<string[]>([]);
  /** Each opening begins with an empty form. */
  const [registration, setRegistration] = useState({ opening: 0, isOpen: false, isForOne: false });
  const [detail, setDetail] = useState({ studentId: '', isOpen: false });

  const openRegistration = (isForOne: boolean) =>
    setRegistration({ opening: registration.opening + 1, isOpen: true, isForOne });
  function registerOne(studentId: string) {
    setSelectedIds([studentId]);
    setDetail({ ...detail, isOpen: false });
    openRegistration(true);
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
            onRegisterSelected={() => openRegistration(false)}
            onShow={(studentId) => setDetail({ studentId, isOpen: true })}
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
        key={registration.opening}
        page={page}
        open={registration.isOpen}
        isForOne={registration.isForOne}
        studentIds={selectedIds}
        onClose={() => setRegistration({ ...registration, isOpen: false })}
        onDone={() => setSelectedIds([])}
      />
      <StudentDetailDialog
        page={page}
        {...detail}
        onClose={() => setDetail({ ...detail, isOpen: false })}
        onRegister={registerOne}
      />
    </>
  );
}

/** What this browser counted before the service did can be taken over, as long as the class has saved nothing. */
function OlderRecords({ page: { document } }: { page: BehaviorPage }) {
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
