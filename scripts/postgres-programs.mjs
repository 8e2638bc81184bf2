// Where PostgreSQL's own programs lie (initdb, postgres), when the machine has them.
import { existsSync, readdirSync } from 'node:fs';
import { delimiter, join } from 'node:path';

export function postgresPrograms() {
  const debian = '/usr/lib/postgresql';
  const versions = existsSync(debian) ? readdirSync(debian).map((version) => join(debian, version, 'bin')) : [];
  return [...versions, ...(process.env.PATH ?? '').split(delimiter)].find((folder) =>
    existsSync(join(folder, 'initdb')),
  );
}
