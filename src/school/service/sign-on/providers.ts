/*
 * Keeps the rows of `ssoProviders`: an account lists, adds and switches its own, and a visitor who
 * gives a school's slug reads the active ones. Reads for visitors go from the provider through its
 * account to the organization and want both provider and school active, while reads for an account
 * filter by its id. For a new row the protocol preset decides which fields are stored and where
 * the issuer comes from. The client secret is sealed under a text made of the row's id, and it
 * must be unsealed under the same one. Both writes are followed by an audit entry.
 */
import { randomUUID } from 'node:crypto';
import { and, asc, eq } from 'drizzle-orm';
import { parseUrl } from '#core/parse-url.ts';
import { accounts, organizations } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { seal, unseal } from '#service/sealed.ts';
import { readSettings } from '#service/settings.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { OfferedSsoProvider, SsoProvider, SsoProviderInput, SsoProviderPatch } from '../../contract/sign-on.ts';
import { ssoProtocolPreset } from '../../model/school-admin-model.ts';
import { hasStandIn } from './local-work-chat.ts';
import { ssoProviders } from './tables.ts';
import { PlatformFailure } from './work-chat.ts';

/** Every provider sends people back here. */
export const callbackUrl = () => `${readSettings().siteAddress}/api/kelvo/v1/school-sso/callback`;

/**
 * Sealing and unsealing both pass this text, so a new wording would no longer match the secrets
 * already stored.
 */
const placeOf = (providerId: string) => `sso_providers ${providerId}`;

/**
 * The row's id has to be chosen before its secret is sealed, which is why callers draw a UUID
 * themselves.
 */
export const sealClientSecret = (providerId: string, secret: string) => seal(secret, placeOf(providerId));

/**
 * What may leave the server about a provider: the client secret is left out, even in its sealed
 * form.
 */
const shown = {
  id: ssoProviders.id,
  name: ssoProviders.name,
  providerKind: ssoProviders.providerKind,
  status: ssoProviders.status,
  clientId: ssoProviders.clientId,
  issuerUrl: ssoProviders.issuerUrl,
  updatedAt: ssoProviders.updatedAt,
  version: ssoProviders.version,
};

export async function listProviders(db: Db, accountId: string): Promise<SsoProvider[]> {
  // Disabled ones are listed as well. The id settles the order of rows created at the same moment.
  const rows = await db
    .select({ ...shown, hasStandIn })
    .from(ssoProviders)
    .where(eq(ssoProviders.accountId, accountId))
    .orderBy(asc(ssoProviders.createdAt), asc(ssoProviders.id));
  return rows.map((row) => ({ ...row, updatedAt: row.updatedAt.toISOString() }));
}

/** Its address may have been typed with capitals. */
const ofActiveSchool = (slug: string) =>
  and(
    eq(organizations.slug, slug.toLowerCase()),
    eq(organizations.kind, 'SCHOOL'),
    eq(organizations.status, 'ACTIVE'),
    eq(ssoProviders.status, 'ACTIVE'),
  );

/** Where one may sign in at a school, for everybody: of an unknown school as much as of one without any. */
export async function listOpenProviders(db: Db, slug: string): Promise<OfferedSsoProvider[]> {
  // A visitor gets less than `shown` holds: no client id, issuer or version.
  const { id, name, providerKind, status } = shown;
  return db
    .select({ id, name, providerKind, status })
    .from(ssoProviders)
    .innerJoin(accounts, eq(accounts.id, ssoProviders.accountId))
    .innerJoin(organizations, eq(organizations.id, accounts.organizationId))
    .where(ofActiveSchool(slug))
    .orderBy(asc(ssoProviders.createdAt), asc(ssoProviders.id));
}

/** The provider, as long as people may sign in there. */
export async function openProvider(db: Db, slug: string, providerId: string) {
  // Unlike the lists, this takes the whole row with its sealed secret, which the sign-in needs.
  // Nothing is found once the provider or the school isn't active.
  const [found] = await db
    .select({ provider: ssoProviders, organizationId: organizations.id, schoolName: organizations.name })
    .from(ssoProviders)
    .innerJoin(accounts, eq(accounts.id, ssoProviders.accountId))
    .innerJoin(organizations, eq(organizations.id, accounts.organizationId))
    .where(and(eq(ssoProviders.id, providerId), ofActiveSchool(slug)));
  return found && { ...found.provider, organizationId: found.organizationId, schoolName: found.schoolName };
}

