/*
 * Shows the workspace for the current class, or else a page saying why there is none: still
 * reading, failed to read, or no class. The workspace is keyed by class id and a counter, so a
 * change of either mounts it afresh and drops its local state.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { CadreClassWorkspace } from './CadreClassWorkspace.tsx';

/** The officers of a class or club. */
export default function ClassCadreManagement() {
  const { load, classes, currentClass, openClass } = usePageClass();
  const [reloads, setReloads] = useState(0);

  /** Everything is read anew, the class list included. */
  async function reload() {
    // The counter goes up only after the refetch has resolved, so the new workspace starts from
    // the class list just read.
    await load.refetch();
    setReloads((count) => count + 1);
  }

  // A class known from an earlier read no longer counts once a reread has failed: the error panel
  // with its retry shows instead.
  if (currentClass && !load.isRefetchError) {
    return (
      <CadreClassWorkspace
        key={`${currentClass.id} ${reloads}`}
        classes={classes}
        currentClass={currentClass}
        onClassChange={openClass}
        onRefresh={reload}
      />
    );
  }
  // isFetching is asked before isError, so a retry shows as loading and not as the old failure.
  return (
    <PageShell title="班干部管理">
      {load.isFetching ? (
        <StatusPanel tone="loading" title="正在读取班级" description="请稍候。" />
      ) : load.isError ? (
        <StatusPanel
          tone="error"
          title="班级读取失败"
          description={messageOf(load.error, '班级读取失败')}
          action={
            <Button variant="secondary" onClick={reload}>
              重试
            </Button>
          }
        />
      ) : (
        <StatusPanel title="当前没有可用班级" description="请先创建班级或获得班级名册权限。" />
      )}
    </PageShell>
  );
}
