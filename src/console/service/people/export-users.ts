import { csvFile } from '#core/files/csv-file.ts';
import { hideContacts } from '#core/service/redaction.ts';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import { PLANS, REGISTRATION_METHODS, USER_EXPORT_COLUMNS, type UserExportColumn } from '../../contract/people.ts';
import { type DirectoryFilter, findForExport } from './directory.ts';

const MOST_ROWS = 5000;

type Row = Awaited<ReturnType<typeof findForExport>>[number];
/** People write numbers in wide digits, too. */
const withoutContacts = (text: string) => hideContacts(text.normalize('NFKC'));
const timeText = (time: string | null) => (time ? shanghaiTimeOf(time).slice(0, 16).replace('T', ' ') : '');

const CELLS: Record<UserExportColumn, (row: Row) => string> = {
  userId: (row) => String(row.userId),
  publicCode: (row) => row.publicCode,
  displayName: (row) => withoutContacts(row.displayName),
  registrationMethod: (row) => REGISTRATION_METHODS[row.registrationMethod],
  createdAt: (row) => timeText(row.createdAt),
  plan: (row) => PLANS[row.plan],
  membershipStatus: () => '有效',
  membershipExpiresAt: () => '',
  classCount: (row) => String(row.classCount),
  studentCount: (row) => String(row.studentCount),
  activationStage: (row) => row.activationStage.label,
  usageEvents30d: (row) => String(row.usageEvents30d),
  lastActiveAt: (row) => timeText(row.lastActiveAt),
  manualTags: (row) => row.manualTags.map(({ name }) => withoutContacts(name)).join('、'),
};

/** The matching teachers as a table, without a phone number or address: it leaves the platform. */
export async function exportUsers(db: Db, ctx: ConsoleContext, filter: DirectoryFilter, columns: UserExportColumn[]) {
  const rows = await findForExport(db, filter, MOST_ROWS);
  const heads = columns.map((column) => USER_EXPORT_COLUMNS[column]);
  const file = csvFile([heads, ...rows.map((row) => columns.map((column) => CELLS[column](row)))]);
  const details = { ...filter, query: hideContacts(filter.query), columns, rows: rows.length };
  await audit(db, ctx, { action: 'platform.users.export', target: 'users', details });
  return { body: Buffer.from(await file.arrayBuffer()), rowCount: rows.length };
}
