/*
 * Checks how a filled form becomes the input that is sent, and which sentence comes back when
 * something is missing. The drafts are built by `filled`, which derives the issuer from the tenant
 * as the dialog does.
 */
import { expect, test } from 'vitest';
import { ssoProtocolPreset } from '../../model/school-admin-model.ts';
import { blankSsoProviderDraft, inputOfDraft, type SsoProviderDraft } from './sso-provider-draft.ts';

const CALLBACK = 'https://kelan.example.cn/callback';
const filled = (change: Partial<SsoProviderDraft>): SsoProviderDraft => {
  // The blanks around ID and secret are there to show that the first is trimmed and the second is
  // not. `change` comes last and wins.
  const draft = { ...blankSsoProviderDraft(change.kind), clientId: ' kelan ', clientSecret: ' s ', ...change };
  const { issuerUrl } = ssoProtocolPreset(draft.kind, draft.tenantId);
  // An issuer from the preset goes first, and the draft's own stands where the preset has none.
  return { ...draft, issuerUrl: issuerUrl || draft.issuerUrl };
};

test('an enterprise platform is named by its tenant, a standard one by its issuer', () => {
  // No kind is given, so the default WECOM applies. The slash in the tenant must arrive encoded,
  // or it would split the path of the issuer.
  const wecom = inputOfDraft(filled({ tenantId: ' a/b ', agentId: ' 1000002 ' }), CALLBACK);
  expect(wecom).toMatchObject({
    protocol: 'OAUTH2',
    tenantId: 'a/b',
    agentId: '1000002',
    issuerUrl: expect.stringMatching(/^https:\/\/[^/]+\/a%2Fb$/),
    clientId: 'kelan',
    clientSecret: ' s ',
    scopes: [],
  });
  // An agent was typed, but this kind does not need one, so it is sent as null.
  expect(inputOfDraft(filled({ kind: 'LARK', tenantId: 'a', agentId: '7' }), CALLBACK)).toMatchObject({
    agentId: null,
  });
  const scopes = 'openid, profile  email';
  const oidc = filled({ kind: 'OIDC', tenantId: 'a', issuerUrl: 'https://id.example.cn', scopes });
  expect(inputOfDraft(oidc, CALLBACK)).toMatchObject({
    protocol: 'OIDC',
    tenantId: null,
    issuerUrl: 'https://id.example.cn',
    scopes: ['openid', 'profile', 'email'],
  });
  // Separators alone split into empty strings, which are filtered out.
  expect(inputOfDraft({ ...oidc, scopes: ' , ' }, CALLBACK)).toMatchObject({ scopes: [] });
});

test('what is missing is said', () => {
  expect(inputOfDraft(filled({ tenantId: 'a' }), CALLBACK)).toBe('企业微信需要填写 AgentId。');
  // A blank tenant leaves the issuer empty, and that is noticed before the tenant itself.
  expect(inputOfDraft(filled({ tenantId: ' ' }), CALLBACK)).toMatch('Issuer');
  expect(inputOfDraft(filled({ tenantId: 'a', agentId: '7', clientSecret: '  ' }), CALLBACK)).toMatch('Client Secret');
  expect(blankSsoProviderDraft('DINGTALK')).toMatchObject({ name: '钉钉', clientId: '', scopes: 'openid corpid' });
});
