/*
 * Lists a school's sign-in sources, adds new ones and switches them on or off, and shows the two
 * addresses that have to be known elsewhere. The page owns the draft of the dialog and passes data
 * and callbacks down to the parts below. Both kinds of write go through `page.write` under a key
 * of their own, and `page.busy` tells by that key which button is working. After each write the
 * list is read again before success is reported.
 */
import { Copy } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { useSession } from '#core/session/session.ts';
import { momentText } from '#core/time/moment-text.ts';
import {
  createSsoProvider,
  listSsoProviders,
  schoolSignInUrl,
  ssoCallbackUrl,
  updateSsoProvider,
} from '../../client/school-admin-api.ts';
import type { SsoProvider } from '../../contract/sign-on.ts';
import { ssoProviderKindLabels, ssoProviderStatusLabels } from '../../model/school-admin-model.ts';
import { AdminPage } from '../../parts/AdminPage.tsx';
import { StandInNote } from '../../parts/StandInNote.tsx';
import { useAdminPage } from '../../parts/use-admin-page.ts';
import { ProviderDialog } from './ProviderDialog.tsx';
import { blankSsoProviderDraft, inputOfDraft } from './sso-provider-draft.ts';

/** Where the school's staff sign in with an identity that the school or its platform gives them. */
export default function SchoolSsoAdminPage() {
  const page = useAdminPage('sso-providers', listSsoProviders, '学校 SSO 暂时不可用');
  const [isAdding, setAdding] = useState(false);
  // The draft lives here and not in the dialog: closing the dialog keeps what was typed, and only
  // a stored source empties it.
  const [draft, setDraft] = useState(() => blankSsoProviderDraft());
  // One action for two places, the page's head and the panel shown while the list is empty.
  const add = { label: '添加认证源', onClick: () => setAdding(true) };

  function save() {
    const input = inputOfDraft(draft, ssoCallbackUrl());
    // A string is the sentence about what is missing. It is shown, nothing is sent, and the dialog
    // stays open.
    if (typeof input === 'string') return page.say(input);
    const steps = async () => {
      // If this throws, the dialog stays open with its draft, ready for another try. Once the
      // source exists, the form is closed and emptied before the list is read again: were that
      // reading to fail first, the filled form would invite a second source, and the secret would
      // stay in the state.
      await createSsoProvider(input);
      setAdding(false);
      setDraft(blankSsoProviderDraft());
      await page.readAgain();
      return '认证源已保存。密钥不会在页面回显。';
    };
    // The key 'create' is what the dialog compares `page.busy` with to show that it is saving.
    return void page.write('create', steps, '认证源保存失败');
  }

  function toggle(provider: SsoProvider) {
    // Only an active source is switched off. Any other status leads to ACTIVE, so the same button
    // that revives a disabled source also puts a draft to use for the first time.
    const status = provider.status === 'ACTIVE' ? 'DISABLED' : 'ACTIVE';
    // Taken from the new status, not the present one: an active source gives DISABLED, the word 停用
    // and the message 认证源已停用。
    const word = status === 'ACTIVE' ? '启用' : '停用';
    const steps = async () => {
      await updateSsoProvider(provider, { status, reason: `学校管理员${word}认证源` });
      await page.readAgain();
      return `认证源已${word}。`;
    };
    // The source's own ID is the key, so only its card shows the work.
    void page.write(provider.id, steps, '认证源状态更新失败');
  }

  return (
    <AdminPage
      page={page}
      kicker="通讯录 · SSO 登录"
      title="学校认证源"
      description="配置企业身份登录；外部身份不会按邮箱、手机号或姓名自动合并。"
      forbidden="没有 SSO 管理权限"
      failed="学校 SSO 暂时不可用"
      add={add}
    >
      <CallbackAddress />
      <SignInAddress />
      <Providers providers={page.data} busy={page.busy} onToggle={toggle} onAdd={add.onClick} />
      <ProviderDialog
        open={isAdding}
        isSaving={page.busy === 'create'}
        draft={draft}
        onChange={setDraft}
        onSave={save}
        onClose={() => setAdding(false)}
      />
    </AdminPage>
  );
}

function CallbackAddress() {
  // The address shown is the one `save` sends as the redirect address, as both come from
  // `ssoCallbackUrl`. The note names the bare host as well, because one of the platforms takes a
  // domain there and no full URL.
  return (
    <AddressSheet
      title="固定回调地址"
      description="请在对应开放平台登记此地址。Client Secret 仅加密写入服务端，保存后不会回显。"
      address={ssoCallbackUrl()}
      note={`钉钉和飞书：填在应用“安全设置”的“重定向 URL”。企业微信：只填域名 ${location.host}，登记为“授权回调域”和“可信域名”。`}
    />
  );
}

