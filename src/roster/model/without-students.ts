import { isRecord } from '#core/is-record.ts';

/**
 * A document without these students, whatever its form: an id, a key that is one, and what says by its `studentId` whose
 * it is.
 */
export function withoutStudents(value: unknown, gone: ReadonlySet<unknown>): unknown {
  const isLeft = (part: unknown) => !gone.has(isRecord(part) ? part.studentId : part);
  if (Array.isArray(value)) return value.filter(isLeft).map((part) => withoutStudents(part, gone));
  if (!isRecord(value)) return value;
  const left = Object.entries(value).filter(([key, part]) => !gone.has(key) && isLeft(part));
  return Object.fromEntries(left.map(([key, part]) => [key, withoutStudents(part, gone)]));
}
