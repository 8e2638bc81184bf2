import * as z from 'zod/mini';
import { textOrNull } from '#core/request/answer-fields.ts';

export const STUDENT_AVATAR_MAX_BYTES = 1_500_000;
export const STUDENT_AVATAR_TYPES = ['image/png', 'image/jpeg', 'image/webp'];

export const studentAvatarRecord = z.object({
  hasCustomAvatar: z.catch(z.boolean(), false),
  customAvatarUrl: textOrNull,
  randomSeed: textOrNull,
  useRealAvatar: z.catch(z.boolean(), false),
  /** 0 until somebody chose an avatar. */
  version: z.catch(z.int().check(z.minimum(0)), 0),
});
export type StudentAvatarRecord = z.infer<typeof studentAvatarRecord>;

export const studentAvatarChange = z.object({
  randomSeed: z.nullable(z.string().check(z.maxLength(200))),
  useRealAvatar: z.boolean(),
  clearCustomAvatar: z.boolean(),
});

export const MOST_AVATARS_AT_ONCE = 100;

/** Only of students whom the user may see. */
export const studentAvatarRecords = z.array(z.extend(studentAvatarRecord, { studentId: z.string() }));
const studentId = z.uuid();
export const studentAvatarsQuery = z.object({
  studentIds: z.pipe(
    z.pipe(
      z.string(),
      // One odd id on a page must not take the other faces away.
      z.transform((ids) => ids.split(',').filter((id) => studentId.safeParse(id).success)),
    ),
    z.array(studentId).check(z.maxLength(MOST_AVATARS_AT_ONCE)),
  ),
});
