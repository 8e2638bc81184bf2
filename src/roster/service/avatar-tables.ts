import { boolean, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';

/** A student without a row shows the face that belongs to their id. */
export const studentAvatars = pgTable('student_avatars', {
  studentId: uuid('student_id').primaryKey(),
  randomSeed: text('random_seed'),
  useRealAvatar: boolean('use_real_avatar').notNull().default(false),
  photoId: uuid('photo_id'),
  version: integer('version').notNull().default(1),
});
