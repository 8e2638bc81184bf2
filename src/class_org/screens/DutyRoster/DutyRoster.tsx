import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { SignInPanel } from '#core/request/SignInPanel.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { useSession } from '#core/session/session.ts';
import { toastError } from '#core/toasts.tsx';
import { nameWithCode, PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { useLeadsClass } from '#roster/parts/use-class-rights.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { getDutyRosterContext } from '../../client/duty-rosters.ts';
import { CreateDutyDialog } from './create/CreateDutyDialog.tsx';
import { DutyTemplateSection } from './create/DutyTemplateSection.tsx';
import { useDutyTemplate } from './create/use-duty-template.ts';
import { DutyRosterEditor } from './editor/DutyRosterEditor.tsx';
import { dutyContextKey, forgetDutyDraft, isDutyDraftUnsaved } from './editor/use-duty-editor.ts';

const TITLE = '值日表';
const DESCRIPTION = '按负责内容和星期填充值日安排，导出或打印一张完整的卫生值日表。';
const UNREADABLE = '值日表暂时无法读取';

export default function DutyRosterPage() {
  const [query] = useSearchParams();
  const { session } = useSession();
  if (session || !query.get('resource')) return <DutyRosterOfClasses />;
  return (
    <PageShell title={TITLE}>
      <StatusPanel
        title="登录后在线使用值日模板"
        description="登录后选择有值日表管理权限的班级，确认事项和日期后才会创建；查看模板不会写入班级。"
        action={<Button onClick={requestGuestLogin}>登录并继续</Button>}
      />
    </PageShell>
  );
}

function DutyRosterOfClasses() {
  const { load, classes, currentClass, openClass } = usePageClass();
  if (currentClass)
    return <DutyRosterOfClass classes={classes} currentClass={currentClass} onClassChange={openClass} />;
  return (
    <PageShell title={TITLE} description={DESCRIPTION}>
      {load.isFetching ? (
        <StatusPanel tone="loading" title="正在读取班级" description="请稍候。" />
      ) : load.isError ? (
        <StatusPanel
          tone="error"
          title={UNREADABLE}
          description={messageOf(load.error, '暂时无法读取班级列表')}
          action={
            <Button variant="secondary" onClick={() => load.refetch()}>
              重新加载
            </Button>
          }
        />
      ) : (
        <StatusPanel title="当前没有可用班级" description="请先创建班级或获得班级名册权限。" />
      )}
    </PageShell>
  );
}

function DutyRosterOfClass({
  classes,
  currentClass,
  onClassChange,
}: {
  classes: readonly ClassRecord[];
  currentClass: ClassRecord;
  onClassChange: (classId: string) => void;
}) {
  const classId = currentClass.id;
  const load = useLoad(dutyContextKey(classId), (signal) => getDutyRosterContext(classId, signal));
  const isLeader = useLeadsClass(classId) ?? true;
  const template = useDutyTemplate();
  /** One save or export at a time. */
  const saving = useSaving({ say: toastError });
  const isBusy = saving.isSaving;
  /** The class for which a roster was just created that could not be read yet. */
  const [createdFor, setCreatedFor] = useState('');
  const { open, openings, show, close } = useDialogs<'blank' | 'template' | 'discard'>();
  const [afterDiscard, setAfterDiscard] = useState<() => void>(() => () => {});

  // While the page reads again, or when that failed, what it read before isn't shown.
  const context = load.isFetching || load.isError ? undefined : load.data;
  const roster = context?.roster;

  /** Goes on to another class, or reads this one again. With unsaved work it asks first. */
  function leaveWork(next: () => void) {
    if (!isDutyDraftUnsaved(roster?.id)) return next();
    setAfterDiscard(() => next);
    show('discard');
  }

  function discard() {
    if (roster) forgetDutyDraft(roster.id);
    close();
    afterDiscard();
  }

  const readAgain = () => leaveWork(() => void load.refetch());

  return (
    <PageShell
      header={
        <PageHeader
          kicker="班务管理"
          title={TITLE}
          description={DESCRIPTION}
          actions={
            <>
              <PageClassSelect
                label="当前班级"
                classes={classes}
                current={currentClass}
                nameOf={nameWithCode}
                disabled={isBusy}
                onChange={(id) => leaveWork(() => onClassChange(id))}
              />
              <Button variant="secondary" disabled={isBusy || load.isFetching} onClick={readAgain}>
                <RefreshCw />
                刷新
              </Button>
            </>
          }
        />
      }
    >
      <DutyTemplateSection template={template} context={context} disabled={isBusy} onChoose={() => show('template')} />
      {load.isError && !load.isFetching && (
        <>
          {createdFor === classId && (
            <p role="status" className="text-small text-warn max-md:px-4">
              已创建，页面尚未同步。请点击“刷新”重新读取，勿重复创建。
            </p>
          )}
          {isGuestPreview() ? (
            <SignInPanel />
          ) : (
            <StatusPanel
              tone="error"
              title={UNREADABLE}
              description={messageOf(load.error, '暂时无法读取值日表')}
              action={
                <Button variant="secondary" onClick={readAgain}>
                  重新读取
                </Button>
              }
            />
          )}
        </>
      )}
      {load.isFetching && <StatusPanel tone="loading" title="正在读取值日安排" description="请稍候。" />}
      {context && roster && (
        <DutyRosterEditor key={`${classId} ${load.dataUpdatedAt}`} context={{ ...context, roster }} saving={saving} />
      )}
      {context && !roster && !isLeader && <StatusPanel title="班主任还没有安排值日" />}
      {context && !roster && isLeader && (
        <StatusPanel
          title="创建本班卫生值日表"
          description="以负责内容为行、星期为列，像安排宿舍一样点击格子选择学生。"
          action={<Button onClick={() => show('blank')}>创建空白值日表</Button>}
        />
      )}

      {(['blank', 'template'] as const).map((mode) => (
        <CreateDutyDialog
          key={`${mode} ${openings[mode]}`}
          classId={classId}
          className={context?.class.name}
          template={mode === 'template' ? (template.data ?? null) : undefined}
          open={open === mode}
          onClose={close}
          saving={saving}
          onCreated={() => {
            setCreatedFor(classId);
            void load.refetch();
          }}
        />
      ))}
      <Dialog
        open={open === 'discard'}
        onClose={close}
        width="sm"
        title="有未保存的值日安排"
        description="刷新或切换班级会丢弃当前修改。可以返回先保存。"
        footer={
          <>
            <Button variant="secondary" onClick={close}>
              返回编辑
            </Button>
            <Button variant="danger" onClick={discard}>
              丢弃修改并继续
            </Button>
          </>
        }
      />
    </PageShell>
  );
}
