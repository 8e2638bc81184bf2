import * as z from 'zod/mini';

/** What was written into a field, without the blanks around it. */
export const trimmedText = (longest: number, shortest = 1) =>
  z.string().check(z.trim(), z.minLength(shortest), z.maxLength(longest));
