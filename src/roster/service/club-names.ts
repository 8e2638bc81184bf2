import { sql } from 'drizzle-orm';

/** In a selection of students: the names of the clubs that each is in. One that has ended is none any more. */
export const clubNames = sql<string[]>`array(
  select club.name from class_memberships joined join classes club on club.id = joined.class_id
  where joined.student_id = students.id and joined.class_type = 'CLUB' and joined.status = 'ACTIVE'
    and club.status = 'ACTIVE'
  order by club.name)`;
