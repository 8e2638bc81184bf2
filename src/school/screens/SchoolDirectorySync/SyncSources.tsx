/*
 * Shows a card for each provider whose directory can be synced, with its stored plan, its last and
 * next sync, and buttons to configure it or pull now. Providers lead and sources are matched to
 * them, so a provider that was never configured still gets a card from which to set it up. Two
 * other states come before the cards: still reading, and nothing to sync. The buttons just report
 * to the parent, which does the writes.
 */
import { Button } from '#core/kit/Button.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { momentText } from '#core/time/moment-text.ts';
import type { DirectorySyncSource, SsoProvider } from '../../contract/sign-on.ts';
import { ssoProviderKindLabels, ssoProviderStatusLabels } from '../../model/school-admin-model.ts';
import { StandInNote } from '../../parts/StandInNote.tsx';

interface SyncSourcesProps {
  /**
   * undefined means not read yet, an empty array means read and none found. Defaulting it to [] in
   * the parent would replace the loading panel with the advice to add a provider.
   */
  providers: SsoProvider[] | undefined;
  sources: DirectorySyncSource[];
  busy: string;
  onConfigure: (provider: SsoProvider, source: DirectorySyncSource | undefined) => void;
  onPull: (sourceId: string) => void;
}

export function SyncSources({ providers, sources, busy, onConfigure, onPull }: SyncSourcesProps) {
  if (!providers) {
    return (
      <StatusPanel
        compact
        tone="loading"
        title="正在读取同步状态"
        description="正在加载认证源、同步配置和真实运行记录。"
      />
    );
  }
  if (providers.length === 0) {
    return (
      <StatusPanel
        compact
        title="尚无可同步的企业认证源"
        description="请先在“SSO 登录”添加企业微信、钉钉或飞书认证源。标准 OIDC 不提供通用通讯录同步。"
      />
    );
  }
  return (
    <ul className="grid gap-4 max-md:gap-2 md:grid-cols-2 2xl:grid-cols-3">
      {providers.map((provider) => {
        // undefined where nothing is configured yet; the page then starts the draft as MANUAL and
        // DISABLED. find takes the first match, so a second source for the same provider would not
        // show.
        const source = sources.find(({ providerId }) => providerId === provider.id);
        return (
          <li key={provider.id} className="grid">
            <SourceCard
              provider={provider}
              source={source}
              busy={busy}
              onConfigure={() => onConfigure(provider, source)}
              onPull={onPull}
            />
          </li>
        );
      })}
    </ul>
  );
}

const stateOf = (source: DirectorySyncSource | undefined) => {
  // Having no source is a state of its own, apart from a source that exists but is switched off.
  if (!source) return '未配置';
  return source.status === 'ACTIVE' ? '同步已启用' : '同步已停用';
};

function SourceCard({
  provider,
  source,
  busy,
  onConfigure,
  onPull,
}: {
  provider: SsoProvider;
  source: DirectorySyncSource | undefined;
  busy: string;
  onConfigure: () => void;
  onPull: (sourceId: string) => void;
}) {
  const { name, providerKind, status } = provider;
  // Added anew for a renewed secret, it stands beside the former one with the same name.
  const closed = status === 'ACTIVE' ? '' : ` · 认证源${ssoProviderStatusLabels[status]}`;
  // An ACTIVE provider adds nothing, so the kicker is the bare kind label. The provider's status
  // affects neither button below; those go by the source and by busy.
  const kind = ssoProviderKindLabels[providerKind] + closed;
  const isActive = source?.status === 'ACTIVE';
  // While busy is 'preview:s1', the card of s1 shows its spinner and the card of s2 is disabled.
  // The undefined check comes first so that source.id can be read.
  const isPulling = source !== undefined && busy === `preview:${source.id}`;
  // Pulling needs an ACTIVE source, so a provider that is unconfigured or stopped has to be
  // configured first. Configuring needs just an idle page.
  return (
    <Sheet aria-label={name}>
      <SheetHead title={name} kicker={kind}>
        <StatusBadge tone={isActive ? 'success' : 'muted'}>{stateOf(source)}</StatusBadge>
      </SheetHead>
      <SheetPart className="text-small">
        <Facts>
          <Fact label="同步计划">{source ? (source.schedule === 'HOURLY' ? '每小时' : '手动') : '—'}</Fact>
          <Fact label="最近成功">{momentText(source?.lastSuccessAt)}</Fact>
          <Fact label="目录密钥">{source?.hasDirectorySecret ? '已配置' : '未配置'}</Fact>
          <Fact label="下次同步">{momentText(source?.nextSyncAt)}</Fact>
        </Facts>
        <StandInNote provider={provider} />
        <div className="mt-3 flex justify-end gap-2">
          <Button variant="secondary" aria-label={`配置${name}`} disabled={busy !== ''} onClick={onConfigure}>
            配置
          </Button>
          <Button
            variant="secondary"
            aria-label={`立即同步${name}`}
            disabled={!isActive || (busy !== '' && !isPulling)}
            loading={isPulling}
            loadingText="拉取中…"
            onClick={() => source && onPull(source.id)}
          >
            立即同步
          </Button>
        </div>
      </SheetPart>
    </Sheet>
  );
}
