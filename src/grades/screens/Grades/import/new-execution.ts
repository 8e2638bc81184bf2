/*
 * Builds the record that the import of one subject works through, from the dialog's choices, the
 * subject's plan and the name and digest of the source. The key and the exam code are random, so a
 * retry has to be given the same record again: a second call for the same subject would carry
 * other keys and make another exam.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import { sha256 } from '#roster/model/import/sha256.ts';
import type { ParsedWorkbook } from '#roster/model/import/tabular-sheet.ts';
import { IMPORTED_EXAM } from '../../../contract/exams.ts';
import { subjectCodeOf } from '../../../model/grade-subjects.ts';
import { toStagedScoreRow } from '../../../model/score-sheet/score-rows.ts';
import type { ImportChoices } from './import-choices.ts';
import type { SubjectImportPlan } from './read-subject-plans.ts';
import type { ScoreImportExecution } from './run-score-import.ts';

export type ImportedSource = Pick<ParsedWorkbook, 'fileName' | 'fingerprint'>;

/** The import of one subject before its first step. Without an exam it begins by making one. */
export function newExecution(
  { form, source, sheetName, mapping }: ImportChoices,
  { subjectName, scoreColumn, fullScore, importable, skipped }: SubjectImportPlan,
  { fileName, fingerprint }: ImportedSource,
  examId = '',
): ScoreImportExecution {
  // The subject is part of both the file name and the digest, so two subjects of one workbook
  // differ in both. The class is that of the first importable row, and undefined when there is
  // none.
  return {
    key: randomUuidV4(),
    input: {
      code: `${IMPORTED_EXAM}${randomUuidV4()}`,
      title: form.title.trim(),
      academicYear: form.academicYear.trim(),
      termName: form.termName.trim(),
      occurredOn: form.occurredOn,
      subjectCode: subjectCodeOf(subjectName),
      subjectName,
      fullScore,
      classGroupId: importable[0]?.classGroupId,
    },
    examId,
    batchId: '',
    staged: 0,
    sourceFilename: `${fileName} · ${subjectName}`,
    sourceFingerprint: sha256(`${fingerprint}\n${subjectName}`),
    mapping: {
      source,
      sheet: sheetName,
      subjectName,
      columns: { ...mapping, score: scoreColumn },
      required: ['studentNo', 'name', 'score'],
      nullPolicy: { score: 'MISSING', className: 'fallbackClass' },
      skippedRowNumbers: skipped,
    },
    rows: importable.map(toStagedScoreRow),
  };
}
