import { integer, timestamp, uuid } from 'drizzle-orm/pg-core';

// Columns that most tables have.
export const id = () => uuid('id').primaryKey().defaultRandom();
export const instant = (name: string) => timestamp(name, { withTimezone: true });
export const now = (name: string) => instant(name).notNull().defaultNow();
/** Counts the changes of a row, for `updateVersioned`. */
export const version = () => integer('version').notNull().default(1);
