/*
 * Defines the form for a new sign-in source, its blank state for a kind and its translation into
 * what is sent. Both functions ask the same protocol preset, so the defaults and the required
 * fields of a kind come from one place.
 */
import type { SsoProviderInput, SsoProviderKind } from '../../contract/sign-on.ts';
import { ssoProtocolPreset, ssoProviderKindLabels } from '../../model/school-admin-model.ts';

/** The form for a new source. */
export interface SsoProviderDraft {
  kind: SsoProviderKind;
  name: string;
  tenantId: string;
  agentId: string;
  issuerUrl: string;
  clientId: string;
  clientSecret: string;
  /**
   * One line of text, split only when the form is sent.
   */
  scopes: string;
  status: 'DRAFT' | 'ACTIVE';
}

export function blankSsoProviderDraft(kind: SsoProviderKind = 'WECOM'): SsoProviderDraft {
  const { issuerUrl, scopes } = ssoProtocolPreset(kind);
  return {
    kind,
    name: ssoProviderKindLabels[kind],
    tenantId: '',
    agentId: '',
    issuerUrl,
    clientId: '',
    clientSecret: '',
    scopes: scopes.join(' '),
    status: 'DRAFT',
  };
}

/** What is sent for the form, or what is still missing in it. */
export function inputOfDraft(draft: SsoProviderDraft, redirectUri: string): SsoProviderInput | string {
  const { protocol, needsTenant, needsAgent } = ssoProtocolPreset(draft.kind);
  const [name, clientId, issuerUrl] = [draft.name.trim(), draft.clientId.trim(), draft.issuerUrl.trim()];
  const [tenantId, agentId] = [draft.tenantId.trim(), draft.agentId.trim()];
  // The secret is trimmed only for this test and sent as typed. The issuer is tested before the
  // tenant, so a platform whose issuer hangs on a missing tenant gets this sentence first.
  if (!name || !clientId || !draft.clientSecret.trim() || !issuerUrl)
    return '请完整填写认证源名称、Issuer、Client ID 和 Client Secret。';
  if (needsTenant && !tenantId) return '请填写企业标识。';
  if (needsAgent && !agentId) return '企业微信需要填写 AgentId。';
  // Tenant and agent become null where the kind does not need them, whatever the draft holds.
  // Scopes may be parted by blanks or commas: 'openid, profile  email' gives three.
  return {
    name,
    protocol,
    providerKind: draft.kind,
    tenantId: needsTenant ? tenantId : null,
    agentId: needsAgent ? agentId : null,
    issuerUrl,
    clientId,
    clientSecret: draft.clientSecret,
    redirectUri,
    scopes: draft.scopes.split(/[\s,]+/).filter(Boolean),
    status: draft.status,
  };
}
