/*
 * Reads, adds and removes the subjects of a school through its service. Reading checks each row
 * and drops unusable ones, while writing sends fresh write headers and passes the service's answer
 * on. Removal has a client of its own, because one of its errors is a question for the user.
 */
import { SUBJECT_IN_USE, type Subject } from '#core/classes/subject-catalogue.ts';
import { isRecord } from '#core/is-record.ts';
import { createDataClient, createDataClientWithResponse } from '#core/request/data-client.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import { writeHeaders } from '#core/request/write-headers.ts';

const SUBJECTS = '/api/kelvo/v2/school-foundation/subjects';
const NOT_READ = '学科列表暂时无法读取';
const read = createDataClientWithResponse(NOT_READ);

export const subjectServiceRequest = createDataClient('学科管理服务暂时不可用');

const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/**
 * Returns a list of one or none, so that `flatMap` drops a bad row without losing the others. Code
 * and name are required after trimming: a name of blanks only drops the row.
 */
function normalizeSubject(row: unknown): Subject[] {
  if (!isRecord(row)) return [];
  const { id, shortName, version } = row;
  const [code, name] = [trimmed(row.code), trimmed(row.name)];
  if (!code || !name) return [];
  return [
    {
      code,
      name,
      shortName: typeof shortName === 'string' && shortName ? shortName : null,
      ...(typeof id === 'string' && { id }),
      ...(typeof version === 'number' && { version }),
    },
  ];
}

/** The subjects of the selected account's school, or of that of a class. */
export async function listSubjects(signal?: AbortSignal, classId?: string): Promise<Subject[]> {
  const query = classId ? `?classId=${encodeURIComponent(classId)}` : '';
  const { data, response } = await read(SUBJECTS + query, { signal });
  if (Array.isArray(data)) return data.flatMap(normalizeSubject);
  // A reply that is no list becomes an error, reported and thrown, so that callers don't take it
  // for a school without subjects.
  const failure = new KelvoApiError({ message: NOT_READ }, response.status);
  reportApiError(failure);
  throw failure;
}

export async function createOrgSubject(subject: Pick<Subject, 'code' | 'name' | 'shortName'>): Promise<Subject> {
  const headers = writeHeaders();
  const created = await subjectServiceRequest(SUBJECTS, { method: 'POST', headers, body: JSON.stringify(subject) });
  return created as Subject;
}

export const isSubjectInUse = (error: unknown): boolean => isRecord(error) && error.code === SUBJECT_IN_USE;

/** That a subject is in use is no failure: the page asks whether to go on. */
const removalRequest = createDataClient('学科管理服务暂时不可用', (error) => {
  if (!isSubjectInUse(error)) reportApiError(error);
});

/**
 * `expectedVersion` is the version the caller last saw; a stale one is refused with status 409. A
 * caller that gets the in-use error can ask the user and call again with `evenIfUsed` set.
 */
export function deleteOrgSubject(
  subjectId: string,
  expectedVersion: number,
  reason: string,
  evenIfUsed = false,
): Promise<unknown> {
  return removalRequest(`${SUBJECTS}/${encodeURIComponent(subjectId)}`, {
    method: 'DELETE',
    headers: writeHeaders(),
    body: JSON.stringify({ expectedVersion, reason, evenIfUsed }),
  });
}
