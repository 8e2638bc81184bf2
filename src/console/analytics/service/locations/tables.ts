import { integer, pgTable, text } from 'drizzle-orm/pg-core';
import { instant } from '#service/columns.ts';
import type { RegionCategory } from '../../contract/locations.ts';

/** The latest place of each teacher, and no other. */
export const userLocations = pgTable('user_locations', {
  userId: integer('user_id').primaryKey(),
  ip: text('ip').notNull(),
  regionCategory: text('region_category').$type<RegionCategory>().notNull(),
  province: text('province').notNull(),
  city: text('city').notNull(),
  source: text('source').notNull(),
  observedAt: instant('observed_at').notNull(),
});
