/*
 * Runs the directory sync page: it reads providers, sources and runs together, then offers three
 * writes, which are saving a provider's config, pulling a preview and applying a previewed run.
 * Each write goes through page.write with a key, its steps and a failure text, and reads the page
 * again before giving its success message. The children compare page.busy with these keys to tell
 * whose button is working, so the prefixes must match theirs. Each dialog is open exactly while
 * its draft or run is set here.
 */
import { useState } from 'react';
import { mergeChanges } from '#core/merge-changes.ts';
import {
  applyDirectorySyncRun,
  listDirectorySyncRuns,
  listDirectorySyncSources,
  listSsoProviders,
  previewDirectorySync,
  saveDirectorySyncSource,
} from '../../client/school-admin-api.ts';
import type { DirectorySyncRun, DirectorySyncSource, SsoProvider } from '../../contract/sign-on.ts';
import { AdminPage } from '../../parts/AdminPage.tsx';
import { useAdminPage } from '../../parts/use-admin-page.ts';
import { ConfigDialog, type DirectorySyncConfigDraft, type SyncPlan } from './ConfigDialog.tsx';
import { ReviewDialog } from './ReviewDialog.tsx';
import { SyncRuns } from './SyncRuns.tsx';
import { SyncSources } from './SyncSources.tsx';

async function readAll(signal: AbortSignal) {
  // One failed request fails the whole read, so data is never built from just some of the three.
  const [providers, sources, runs] = await Promise.all([
    listSsoProviders(signal),
    listDirectorySyncSources(signal),
    listDirectorySyncRuns(signal),
  ]);
  // OIDC providers are dropped here, so neither the cards nor the run list sees them.
  return { providers: providers.filter(({ providerKind }) => providerKind !== 'OIDC'), sources, runs };
}

/**
 * A provider without a source counts as MANUAL and DISABLED, so the form and the merge both have a
 * full plan to work from.
 */
const planOf = (source: DirectorySyncSource | undefined): SyncPlan => ({
  schedule: source?.schedule ?? 'MANUAL',
  status: source?.status ?? 'DISABLED',
});

/** Keeps the school's directory in step with that of its enterprise platform: what was pulled waits for a look. */
export default function DirectorySyncPage() {
  const page = useAdminPage('directory-sync', readAll, '通讯录同步服务暂时不可用');
  const [config, setConfig] = useState<DirectorySyncConfigDraft | null>(null);
  // Holds the run object, not its id, so a later read of the page does not change what the dialog
  // shows.
  const [reviewed, setReviewed] = useState<DirectorySyncRun | null>(null);

  // The plan goes in twice: before stays as it was while the spread copy is edited.
  const configure = ({ id, name, providerKind }: SsoProvider, source: DirectorySyncSource | undefined) =>
    setConfig({
      providerId: id,
      providerName: name,
      providerKind,
      before: planOf(source),
      ...planOf(source),
      directorySecret: '',
    });

  // The dialog closes after the save has succeeded, so a failure up to then leaves it open with
  // its draft.
  function save({ providerId, before, schedule, status, directorySecret }: DirectorySyncConfigDraft) {
    const reason = '学校管理员更新外部通讯录同步配置';
    const steps = async () => {
      // Read afresh rather than taken from the page's data, which may be older than another
      // administrator's save.
      const sources = await listDirectorySyncSources();
      const stored = planOf(sources.find((source) => source.providerId === providerId));
      // If the form opened on MANUAL and DISABLED and was set to HOURLY, while the stored status
      // has since become ACTIVE, before shows that the schedule alone was edited here.
      const plan = mergeChanges(before, { schedule, status }, stored);
      await saveDirectorySyncSource(providerId, { ...plan, directorySecret: directorySecret || null, reason });
      setConfig(null);
      await page.readAgain();
      return '同步配置已保存。密钥不会在页面回显。';
    };
    void page.write(`config:${providerId}`, steps, '同步配置保存失败');
  }

  function pull(sourceId: string) {
    // finally rereads the page after success and failure alike, and still passes a failure on to
    // page.write.
    const steps = async () => {
      // The preview before it has expired, and one that failed is on the list.
      const run = await previewDirectorySync(sourceId).finally(() => page.readAgain());
      return run.confirmationRequired
        ? '同步预览已生成。停用比例超过安全阈值，应用前需要明确确认。'
        : '同步预览已生成，请核对变更后应用。';
    };
    void page.write(`preview:${sourceId}`, steps, '同步预览生成失败');
  }

  // Closing comes after the server call, so a failed apply leaves the preview open. The reread
  // then brings the run's new status into the list.
  function apply(run: DirectorySyncRun, confirmDeactivation: boolean) {
    const reason = '学校管理员核对预览后应用外部通讯录同步';
    const steps = async () => {
      await applyDirectorySyncRun(run, { confirmDeactivation, reason });
      setReviewed(null);
      await page.readAgain();
      return '同步预览已由 Core 原子应用。';
    };
    void page.write(`apply:${run.id}`, steps, '同步应用失败');
  }

  return (
    <AdminPage
      page={page}
      kicker="通讯录 · 同步记录"
      title="外部通讯录同步"
      description="完整拉取后先生成预览；只有管理员确认后才由 Core 原子应用。"
      forbidden="没有通讯录同步权限"
      failed="通讯录同步暂时不可用"
    >
      <SyncSources
        providers={page.data?.providers}
        sources={page.data?.sources ?? []}
        busy={page.busy}
        onConfigure={configure}
        onPull={pull}
      />
      {page.data ? <SyncRuns {...page.data} isBusy={page.busy !== ''} onReview={setReviewed} /> : null}
      <ConfigDialog
        draft={config}
        busy={page.busy}
        onChange={setConfig}
        onSave={save}
        onClose={() => setConfig(null)}
      />
      <ReviewDialog run={reviewed} busy={page.busy} onApply={apply} onClose={() => setReviewed(null)} />
    </AdminPage>
  );
}
