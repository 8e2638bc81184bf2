/*
 * Draws the form for a new sign-in source over a draft that the caller owns. Every input hands a
 * complete new draft to `onChange`, and submitting only calls `onSave`, so checking and sending
 * happen elsewhere. The chosen kind decides through its preset which fields appear and whether the
 * issuer is typed or derived from the tenant.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { PasswordInput } from '#core/kit/PasswordInput.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { PROVIDER_KINDS, type SsoProviderKind } from '../../contract/sign-on.ts';
import { ssoProtocolPreset, ssoProviderKindLabels } from '../../model/school-admin-model.ts';
import { namesThere } from './names-there.ts';
import { blankSsoProviderDraft, type SsoProviderDraft } from './sso-provider-draft.ts';

/**
 * `open` and `draft` are controlled from outside: the dialog changes neither by itself. `isSaving`
 * marks both the dialog and its submit button as busy.
 */
interface ProviderDialogProps {
  open: boolean;
  isSaving: boolean;
  draft: SsoProviderDraft;
  onChange: (draft: SsoProviderDraft) => void;
  onSave: () => void;
  onClose: () => void;
}

/**
 * Choosing another kind replaces the whole draft by a blank one, because name, issuer and scopes
 * depend on the kind. An ID or secret typed before is gone after that.
 */
export function ProviderDialog({ open, isSaving, draft, onChange, onSave, onClose }: ProviderDialogProps) {
  const { needsTenant, needsAgent } = ssoProtocolPreset(draft.kind);
  // Not every kind has hints, hence the optional access below.
  const hints = namesThere[draft.kind];
  // `kind` and `status` are left out because they take a closed set of values and have selects of
  // their own. Props written after the spread win over it: the tenant field thus brings its own
  // `onChange`, the secret its own `autoComplete`.
  const field = (name: Exclude<keyof SsoProviderDraft, 'kind' | 'status'>) => ({
    value: draft[name],
    autoComplete: 'off',
    onChange: ({ target }: { target: HTMLInputElement }) => onChange({ ...draft, [name]: target.value }),
  });
  // Where a tenant is needed the issuer is read only and computed anew at each keystroke in the
  // tenant field, in the same `onChange` call, so that the two cannot drift apart. For the other
  // kinds it is typed by hand.
  return (
    <Dialog
      open={open}
      busy={isSaving}
      onClose={onClose}
      onSubmit={onSave}
      title="添加学校认证源"
      description="密钥只在本次提交中使用，页面不会保存或回显。"
      cancellable
      footer={
        <Button type="submit" loading={isSaving}>
          保存
        </Button>
      }
    >
      <div className="grid gap-3">
        <Field label="认证源类型">
          <Select
            value={draft.kind}
            onChange={({ target }) => onChange(blankSsoProviderDraft(target.value as SsoProviderKind))}
          >
            {PROVIDER_KINDS.map((kind) => (
              <option key={kind} value={kind}>
                {ssoProviderKindLabels[kind]}
              </option>
            ))}
          </Select>
        </Field>
        <Field label="显示名称">
          <TextInput {...field('name')} />
        </Field>
        {needsTenant && (
          <Field label="企业标识" hint={hints?.tenantId}>
            <TextInput
              {...field('tenantId')}
              placeholder="CorpId / CorpId / tenant_key"
              onChange={({ target: { value: tenantId } }) =>
                onChange({ ...draft, tenantId, issuerUrl: ssoProtocolPreset(draft.kind, tenantId).issuerUrl })
              }
            />
          </Field>
        )}
        {needsAgent && (
          <Field label="AgentId" hint={hints?.agentId}>
            <TextInput {...field('agentId')} />
          </Field>
        )}
        <Field label="Issuer URL">
          <TextInput {...field('issuerUrl')} readOnly={needsTenant} placeholder="https://id.example.edu.cn" />
        </Field>
        <Field label="Client ID" hint={hints?.clientId}>
          <TextInput {...field('clientId')} />
        </Field>
        <Field label="Client Secret" hint={hints?.clientSecret}>
          <PasswordInput {...field('clientSecret')} autoComplete="new-password" />
        </Field>
        <Field label="Scopes（空格分隔）" hint={hints?.scopes}>
          <TextInput {...field('scopes')} />
        </Field>
        <Field label="保存状态">
          <Select
            value={draft.status}
            onChange={({ target }) => onChange({ ...draft, status: target.value === 'ACTIVE' ? 'ACTIVE' : 'DRAFT' })}
          >
            <option value="DRAFT">先保存为草稿</option>
            <option value="ACTIVE">保存并启用</option>
          </Select>
        </Field>
      </div>
    </Dialog>
  );
}