export type OpenProvider = NonNullable<Awaited<ReturnType<typeof openProvider>>>;

export async function clientSecretOf({ id, clientSecret }: { id: string; clientSecret: string }): Promise<string> {
  const secret = await unseal(clientSecret, placeOf(id));
  // As a `PlatformFailure` this reaches the person as a page with a reason, by way of `orSayWhy`.
  if (secret === null) throw new PlatformFailure('SECRET_LOST');
  return secret;
}

function issuerOf({ providerKind, tenantId, agentId, issuerUrl }: SsoProviderInput): string {
  const preset = ssoProtocolPreset(providerKind, tenantId ?? '');
  // This counts on the preset giving an empty issuer when the tenant is empty.
  if (preset.needsTenant && !preset.issuerUrl) fail(400, 'TENANT_REQUIRED', '请填写企业标识。');
  if (preset.needsAgent && !agentId) fail(400, 'AGENT_REQUIRED', '企业微信需要填写 AgentId。');
  // For these kinds the issuer in the input is ignored: tenant `qing/he` gives one that ends in
  // `/qing%2Fhe`.
  if (preset.needsTenant) return preset.issuerUrl;

  // An address that can't be parsed leaves `protocol` undefined and so is refused below like any
  // other wrong one.
  const { protocol, host, username, search, hash } = parseUrl(issuerUrl) ?? ({} as Partial<URL>);
  const isOpen = protocol === 'https:' || (protocol === 'http:' && readSettings().ssoHosts.includes(host ?? ''));
  if (!isOpen || username || search || hash)
    fail(400, 'INVALID_ISSUER', 'Issuer 应是以 https:// 开头的地址，请向认证平台核对');
  // Kept as typed, a slash at the end included.
  return issuerUrl;
}

export async function createProvider(db: Db, ctx: AccountContext, input: SsoProviderInput) {
  const { name, providerKind, tenantId, agentId, clientId, clientSecret, scopes, status } = input;
  if (input.redirectUri !== callbackUrl())
    fail(400, 'REDIRECT_URI_MISMATCH', `回调地址应为 ${callbackUrl()}，请从这个网址打开课岚网后再添加`);
  const { protocol, needsTenant, needsAgent } = ssoProtocolPreset(providerKind);
  const id = randomUUID();
  // `issuerOf` runs while the values are gathered, so a refused input inserts nothing.
  const [created] = await db
    .insert(ssoProviders)
    .values({
      id,
      accountId: ctx.account.id,
      name,
      protocol,
      providerKind,
      tenantId: needsTenant ? tenantId : null,
      agentId: needsAgent ? agentId : null,
      issuerUrl: issuerOf(input),
      clientId,
      clientSecret: await sealClientSecret(id, clientSecret),
      scopes,
      status,
    })
    .returning(shown);
  await audit(db, ctx, { action: 'SSO_PROVIDER_CREATED', target: id, details: { providerKind, status } });
  return created;
}

/** One of this school's own, for whoever changes it. */
export async function demandProvider(db: Db, accountId: string, providerId: string) {
  // Another account's provider is answered like one that doesn't exist.
  const [found] = await db
    .select()
    .from(ssoProviders)
    .where(and(eq(ssoProviders.id, providerId), eq(ssoProviders.accountId, accountId)));
  return found ?? notFound('认证源');
}

export async function changeProviderStatus(
  db: Db,
  ctx: AccountContext,
  { id, version, status, reason }: SsoProviderPatch & { id: string; version: number },
) {
  // Ownership is settled here, since the update and the last read go by the id alone.
  await demandProvider(db, ctx.account.id, id);
  await updateVersioned(db, ssoProviders, id, version, { status, updatedAt: new Date() });
  await audit(db, ctx, { action: 'SSO_PROVIDER_STATUS', target: id, reason, details: { status } });
  // Read again, so that the caller gets the version as it stands after the update.
  const [changed] = await db.select(shown).from(ssoProviders).where(eq(ssoProviders.id, id));
  return changed;
}
