import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';

/** A list without the entries that don't fit: one odd row never hides the others. */
export const listOf = <Entry extends z.core.$ZodType>(entry: Entry) =>
  z.pipe(
    z.array(z.unknown()),
    z.transform((entries) =>
      entries.flatMap((value): z.output<Entry>[] => {
        const result = z.safeParse(entry, value);
        return result.success ? [result.data] : [];
      }),
    ),
  );

/** What is no list at all counts as an empty one. */
export const listOrEmpty = <Entry extends z.core.$ZodType>(entry: Entry) => z.catch(listOf(entry), []);

/** For rows that travel with names as `student_no`. A camel-case name beside one wins. */
export function withCamelCaseNames(row: unknown) {
  if (!isRecord(row)) return row;
  const renamed = Object.entries(row).map(([name, value]) => [
    name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase()),
    value,
  ]);
  return { ...Object.fromEntries(renamed), ...row };
}

/** A row whose names travel as `full_name`. */
export const rowOf = <Shape extends z.core.$ZodLooseShape>(shape: Shape) =>
  z.pipe(z.transform(withCamelCaseNames), z.object(shape));
