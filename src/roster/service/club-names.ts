import { sql } from 'drizzle-orm';
import { students } from './tables.ts';

/** In a selection of students: the names of the clubs that each has joined. */
export const clubNames = sql<string[]>`array(
  select club.name from class_memberships joined join classes club on club.id = joined.class_id
  where joined.student_id = ${students.id} and joined.class_type = 'CLUB' and joined.status = 'ACTIVE'
  order by club.name)`;
