/*
 * Puts together the growth page of one class: header, tabs, messages, three forms and the panel of
 * the current tab. The data come from useGrowthPage and are passed down as one page object, while
 * the tab is read from the address. State is kept on two levels. How the tabs look and which form
 * is open live in the outer component and outlast a change of class; the chosen students live in
 * ClassTabs, which is keyed by class id and so begins anew with each class.
 */
import { SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { StudentEvaluationDialog } from '../../parts/evaluation/StudentEvaluationDialog.tsx';
import { type BadgeLook, BadgesTab } from './badges/BadgesTab.tsx';
import { NewGrowthRuleDialog } from './NewGrowthRuleDialog.tsx';
import { PageMessages } from './PageMessages.tsx';
import { PetParkPanel } from './pets/PetParkPanel.tsx';
import { type RankingLook, RankingTab } from './ranking/RankingTab.tsx';
import { NewRewardDialog } from './shop/NewRewardDialog.tsx';
import { RewardShop } from './shop/RewardShop.tsx';
import { SaveRewardSchemeDialog } from './shop/SaveRewardSchemeDialog.tsx';
import { useAskedStudent } from './use-asked-student.ts';
import { useEvaluation } from './use-evaluation.ts';
import { type GrowthPage, useGrowthPage } from './use-growth-page.ts';

/**
 * The values serve as the view parameter in the address and as part of the panel's element id, so
 * renaming one breaks existing addresses. The union type below is derived from this list.
 */
const TABS = [
  { value: 'ranking', label: '成长排行' },
  { value: 'store', label: '星粒商城' },
  { value: 'pets', label: '宠物乐园' },
  { value: 'badges', label: '勋章图鉴' },
] as const;
type GrowthPageTab = (typeof TABS)[number]['value'];

/** One class's growth: who is praised and who leads, its shop, its pets and its badges. */
export default function GrowthIncentives() {
  const page = useGrowthPage();
  const [query, setQuery] = useSearchParams();
  // A missing or unknown view falls back to the ranking, so a mistyped address still shows a tab.
  // For the same reason, choosing the ranking clears the query instead of writing it there.
  const tab = TABS.find(({ value }) => value === query.get('view'))?.value ?? 'ranking';
  // This changes only the title; tabs and panels are the same on both paths.
  const isEvaluation = useLocation().pathname.includes('/growth/evaluate');
  // Kept above the keyed ClassTabs, as a state inside it would be reset whenever the teacher turns
  // to another class.
  const [look, setLook] = useState<RankingLook>({
    view: 'seats',
    isStudentView: false,
    mode: 'growth',
    period: 'TOTAL',
  });
  const [badgeLook, setBadgeLook] = useState<BadgeLook>({ scope: 'CLASS' });
  // These forms keep what was typed, also for another class.
  const [form, openForm] = useState<'rule' | 'reward' | 'scheme' | null>(null);
  // Shared by the three forms, of which at most one is open because form holds a single value. The
  // page's error is dropped as well, so that it doesn't outlast the form being closed.
  const closeForm = () => {
    page.forgetError();
    openForm(null);
  };

  return (
    <PageShell
      className="@container"
      header={
        <PageHeader
          kicker="成长"
          title={isEvaluation ? '学生评价' : '成长激励'}
          description="成长值记录长期成长，星粒用于班级商城兑换。"
          actions={
            <>
              <PageClassSelect classes={page.classes} current={page.currentClass} onChange={page.chooseClass} />
              <Button variant="secondary" disabled={!page.canWrite} onClick={() => openForm('rule')}>
                <SlidersHorizontal />
                评价规则
              </Button>
            </>
          }
        />
      }
      viewSwitcher={
        <Tabs
          id="growth"
          ariaLabel="成长激励"
          tabs={TABS}
          value={tab}
          onChange={(next) => setQuery(next === 'ranking' ? {} : { view: next }, { replace: true })}
        />
      }
    >
      <PageMessages page={page} />
      <ClassTabs
        key={page.classId}
        page={page}
        tab={tab}
        look={look}
        onLookChange={(change) => setLook({ ...look, ...change })}
        badges={{ look: badgeLook, onLookChange: setBadgeLook }}
        openForm={openForm}
      />
      <NewGrowthRuleDialog page={page} open={form === 'rule'} onClose={closeForm} />
      <NewRewardDialog page={page} open={form === 'reward'} onClose={closeForm} />
      <SaveRewardSchemeDialog page={page} open={form === 'scheme'} onClose={closeForm} />
    </PageShell>
  );
}

/** What belongs to one class alone: whom the teacher has chosen in it. */
function ClassTabs({
  page,
  tab,
  badges,
  openForm,
  ...ranking
}: {
  page: GrowthPage;
  tab: GrowthPageTab;
  look: RankingLook;
  /**
   * Takes only the fields that change, and the page merges them into the rest. The badges' handler
   * below differs: it replaces the whole look, so it needs a complete one.
   */
  onLookChange: (change: Partial<RankingLook>) => void;
  badges: { look: BadgeLook; onLookChange: (look: BadgeLook) => void };
  /**
   * The form for rules is not among these, as it is opened from the header.
   */
  openForm: (form: 'reward' | 'scheme') => void;
}) {
  const evaluation = useEvaluation(page.balances);
  useAskedStudent(page, evaluation);
  // The evaluation dialog is mounted on every tab, also while nobody is being evaluated; it then
  // gets an empty list of students.
  const { evaluated } = evaluation;
  // Held here and not in the shop, which is unmounted on other tabs: the student chosen for
  // redeeming is still there when the teacher comes back to it.
  const [redeemStudentId, setRedeemStudentId] = useState<string>();
  return (
    <div role="tabpanel" id={`growth-panel-${tab}`} aria-labelledby={`growth-tab-${tab}`}>
      {/* It stays while it is closed: what was tapped arrives later, whatever the page shows then. */}
      <StudentEvaluationDialog
        open={evaluated.isOpen}
        onOpenChange={(isOpen) => !isOpen && evaluated.close()}
        classId={page.classId}
        students={evaluated.subject ?? []}
        rules={page.rules}
        onEvaluated={page.loadGrowthData}
      />
      {tab === 'ranking' && <RankingTab page={page} evaluation={evaluation} {...ranking} />}
      {tab === 'store' && (
        <RewardShop
          page={page}
          chosenStudentId={redeemStudentId}
          onStudentChange={setRedeemStudentId}
          onAddReward={() => openForm('reward')}
          onSaveScheme={() => openForm('scheme')}
        />
      )}
      {tab === 'pets' && <PetParkPanel page={page} />}
      {tab === 'badges' && <BadgesTab page={page} {...badges} />}
    </div>
  );
}
