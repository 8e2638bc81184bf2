/*
 * Fills a sample school with an active WECOM provider and the directory that comes from it. The
 * provider row is stored first, then the local work chat is written for its issuer, and the
 * directory is pulled through the same steps of reading, comparing and applying that the directory
 * sync offers. At the end, entries are linked to teachers of the account who bear the same display
 * name, which needs the entries to be there.
 */
import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { ssoProtocolPreset } from '../../model/school-admin-model.ts';
import { applyChanges } from '../directory-sync/apply-changes.ts';
import { changesOf, readWhole, summaryOf } from '../directory-sync/changes.ts';
import { readKnownDirectory } from '../directory-sync/known-directory.ts';
import { directorySyncRuns, directorySyncSources } from '../directory-sync/tables.ts';
import { writeLocalWorkChat } from './local-work-chat.ts';
import { sealClientSecret } from './providers.ts';
import { ssoProviders } from './tables.ts';
import type { Tenant } from './work-chat.ts';
import { workChatOf } from './work-chat-of.ts';

/** The school's staff sign in by its enterprise platform, from which its directory has come. */
export async function sampleSignOn(db: Db, { school: { accountId } }: SamplePeople) {
  // Drawn here because the secret is sealed under it before the row exists.
  const id = randomUUID();
  const { issuerUrl, protocol } = ssoProtocolPreset('WECOM', 'qinghe');
  const provider = {
    id,
    accountId,
    name: '青禾企业微信',
    protocol,
    providerKind: 'WECOM' as const,
    tenantId: 'qinghe',
    agentId: '1000002',
    issuerUrl,
    clientId: 'qinghe-kelan',
    clientSecret: await sealClientSecret(id, 'sample'),
    scopes: [],
    status: 'ACTIVE' as const,
  };
  const [added] = await db.insert(ssoProviders).values(provider).returning();
  // Comes before `sampleDirectory`, which asks this provider's work chat for its directory.
  await writeLocalWorkChat(db, issuerUrl);
  if (added) await sampleDirectory(db, added);
  // Those who work here already have their accounts.
  await db.execute(sql`
    update directory_entries e set linked_user_id = p.principal_id
    from teacher_profiles p join users on users.id = p.principal_id
    where e.account_id = ${accountId} and p.account_id = e.account_id and users.display_name = e.display_name`);
}

async function sampleDirectory(db: Db, provider: Tenant) {
  const pulled = readWhole(await (await workChatOf(db, provider)).readDirectory(provider, null));
  // What the database holds before the pull; `changesOf` compares the two.
  const known = await readKnownDirectory(db, provider);
  const changes = changesOf(known, pulled);
  await applyChanges(db, provider, pulled, changes);

  const sourceId = await insertRow(db, directorySyncSources, {
    providerId: provider.id,
    schedule: 'MANUAL',
    status: 'ACTIVE',
    lastSuccessAt: new Date(),
  });
  // Both `known` and `changes` date from before the changes were applied, so the summary tells
  // what this run did.
  const summary = summaryOf(known, pulled, changes);
  await db.insert(directorySyncRuns).values({ sourceId, trigger: 'MANUAL', status: 'APPLIED', summary });
}
