/*
 * Keeps named user filters in the browser, newest first and ten at most. What is stored passes a
 * schema when it is read, and text that fails it as a whole counts as an empty list. Saving and
 * deleting hand `change` a function from the old list to the new one.
 */
import * as z from 'zod/mini';
import { browserStore } from '#core/browser-store.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { listOf } from '#core/request/answer-rows.ts';
import { ACTIVATION_STAGES, type UserDirectoryFilters } from '../../contract/people.ts';

export interface SavedUserFilter extends UserDirectoryFilters {
  id: string;
  name: string;
}

export const MOST_NAME_LETTERS = 40;
const MOST_SAVED = 10;

/**
 * An unknown stage becomes `ALL` instead of costing the whole entry. `hasOwn` keeps inherited
 * names such as `toString` from passing as stages.
 */
const activation = z.pipe(
  z.string(),
  z.transform((key) => (Object.hasOwn(ACTIVATION_STAGES, key) ? key : 'ALL')),
);
const text = z.string();
const SavedFilters = listOf(z.object({ id: text, name: text, query: text, plan: text, activation, segment: text }));

/** The newest first. Another tab's stay: each change works on what is stored by then. */
export const savedFilters = browserStore('kelvo-platform-user-saved-filters', (stored): SavedUserFilter[] => {
  const read = SavedFilters.safeParse(stored);
  return read.success ? read.data.slice(0, MOST_SAVED) : [];
});

export const saveFilter = (name: string, { query, plan, activation: stage, segment }: UserDirectoryFilters) =>
  savedFilters.change((saved) =>
    [{ id: randomUuidV4(), name, query, plan, activation: stage, segment }, ...saved].slice(0, MOST_SAVED),
  );

export const deleteFilter = (id: string) => savedFilters.change((saved) => saved.filter((filter) => filter.id !== id));
