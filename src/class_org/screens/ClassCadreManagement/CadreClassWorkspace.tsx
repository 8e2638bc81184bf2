/*
 * Shows the class officers' page for one class: a header with actions, the organisation as a chart
 * or a list, links, history and the dialogs. `CadreClassWorkspace` opens the workspace and shows
 * an error page if it can't be read; otherwise it hands workspace and appointments down by
 * context. `Officers` and the dialogs take what they need from there instead of through props.
 * Dialogs are opened by name with `open`, and `Opened` renders the one asked for, with what it is
 * about.
 */
import { Pencil, Plus, Printer, RefreshCw, Save } from 'lucide-react';
import { type FunctionComponent, useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell, PhoneActions } from '#core/kit/PageShell.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { toastError } from '#core/toasts.tsx';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { buildCadreListDocument } from '../../model/cadre/cadre-list.ts';
import { renderCadreListPage } from '../../model/cadre/cadre-print.ts';
import { getCadreAssignments, rolesOf } from '../../model/cadre/cadre-store.ts';
import { CadreChartCanvas } from './chart/CadreChartCanvas.tsx';
import { useChartActions } from './chart/use-chart-actions.ts';
import { AddRoleDialog } from './dialogs/AddRoleDialog.tsx';
import { AppointmentDialog } from './dialogs/AppointmentDialog.tsx';
import { OwnershipDialog } from './dialogs/OwnershipDialog.tsx';
import { RemoveDialog } from './dialogs/RemoveDialog.tsx';
import { SnapshotDialog } from './dialogs/SnapshotDialog.tsx';
import { TermDialog } from './dialogs/TermDialog.tsx';
import { CadreNodeEditorDialog } from './editor/CadreNodeEditorDialog.tsx';
import { NodeDialog } from './editor/NodeDialog.tsx';
import { CadreListView } from './list/CadreListView.tsx';
import { printPage } from './list/print-page.ts';
import { CadreHistory, CadreLinks } from './OfficersCards.tsx';
import { OfficersStatus } from './OfficersStatus.tsx';
import { useAppointments } from './use-appointments.ts';
import { useOpenWorkspace } from './use-open-workspace.ts';
import { type CadreDialogProps, type CadreDialogs, CadreWorkspaceProvider, useCadreWorkspace } from './workspace.ts';

interface WorkspaceProps {
  classes: readonly ClassRecord[];
  currentClass: ClassRecord;
  onClassChange: (classId: string) => void;
  onRefresh: () => void;
}

/**
 * Keyed by the same values as the view in `Officers`, so a further view needs a text here, too.
 */
const HELP = {
  chart:
    '双击部门重命名；点击岗位打开编辑弹窗，右键进行更多操作。滚轮缩放、拖动浏览。实线箭头表示部门层级，岗位归属在部门卡片内展示。',
  list: '可直接编辑部门名称、说明、岗位职责和任期；点击人员按钮调整任命，修改后自动保存。',
};

/** The officers of one class. Another class, or a refresh, begins a new one. */
export function CadreClassWorkspace({ currentClass, onRefresh, ...rest }: WorkspaceProps) {
  // Both hooks must run before the early returns below, because React needs the same hooks in the
  // same order on each render. The appointments build on the workspace, so they come second.
  const workspace = useOpenWorkspace(currentClass, onRefresh);
  const appointments = useAppointments(workspace);
  const { readError, sync, syncText } = workspace.chart;
  // Editing stops completely here: neither the provider nor a dialog is rendered, so nothing can
  // be written over settings that couldn't be read. The button reloads the whole page.
  if (readError) {
    return (
      <PageShell title="班干部管理">
        <StatusPanel
          tone="error"
          title="架构配置读取失败"
          description={`${readError}。为避免覆盖原数据，已暂停编辑。`}
          action={
            <Button variant="secondary" onClick={() => window.location.reload()}>
              重新读取
            </Button>
          }
        />
      </PageShell>
    );
  }
  // Here a retry goes through `onRefresh` and leaves the rest of the page as it is, unlike the
  // full reload above.
  if (sync === 'unread') {
    return (
      <PageShell title="班干部管理">
        <StatusPanel
          tone="error"
          title="班干部架构暂时无法读取"
          description={syncText}
          action={
            <Button variant="secondary" onClick={onRefresh}>
              重试
            </Button>
          }
        />
      </PageShell>
    );
  }
  // `Officers` and what lies below it read the context, so they have to stay inside the provider.
  // The appointments are added to the workspace here.
  return (
    <CadreWorkspaceProvider value={{ ...workspace, appointments }}>
      <Officers {...rest} />
    </CadreWorkspaceProvider>
  );
}

/**
 * The current class isn't passed on as a prop; it comes from the workspace, so header and chart
 * speak of the same class.
 */
