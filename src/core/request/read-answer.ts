import * as z from 'zod/mini';

/** Reads what the service sent by its contract. An answer that does not fit is refused with `refusal`, as "考勤数据格式无效。". */
export function readAnswer<Schema extends z.core.$ZodType>(
  schema: Schema,
  answer: unknown,
  refusal: string,
): z.output<Schema> {
  const result = z.safeParse(schema, answer);
  if (!result.success) throw new Error(refusal, { cause: result.error });
  return result.data;
}
