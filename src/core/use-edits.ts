import { useState } from 'react';
import { isSameValue, mergeChanges } from './merge-changes.ts';

/** What has been changed of a record, and what stood there when that began. */
export interface Edits<Record> {
  before: Partial<Record>;
  now: Partial<Record>;
}

const NONE = { before: {}, now: {} };

export function withChange<Record extends object>(
  { before, now }: Edits<Record>,
  stored: Record,
  change: Partial<Record>,
): Edits<Record> {
  const fields = Object.keys(change) as (keyof Record)[];
  // A list is compared with what is stored now: the form has already shown what others have added to it.
  const begun = fields.filter((field) => !(field in before) || Array.isArray(stored[field]));
  const seen = Object.fromEntries(begun.map((field) => [field, stored[field]])) as Partial<Record>;
  return { before: { ...before, ...seen }, now: { ...now, ...change } };
}

export const layOver = <Record extends object>({ before, now }: Edits<Record>, stored: Record): Record => ({
  ...stored,
  ...mergeChanges(before, now, stored as Partial<Record>),
});

/**
 * A record in a form. What she hasn't touched follows what is stored, also when that is read again because somebody else
 * has saved meanwhile; of a list only her own additions and removals count.
 */
export function useEdits<Record extends object>(stored: Record) {
  const [edits, setEdits] = useState<Edits<Record>>(NONE);
  const form = layOver(edits, stored);
  return {
    form,
    change: (part: Partial<Record>) => setEdits((former) => withChange(former, stored, part)),
    forget: () => setEdits(NONE),
    /** What somebody else has saved in a field since she began to change it: to be shown before she replaces it. */
    unseen<Field extends keyof Record>(field: Field): Record[Field] | undefined {
      const { before } = edits;
      const isReplaced = field in before && !isSameValue(form[field], stored[field]);
      return isReplaced && !isSameValue(before[field], stored[field]) ? stored[field] : undefined;
    },
  };
}
