import type { FastifyRequest } from 'fastify';
import type { Db } from '#service/database/db.ts';
import type { ssoProviders } from './tables.ts';

/** A school's own place on an enterprise platform, with the credentials for it. */
export type Tenant = typeof ssoProviders.$inferSelect;

export interface PulledDepartment {
  id: string;
  name: string;
  parentId: string | null;
  sortOrder: number;
}

export interface PulledMember {
  /** The one that signs in: on some platforms the directory lists another beside it. */
  id: string;
  name: string;
  title: string | null;
  staffNo: string | null;
  email: string | null;
  phone: string | null;
  avatarUrl: string | null;
  /** The main one first. */
  departmentIds: string[];
}

export interface PulledDirectory {
  departments: PulledDepartment[];
  members: PulledMember[];
}

/** A reason why a directory could not be read whole, told to administrators by its code. */
export class PullFailure extends Error {
  readonly code: string;

  constructor(code: string) {
    super(code);
    this.code = code;
  }
}

/**
 * 企业微信, 钉钉 and 飞书 are spoken to in the same way: a page of theirs to sign in, and a list of who works there. What
 * these functions do outside takes its time: `db` is no transaction.
 */
export interface WorkChat {
  /** Where somebody signs in; it sends the browser back with the state and a code. null: not connected here. */
  authorizeUrl(request: FastifyRequest, tenant: Tenant, state: string): string | null;
  /** The platform must say itself that she belongs to this tenant: its name alone could be typed in by any school. */
  userOfCode(
    db: Db,
    request: FastifyRequest,
    tenant: Tenant,
    code: string,
  ): Promise<{ subject: string; name: string | null }>;
  /** Everybody, or it throws: half a list would retire the other half. The secret is one for directories alone, if any. */
  readDirectory(db: Db, tenant: Tenant, directorySecret: string | null): Promise<PulledDirectory>;
}