function Officers({ classes, onClassChange }: Omit<WorkspaceProps, 'currentClass' | 'onRefresh'>) {
  const workspace = useCadreWorkspace();
  const { currentClass, desk, chart, studentNames, isLocked, isBusy, isRosterLoading, appointments, open } = workspace;
  const { layout, drawing, refresh, selectedNodeId, selectedRole, selectNode, selectRole } = workspace;
  const { act, moveRole, exportChart } = useChartActions();
  const [view, setView] = useState<'chart' | 'list'>('chart');
  const { store } = chart;
  // The Set spans the roles, so an entry found under two of them counts once in the badge.
  const appointed = new Set(rolesOf(store).flatMap((role) => getCadreAssignments(store.assignments, role))).size;

  // While an appointment or a change of term is running, neither the class can be switched nor the
  // page refreshed.
  const isAppointing = appointments.isAppointing || appointments.isTermChanging;
  // Stricter than the above, for the buttons that edit or save. A locked workspace still allows
  // another class or a refresh.
  const isHeadLocked = isLocked || isAppointing || isRosterLoading;
  // The selected node may be no group, or nothing may be selected; then the first group gets the
  // new role. Without groups this is undefined, and the button for a new role is disabled.
  const firstGroup = store.groups.find(({ id }) => id === selectedNodeId) ?? store.groups[0];

  async function printList() {
    // Built from the desk's `typedStore()` when the button is pressed, whereas the list on screen
    // is built from `store`.
    const list = buildCadreListDocument(desk.typedStore(), studentNames);
    const page = renderCadreListPage(currentClass.name, list, new Date().toLocaleDateString('zh-CN'));
    // A falsy result means that the print document wasn't ready, which is all the user is told.
    if (!(await printPage(page, '班干部架构清单打印文档'))) toastError('打印文档准备失败，请重试');
  }

  // Made before the check for opening, as both pages below show it: another class can be chosen
  // even while this one loads. The class changes only if `desk.flush()` returns something truthy;
  // otherwise the selection has no effect.
  const header = (
    <PageHeader
      kicker="班务管理"
      title="班干部管理"
      description="岗位关系清晰可见，任命结果会同步到学生档案的班级职务。"
      actions={
        <>
          <PageClassSelect
            classes={classes}
            current={currentClass}
            disabled={isAppointing}
            onChange={(id) => desk.flush() && onClassChange(id)}
          />
          <Button variant="secondary" disabled={isAppointing} onClick={refresh}>
            <RefreshCw />
            刷新
          </Button>
          <Button once variant="secondary" disabled={isHeadLocked} onClick={appointments.saveTermSnapshot}>
            <Save />
            保存届次快照
          </Button>
          <PhoneActions>
            <Button variant="secondary" disabled={isHeadLocked} onClick={() => open('editor', { isFullScreen: false })}>
              <Pencil />
              编辑
            </Button>
            <Button
              disabled={isHeadLocked || !firstGroup}
              onClick={() => firstGroup && open('addRole', { groupId: firstGroup.id })}
            >
              <Plus />
              新增岗位
            </Button>
          </PhoneActions>
        </>
      }
    />
  );
  // Handled here and not beside the error pages, because the header needs the workspace from the
  // context.
  if (chart.sync === 'opening') {
    return (
      <PageShell header={header}>
        <StatusPanel tone="loading" title="正在读取班级云端架构…" />
      </PageShell>
    );
  }
  // The dialogs stand outside the choice between chart and list, so switching the view doesn't
  // unmount an open one.
  return (
    <PageShell header={header}>
      <OfficersStatus />
      <Sheet>
        <SheetHead
          title="班级组织架构"
          count={<StatusBadge>已任命 {appointed} 人</StatusBadge>}
          description={HELP[view]}
        >
          {view === 'list' ? (
            <Button variant="secondary" onClick={printList}>
              <Printer />
              打印清单
            </Button>
          ) : null}
          <Segmented
            ariaLabel="组织架构显示模式"
            value={view}
            onChange={setView}
            options={[
              { value: 'chart', label: '架构图' },
              { value: 'list', label: '列表' },
            ]}
          />
        </SheetHead>
        {view === 'chart' ? (
          // A finger on the chart moves the chart: beside it, it scrolls the page.
          <div className="border-line border-t max-md:mx-8 max-md:border-x">
            <CadreChartCanvas
              store={store}
              layout={layout}
              selectedNodeId={selectedNodeId}
              selectedRole={selectedRole}
              busy={isBusy || appointments.isTermChanging}
              drawing={drawing}
              onSelectNode={selectNode}
              onSelectRole={(role) => {
                // Selecting marks the role in the workspace; the dialog gets its role from the
                // `open` call, not from the selection.
                selectRole(role);
                open('appointment', { role });
              }}
              onAction={act}
              onMoveRole={moveRole}
              onExport={exportChart}
              onFullScreen={() => open('editor', { isFullScreen: true })}
            />
          </div>
        ) : (
          <CadreListView document={buildCadreListDocument(store, studentNames)} />
        )}
      </Sheet>
      <div className="grid gap-4 max-md:gap-2 lg:grid-cols-[1fr_2fr]">
        <CadreLinks />
        <CadreHistory />
      </div>
      <Opened name="editor" of={CadreNodeEditorDialog} />
      <Opened name="ownership" of={OwnershipDialog} />
      <Opened name="addRole" of={AddRoleDialog} />
      <Opened name="appointment" of={AppointmentDialog} />
      <Opened name="node" of={NodeDialog} />
      <Opened name="term" of={TermDialog} />
      <Opened name="snapshot" of={SnapshotDialog} />
      <Opened name="remove" of={RemoveDialog} />
    </PageShell>
  );
}

/** A dialog that has been asked for; each opening is a new one. */
function Opened<Name extends keyof CadreDialogs>({
  name,
  of: Content,
}: {
  name: Name;
  /**
   * Bound to `Name`, so a dialog whose props don't suit the name it is registered under fails the
   * type check.
   */
  of: FunctionComponent<CadreDialogProps<Name>>;
}) {
  const asked = useCadreWorkspace().dialogs[name];
  // A new `opening` changes the key, so React mounts the dialog afresh and input from the last
  // time is gone. Closing by `isOpen` alone keeps it mounted. Nothing is rendered until it is
  // first asked for.
  return asked ? <Content key={asked.opening} open={asked.isOpen} about={asked.about} /> : null;
}
