import { browserStore } from '#core/browser-store.ts';
import { isRecord } from '#core/is-record.ts';

/** A file in the teacher's personal storage. */
export interface ObservationAttachment {
  id: string;
  name: string;
  size: number;
  mimeType: string;
}

/** What a teacher noted about a class on one day. Notes live in this browser alone. */
export interface ObservationEntry {
  id: string;
  /** As 2026-09-01. */
  date: string;
  title: string;
  /** In the language of the preview. */
  content: string;
  attachments?: ObservationAttachment[];
  createdAt?: string;
  updatedAt?: string;
}

export const LONGEST_OBSERVATION_TITLE = 120;

const isEntry = (value: unknown): value is ObservationEntry =>
  isRecord(value) && [value.id, value.date, value.title, value.content].every((field) => typeof field === 'string');

/** The notes of one teacher about one class, the latest saved first. */
export const observationStore = (owner: string, classId: string) =>
  browserStore(`kelvo.class-observation-log.v1.${owner}.${classId}`, (stored) =>
    Array.isArray(stored) ? stored.filter(isEntry) : [],
  );

export function entriesOfDay(entries: readonly ObservationEntry[], date: string): ObservationEntry[] {
  const savedAt = ({ updatedAt }: ObservationEntry) => updatedAt ?? '';
  return entries.filter((entry) => entry.date === date).sort((a, b) => savedAt(b).localeCompare(savedAt(a)));
}

/** The list with this entry in front, in place of what it was. */
export const withEntry = (entries: readonly ObservationEntry[], saved: ObservationEntry): ObservationEntry[] => [
  saved,
  ...entries.filter(({ id }) => id !== saved.id),
];

export const withoutEntry = (entries: readonly ObservationEntry[], id: string): ObservationEntry[] =>
  entries.filter((entry) => entry.id !== id);
