import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import {
  MOST_NOTE_LETTERS,
  MOST_TAG_LETTERS,
  TAG_SCOPES,
  USER_EXPORT_COLUMNS,
  type UserExportColumn,
} from '../../contract/people.ts';
import { rightsOf } from '../../model/rights.ts';
import { forOperators, permitted } from '../rights.ts';
import { DirectoryFilter, listUsers } from './directory.ts';
import { exportUsers } from './export-users.ts';
import { invitationLinks } from './invitation-links.ts';
import { invitationOverview } from './invitation-overview.ts';
import { addNote } from './notes.ts';
import { listTagUsers, setTag, tagOverview } from './tags.ts';
import { readUser } from './user-detail.ts';

const PLATFORM = '/api/kelvo/v1/platform';
const USERS = `${PLATFORM}/users`;
const TAGS = `${PLATFORM}/user-tags`;
const INVITATIONS = `${PLATFORM}/invitations`;

const Columns = z
  .string()
  .transform((keys) => keys.split(','))
  .pipe(z.array(z.enum(Object.keys(USER_EXPORT_COLUMNS) as UserExportColumn[])).min(1));
const Search = z.object({ query: z.string().trim().max(100).default('') });
const Days = z.object({
  days: z.coerce
    .number()
    .pipe(z.literal([7, 30, 90]))
    .default(30),
});
const text = (most: number) => z.string().trim().min(1).max(most);

export function peopleEndpoints(api: Api) {
  const list = { ...forOperators, query: limitAndOffset(100, 50).extend(DirectoryFilter.shape) };
  api.get(USERS, list, ({ db, ctx, query }) => listUsers(db, query, rightsOf(ctx.operatorRole).canAnnotateUsers));

  const file = {
    ...permitted('canExportUsers'),
    query: DirectoryFilter.extend({ columns: Columns }),
    raw: true,
  } as const;
  api.get(`${USERS}/export`, file, async ({ db, ctx, query: { columns, ...filter }, reply }) => {
    const { body, rowCount } = await exportUsers(db, ctx, filter, columns);
    reply
      .header('Content-Type', 'text/csv; charset=utf-8')
      .header('Content-Disposition', 'attachment; filename="platform-users.csv"')
      .header('X-Exported-Rows', rowCount);
    return body;
  });

  const ofUser = {
    params: z.object({
      userId: z.coerce
        .number()
        .int()
        .min(1)
        .max(2 ** 31 - 1),
    }),
  };
  api.get(`${USERS}/:userId`, { ...forOperators, ...ofUser }, ({ db, ctx, params }) =>
    readUser(db, ctx, params.userId),
  );

  const annotation = { ...permitted('canAnnotateUsers'), ...ofUser };
  const Tag = z.object({ name: text(MOST_TAG_LETTERS), enabled: z.boolean() });
  api.post(`${USERS}/:userId/tags`, { ...annotation, body: Tag }, ({ db, ctx, params, body }) =>
    setTag(db, ctx, params.userId, body),
  );
  const Note = z.object({ note: text(MOST_NOTE_LETTERS) });
  api.post(`${USERS}/:userId/notes`, { ...annotation, body: Note }, ({ db, ctx, params, body }) =>
    addNote(db, ctx, params.userId, body.note),
  );

  const page = limitAndOffset(100, 20);
  const tags = { ...forOperators, query: page.extend(Search.shape) };
  api.get(`${TAGS}/overview`, tags, ({ db, query }) => tagOverview(db, query));
  const Scope = page.extend({ scope: z.enum(TAG_SCOPES), tag: z.uuid().optional() });
  api.get(`${TAGS}/users`, { ...forOperators, query: Scope }, ({ db, query }) => listTagUsers(db, query));

  api.get(`${INVITATIONS}/overview`, { ...forOperators, query: Days }, ({ db, query }) =>
    invitationOverview(db, query.days),
  );
  const links = { ...forOperators, query: limitAndOffset(100, 50).extend({ ...Days.shape, ...Search.shape }) };
  api.get(`${INVITATIONS}/links`, links, ({ db, query }) => invitationLinks(db, query));
}
