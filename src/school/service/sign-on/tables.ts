import { pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, now, version } from '#service/columns.ts';
import { PROVIDER_KINDS } from '../../contract/sign-on.ts';

/** Where a school's staff sign in, and where its directory comes from. */
export const ssoProviders = pgTable('sso_providers', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  name: text('name').notNull(),
  protocol: text('protocol', { enum: ['OAUTH2', 'OIDC'] }).notNull(),
  providerKind: text('provider_kind', { enum: PROVIDER_KINDS }).notNull(),
  tenantId: text('tenant_id'),
  agentId: text('agent_id'),
  issuerUrl: text('issuer_url').notNull(),
  clientId: text('client_id').notNull(),
  /** Sealed. */
  clientSecret: text('client_secret').notNull(),
  scopes: text('scopes').array().notNull(),
  status: text('status', { enum: ['DRAFT', 'ACTIVE', 'DISABLED'] }).notNull(),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});
