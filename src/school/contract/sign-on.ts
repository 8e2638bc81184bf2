import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { reason } from './units.ts';

export const PROVIDER_KINDS = ['WECOM', 'DINGTALK', 'LARK', 'OIDC'] as const;
export type SsoProviderKind = (typeof PROVIDER_KINDS)[number];
export type SsoProtocol = 'OAUTH2' | 'OIDC';
export type SsoProviderStatus = 'DRAFT' | 'ACTIVE' | 'DISABLED';

/** Where the staff of a school sign in. The client secret is never answered. */
export interface SsoProvider {
  id: string;
  name: string;
  providerKind: SsoProviderKind;
  status: SsoProviderStatus;
  clientId: string;
  issuerUrl: string;
  updatedAt?: string | null;
  /** Trials on the service's own machine take the place of the platform. */
  hasStandIn?: boolean;
  version: number;
}

/** What everybody may know of one. */
export type OfferedSsoProvider = Pick<SsoProvider, 'id' | 'name' | 'providerKind' | 'status'>;

const textOrNull = z.nullable(trimmedText(200, 0));

export const ssoProviderInput = z.object({
  name: trimmedText(60),
  protocol: z.enum(['OAUTH2', 'OIDC']),
  providerKind: z.enum(PROVIDER_KINDS),
  tenantId: textOrNull,
  agentId: textOrNull,
  issuerUrl: trimmedText(500),
  clientId: trimmedText(200),
  /** As it was typed: a space may belong to it. */
  clientSecret: z.string().check(z.minLength(1), z.maxLength(1000)),
  redirectUri: trimmedText(500),
  scopes: z.array(trimmedText(100)).check(z.maxLength(20)),
  status: z.enum(['DRAFT', 'ACTIVE']),
});
export type SsoProviderInput = z.output<typeof ssoProviderInput>;

export const ssoProviderPatch = z.object({ status: z.enum(['ACTIVE', 'DISABLED']), reason });
export type SsoProviderPatch = z.output<typeof ssoProviderPatch>;

export type DirectorySyncSchedule = 'MANUAL' | 'HOURLY';
export type DirectorySyncRunStatus = 'PREVIEW_READY' | 'APPLIED' | 'FAILED' | 'EXPIRED';

/** How the directory of one provider is synchronised. */
export interface DirectorySyncSource {
  id: string;
  providerId: string;
  schedule: DirectorySyncSchedule;
  status: 'ACTIVE' | 'DISABLED';
  hasDirectorySecret: boolean;
  lastSuccessAt?: string | null;
  nextSyncAt?: string | null;
}

export interface DirectorySyncSummary {
  created: number;
  updated: number;
  inactivated: number;
  conflicts: number;
  departments: number;
  members: number;
}

/** One pull of the outside directory. */
export interface DirectorySyncRun {
  id: string;
  sourceId: string;
  trigger: string;
  status: DirectorySyncRunStatus;
  errorCode?: string | null;
  /** What the platform named, as the address that it doesn't allow. */
  errorDetail?: string | null;
  summary: DirectorySyncSummary;
  /** It would retire so many that the administrator has to say so once more. */
  confirmationRequired: boolean;
  createdAt: string;
  expiresAt?: string | null;
  version: number;
}

export const directorySyncConfig = z.object({
  schedule: z.enum(['MANUAL', 'HOURLY']),
  status: z.enum(['ACTIVE', 'DISABLED']),
  /** null keeps the stored one. */
  directorySecret: z.nullable(z.string().check(z.minLength(1), z.maxLength(1000))),
  reason,
});
export type DirectorySyncConfig = z.output<typeof directorySyncConfig>;

export const directorySyncApplication = z.object({ confirmDeactivation: z.boolean(), reason });
export type DirectorySyncApplication = z.output<typeof directorySyncApplication>;
