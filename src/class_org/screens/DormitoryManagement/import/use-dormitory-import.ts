/*
 * Holds the state of a dormitory import from the source to the committed result. A source is read
 * from text or a file, its records become rows by way of the column mapping, and the rows are
 * matched to students. Rows and matches are derived, never stored, so a new mapping, choice or
 * student list flows through by itself. Only a commit fixes them, by keeping the matched rows
 * beside its result.
 */
import { useMemo, useState } from 'react';
import { useSaving } from '#core/request/use-saving.ts';
import { smartPreviewDormitoryFile } from '#roster/client/student-import.ts';
import { readPastedTable } from '#roster/client/tabular-file.ts';
import type { SmartPreviewAiInfo } from '#roster/contract/student-import.ts';
import { rowRefs, TableRefusal } from '#roster/model/import/tabular-sheet.ts';
import { importFailure } from '#roster/parts/student-import/import-failure.ts';
import {
  buildDormitoryImportRows,
  type DormitoryFieldMapping,
  type DormitoryImportAction,
  type DormitoryImportSource,
  type MatchedImportRow,
  mapDormitoryHeaders,
  matchDormitoryImportRows,
  rowsToCommit,
} from '../../../model/dormitory/import-rows.ts';
import type { DormitoryImportCommitResult } from '../operations.ts';
import type { Dormitory } from '../use-dormitory.ts';

export type RowFilter = 'ALL' | DormitoryImportAction;

interface LoadedSource extends DormitoryImportSource {
  mapping: DormitoryFieldMapping;
  /** What the service says of a table that it read itself. */
  ai: SmartPreviewAiInfo | null;
}

/** The result, with the rows as they were matched when they were sent. */
export interface CommittedImport extends DormitoryImportCommitResult {
  rows: MatchedImportRow[];
}

/**
 * One shared empty map, so resetting choices that are already empty gives React the same object
 * and the matching is not repeated.
 */
const NO_CHOICES: ReadonlyMap<string, string> = new Map();

async function readText(text: string): Promise<LoadedSource> {
  const { sheets, fileName } = await readPastedTable(text, undefined, 'dormitory');
  const [sheet] = sheets;
  // Only the first sheet is used; text that yields none is refused.
  if (!sheet) throw new TableRefusal('文本中没有可导入的数据');
  const { headers, records, originalRowNumbers } = sheet;
  const mapping = mapDormitoryHeaders(headers);
  return { headers, records, originalRowNumbers, sourceRowRefs: rowRefs(sheet), fileName, mapping, ai: null };
}

async function readFile(file: File): Promise<LoadedSource> {
  const {
    headers,
    records,
    originalRowNumbers,
    sourceRowRefs = [],
    fileName,
    mapping,
    ai,
  } = await smartPreviewDormitoryFile(file);
  const { fullName, dormitory } = mapping;
  // The service decides on the name and room columns, while these two come from the local reading
  // of the headers.
  const { studentNo, building } = mapDormitoryHeaders(headers);
  // One column cannot be both building and room. If the local reading takes a header for the
  // building and the service takes the same one for the room, the building is left unmapped.
  return {
    headers,
    records,
    originalRowNumbers,
    sourceRowRefs,
    fileName,
    mapping: { studentNo, fullName, building: building === dormitory ? '' : building, dormitory },
    ai,
  };
}

export function useDormitoryImport({ students, settings, commitImport }: Dormitory, className: string) {
  const { isSaving: isBusy, message: errorText, save } = useSaving({ wordsFor: importFailure });
  const [step, setStep] = useState(0);
  const [text, setText] = useState('');
  const [source, setSource] = useState<LoadedSource | null>(null);
  const [choices, setChoices] = useState(NO_CHOICES);
  const [filter, setFilter] = useState<RowFilter>('ALL');
  const [committed, setCommitted] = useState<CommittedImport | null>(null);

  const { rooms, roomCapacities, capacity: defaultCapacity } = settings;
  // The known rooms are those in the settings and those the students live in; a student without
  // one adds an empty string.
  const rows = useMemo(
    () =>
      source
        ? buildDormitoryImportRows(source, source.mapping, [
            ...rooms,
            ...students.map(({ dormitory }) => dormitory ?? ''),
          ])
        : [],
    [source, rooms, students],
  );
  const matched = useMemo(
    () => matchDormitoryImportRows(rows, students, { className, choices, roomCapacities, defaultCapacity }),
    [rows, students, className, choices, roomCapacities, defaultCapacity],
  );

  const load = (read: () => Promise<LoadedSource>, fallback: string) =>
    save(async () => {
      // Nothing is set before the reading has succeeded, so a failure leaves the former source,
      // choices and step as they were.
      setSource(await read());
      setChoices(NO_CHOICES);
      setFilter('ALL');
      setStep(1);
    }, fallback);

  return {
    isBusy,
    errorText,
    step,
    text,
    setText,
    source,
    matched,
    filter,
    setFilter,
    committed,
    // Blank text starts nothing and raises no error.
    recognizeText: (recognized: string) =>
      recognized.trim() ? load(() => readText(recognized), '文本解析失败') : undefined,
    recognizeFile: (file: File) => load(() => readFile(file), '智能识别失败'),
    mapField(field: keyof DormitoryFieldMapping, header: string) {
      setSource(source && { ...source, mapping: { ...source.mapping, [field]: header } });
      // Choices were made for rows as the former mapping read them, so they do not outlive it.
      setChoices(NO_CHOICES);
    },
    // The map is copied because a changed original would be the same object to React. Picking 未匹配
    // stores an empty id as a choice; it does not remove the entry.
    chooseStudent: (rowRef: string, studentId: string) => setChoices(new Map(choices).set(rowRef, studentId)),
    commit: () =>
      save(async () => {
        const result = await commitImport(rowsToCommit(matched));
        // These are the rows as sent. `matched` itself is worked out again when the students
        // change, and would then no longer show what was done.
        setCommitted({ ...result, rows: matched });
        setFilter('ALL');
        setStep(2);
      }, '宿舍导入失败'),
    // The text and the loaded source stay; only the step goes back.
    chooseSource: () => setStep(0),
    /** Rows that were written a moment ago need nothing now. */
    correct() {
      // Source and choices are kept, so the step opens with the same list, matched against the
      // students as they are now.
      setCommitted(null);
      setStep(1);
    },
  };
}

export type DormitoryImport = ReturnType<typeof useDormitoryImport>;