/** Nothing else names it: whoever founded the school chose its end, perhaps long ago. */
function SignInAddress() {
  const slug = useSession().schoolContext?.organization.slug;
  // Without a school in the session there is no address to build, and the whole sheet is left out.
  if (!slug) return null;
  return (
    <AddressSheet
      title="学校登录页"
      description="把此地址发给教师，他们从这里用学校的身份登录。"
      address={schoolSignInUrl(slug)}
      note={`在登录窗口点“学校 SSO”，填写 ${slug}，也会到这里。`}
    />
  );
}

interface AddressSheetProps {
  title: string;
  description: string;
  address: string;
  note: string;
}

/** An address that is to stand elsewhere. */
function AddressSheet({ title, description, address, note }: AddressSheetProps) {
  // Each sheet has its own copy state, so copying one address leaves the other button's label
  // alone. After a refusal the text asks for copying by hand, which `select-all` makes a single
  // click.
  const [result, copy] = useCopied();
  // The visible label is the same in both sheets. The button's `aria-label` therefore adds the
  // title to tell them apart.
  const label = result === 'copied' ? '已复制' : '复制';
  return (
    <Sheet>
      <SheetHead title={title} description={description}>
        <Button variant="secondary" size="sm" aria-label={label + title} onClick={() => void copy(address)}>
          <Copy />
          {label}
        </Button>
      </SheetHead>
      <SheetPart className="grid gap-1">
        <p className="select-all text-ink wrap-anywhere">{address}</p>
        <p className="text-ink-3 text-note">
          {result === 'refused' && '浏览器不允许复制，请选中上面的地址后复制。'}
          {note}
        </p>
      </SheetPart>
    </Sheet>
  );
}

/**
 * `providers` is undefined until the list has been read, which is not the same as an empty list.
 * `busy` is the key of the running write, or an empty string when there is none.
 */
interface ProvidersProps {
  providers: SsoProvider[] | undefined;
  busy: string;
  onToggle: (provider: SsoProvider) => void;
  onAdd: () => void;
}

function Providers({ providers, busy, onToggle, onAdd }: ProvidersProps) {
  // Asked before the length, or a list still on its way would be taken for a school without
  // sources.
  if (!providers) {
    return (
      <StatusPanel compact tone="loading" title="正在读取认证源" description="正在从学校 Core 权限范围加载配置。" />
    );
  }
  if (providers.length === 0) {
    return (
      <StatusPanel
        compact
        title="尚未配置认证源"
        description="添加企业微信、钉钉、飞书或标准 OIDC 后，学校成员才能使用专属 SSO 登录。"
        action={
          <Button variant="secondary" size="sm" onClick={onAdd}>
            添加认证源
          </Button>
        }
      />
    );
  }
  // With `busy` at 'p1', card p1 shows its progress and the others are blocked. With 'create'
  // every card is blocked and none shows progress.
  return (
    <ul className="grid gap-4 max-md:gap-2 md:grid-cols-2 2xl:grid-cols-3">
      {providers.map((provider) => (
        <li key={provider.id} className="grid">
          <ProviderCard
            provider={provider}
            isChanging={busy === provider.id}
            isBlocked={busy !== ''}
            onToggle={() => onToggle(provider)}
          />
        </li>
      ))}
    </ul>
  );
}

function ProviderCard({
  provider,
  isChanging,
  isBlocked,
  onToggle,
}: {
  provider: SsoProvider;
  /**
   * A card that is changing is blocked too, since `busy` is not empty then. The button is
   * therefore disabled only for a write that belongs elsewhere, and shows loading for its own.
   */
  isChanging: boolean;
  isBlocked: boolean;
  onToggle: () => void;
}) {
  const { name, providerKind, status, clientId, issuerUrl, updatedAt } = provider;
  // Draft and disabled look alike in tone and button. Only the badge's text, taken from the status
  // itself, tells them apart.
  const isActive = status === 'ACTIVE';
  return (
    <Sheet aria-label={name}>
      <SheetHead title={name} kicker={ssoProviderKindLabels[providerKind]}>
        <StatusBadge tone={isActive ? 'success' : 'muted'}>{ssoProviderStatusLabels[status]}</StatusBadge>
        <Button
          variant="secondary"
          size="sm"
          aria-label={`${isActive ? '停用' : '启用'}${name}`}
          disabled={isBlocked && !isChanging}
          loading={isChanging}
          loadingText="处理中…"
          onClick={onToggle}
        >
          {isActive ? '停用' : '启用'}
        </Button>
      </SheetHead>
      <SheetPart className="text-small">
        <Facts>
          <Fact label="Client ID">
            <span className="wrap-anywhere">{clientId}</span>
          </Fact>
          <Fact label="Issuer">
            <span className="block truncate max-md:whitespace-normal max-md:wrap-anywhere" data-tooltip={issuerUrl}>
              {issuerUrl}
            </span>
          </Fact>
          <Fact label="最近更新">{momentText(updatedAt)}</Fact>
        </Facts>
        <StandInNote provider={provider} />
      </SheetPart>
    </Sheet>
  );
}
