/*
 * Puts the grade centre page together from a scope bar, four tabs and the buttons for importing
 * scores and creating an exam. `useGradeCentre` is called once, and its result goes down as
 * `centre`, so the parts share one set of filters, one open tab and one set of loaded data. Access
 * decides the body: locked is looked at first, then forbidden, and only if neither holds are
 * content and actions drawn. The student history opens from the analysis as well as from the score
 * list and is therefore kept above both.
 */
import { ChartColumn, ClipboardList, GitCompareArrows, ListChecks, type LucideIcon, Upload } from 'lucide-react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { useOpening } from '#core/kit/use-opening.ts';
import { lazy } from '#core/lazy.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { GRADE_ACCESS_QR_ENABLED } from '../../contract/grade-access.ts';
import { AnalysisTab, useAbsenceCounting } from './AnalysisTab.tsx';
import { GradeAccessUnlockPanel } from './access/GradeAccessUnlockPanel.tsx';
import { ExamTasks } from './exams/ExamTasks.tsx';
import { NewExamDialog } from './exams/NewExamDialog.tsx';
import { GradeScope } from './GradeScope.tsx';
import { ScoresTab } from './scores/ScoresTab.tsx';
import { type HistoryStudent, StudentScoreHistorySheet } from './scores/StudentScoreHistorySheet.tsx';
import { type GradeCentre, type GradeTab, useGradeCentre } from './use-grade-centre.ts';

/**
 * The wizard's module is fetched only once it is needed. The loader has to return the component
 * itself, not the module.
 */
const ScoreImportWizard = lazy(async () => (await import('./import/ScoreImportWizard.tsx')).ScoreImportWizard);

/**
 * A `value` is also part of the ids of the tab panel, as in `grades-panel-scores` and
 * `grades-tab-scores`; their prefix goes with the `id` given to `Tabs`.
 */
const TABS: { value: GradeTab; icon: LucideIcon; name: string; description: string }[] = [
  { value: 'overview', icon: ChartColumn, name: '概览', description: '先看整体表现' },
  { value: 'analysis', icon: GitCompareArrows, name: '对比分析', description: '追踪变化与流动' },
  { value: 'scores', icon: ListChecks, name: '成绩明细', description: '搜索、补录与更正' },
  { value: 'exams', icon: ClipboardList, name: '考试管理', description: '创建、导入与归档' },
];

/** Another account begins afresh. */
export default function Grades() {
  // A new key makes React drop the page with all its component state, so a filter or an open
  // dialog of one account does not carry over to the next. Having no account counts as one of its
  // own.
  return <GradeCentrePage key={useSelectedAccountId() ?? 'personal'} />;
}

function GradeCentrePage() {
  const centre = useGradeCentre();
  // Title, scope and tabs are drawn in every case. The unlock panel stands outside the choice of
  // body, so it stays mounted when the lock changes and is merely told of it.
  return (
    <PageShell
      title="成绩中心"
      description="先看范围内的表现，再定位学生与成绩记录。"
      scope={<GradeScope centre={centre} />}
      viewSwitcher={
        <Tabs
          id="grades"
          ariaLabel="成绩中心内容"
          value={centre.tab}
          onChange={centre.openTab}
          tabs={TABS.map(({ value, icon: Icon, name, description }) => ({
            value,
            label: (
              <>
                <Icon className="max-md:hidden" />
                {name}
                <span className="font-normal text-ink-3 text-note max-xl:hidden">{description}</span>
              </>
            ),
          }))}
        />
      }
      actions={centre.isLocked || centre.isForbidden ? null : <Actions centre={centre} />}
    >
      {GRADE_ACCESS_QR_ENABLED ? (
        <GradeAccessUnlockPanel unlocked={!centre.isLocked} onUnlocked={centre.unlock} />
      ) : null}
      {centre.isLocked ? (
        <StatusPanel
          compact
          tone="permission"
          title="成绩中心已锁定"
          description="成绩列表、分析、导入、修订与学生历史都属于隐私数据，扫码确认后才会读取。"
        />
      ) : centre.isForbidden ? (
        <StatusPanel
          tone="permission"
          title="当前账号没有查看成绩的权限"
          description="班主任可以查看本班各科成绩，科任教师可以查看任教班级的本学科成绩。"
        />
      ) : (
        <Content centre={centre} />
      )}
    </PageShell>
  );
}

function Content({ centre }: { centre: GradeCentre }) {
  const { tab } = centre;
  // Held here because `AnalysisTab` is unmounted on the tabs for scores and exams: the chosen way
  // of counting is still there on coming back.
  const absence = useAbsenceCounting();
  // One sheet for both places that open it; it stays rendered and is closed through `open`.
  const history = useOpening<HistoryStudent>();
  // The two notices stand above the tab and do not replace it, and both can show at once. After a
  // write that was confirmed but not read back, the button only reads again; nothing is written
  // twice.
  return (
    <>
      {centre.isUnsynced ? (
        <StatusPanel
          compact
          tone="success"
          title="写入已完成，页面尚未同步"
          description="已确认写入；当前列表还没有重新读取到最新结果。"
          action={
            <Button variant="secondary" size="sm" onClick={centre.reload}>
              重新读取
            </Button>
          }
        />
      ) : null}
      {centre.error ? (
        <ServiceErrorPanel
          compact
          error={centre.error}
          fallbackMessage="成绩服务暂时不可用。"
          onRetry={centre.reload}
        />
      ) : null}
      <div
        role="tabpanel"
        id={`grades-panel-${tab}`}
        aria-labelledby={`grades-tab-${tab}`}
        className="flex min-w-0 flex-col gap-4 max-md:gap-2"
      >
        {tab === 'scores' ? <ScoresTab centre={centre} onOpenHistory={history.open} /> : null}
        {tab === 'exams' ? <ExamTasks centre={centre} /> : null}
        {tab === 'overview' || tab === 'analysis' ? (
          <AnalysisTab centre={centre} focus={tab} absence={absence} onOpenStudent={history.open} />
        ) : null}
      </div>
      <StudentScoreHistorySheet open={history.isOpen} student={history.subject} onClose={history.close} />
    </>
  );
}

function Actions({ centre }: { centre: GradeCentre }) {
  const dialogs = useDialogs<'import'>();
  // For a guest the import button is enabled whatever `canImport` says, so that pressing it can
  // ask for a login. For others it follows `canImport` and opens the wizard.
  return (
    <>
      <Button
        variant="secondary"
        disabled={!centre.canImport && !isGuestPreview()}
        onClick={() => (isGuestPreview() ? requestGuestLogin() : dialogs.show('import'))}
      >
        <Upload />
        导入成绩
      </Button>
      <NewExamDialog centre={centre} />
      {/* Closing it only hides it: an import that broke off can go on. */}
      {dialogs.openings.import ? (
        <ScoreImportWizard open={dialogs.open === 'import'} onClose={dialogs.close} centre={centre} />
      ) : null}
    </>
  );
}
