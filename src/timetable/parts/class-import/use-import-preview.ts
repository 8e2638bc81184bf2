import { useEffect, useState } from 'react';
import type { PeriodDefinition } from '../../contract.ts';
import { type ClassTimetableImport, parseClassTimetableImport } from '../../model/class-import.ts';
import { findLessonSlotConflict } from '../../model/class-lessons.ts';

interface ImportPreview extends ClassTimetableImport {
  conflict: string | null;
}

/** What the text would bring. Null while it is empty, or still being read. */
export function useImportPreview(text: string, periods: readonly PeriodDefinition[]): ImportPreview | null {
  const [read, setRead] = useState<{ text: string; preview: ImportPreview } | null>(null);
  useEffect(() => {
    if (!text.trim()) return;
    const reading = new AbortController();
    parseClassTimetableImport(text, periods, reading.signal).then(
      (found) => {
        const preview = { ...found, conflict: findLessonSlotConflict(found.lessons, periods) };
        if (!reading.signal.aborted) setRead({ text, preview });
      },
      () => {}, // another text has taken its place
    );
    return () => reading.abort();
  }, [text, periods]);
  return text.trim() && read?.text === text ? read.preview : null;
}
