/*
 * Takes a score import through its steps on the grades service. Creating a batch comes first,
 * since every other call needs its id in the path. Rows are then staged, prechecked and committed
 * under that id, and answers are checked against the contract's schemas before callers get them.
 */
import { readAnswer } from '#core/request/read-answer.ts';
import { madeRecord } from '../contract/exams.ts';
import {
  type ScoreImportMapping,
  type StagedScoreRow,
  scoreImportCommit,
  scoreImportPrecheck,
  scoreImportRowResults,
} from '../contract/score-import.ts';
import { gradesRequest, gradesRequestQuietly, segment, withKey } from './request.ts';

// Each step may be repeated with its key: the service does it once.

const pathOf = (batchId: string) => `/imports/${segment(batchId)}`;

/** Answers the id of the batch. */
export async function createScoreImportBatch(
  examId: string,
  sourceFilename: string,
  sourceFingerprint: string,
  mapping?: ScoreImportMapping,
  idempotencyKey?: string,
): Promise<string> {
  const answer = await gradesRequest(`/exams/${segment(examId)}/imports`, {
    method: 'POST',
    headers: withKey(idempotencyKey),
    body: JSON.stringify({ sourceFilename, sourceFingerprint, mapping: mapping ?? {} }),
  });
  // The schema refuses an empty id, which would leave the later steps without a batch to name.
  return readAnswer(madeRecord, answer, '导入批次已创建，但未返回批次标识').id;
}

/** The wizard shows a failure itself. */
export async function stageScoreImportRows(
  batchId: string,
  rows: readonly StagedScoreRow[],
  idempotencyKey?: string,
): Promise<void> {
  // PUT sends the rows as one body; a failure still rejects, so the caller has to catch it.
  await gradesRequestQuietly(`${pathOf(batchId)}/rows`, {
    method: 'PUT',
    headers: withKey(idempotencyKey),
    body: JSON.stringify({ rows }),
  });
}

export async function precheckScoreImport(batchId: string, idempotencyKey?: string) {
  const init = { method: 'POST', headers: withKey(idempotencyKey) };
  return readAnswer(scoreImportPrecheck, await gradesRequest(`${pathOf(batchId)}/precheck`, init), '预检结果无效');
}

/**
 * The schema falls back to an empty list when the answer can't be read, so no rows doesn't prove
 * that none were staged. A failed request still rejects.
 */
export async function listScoreImportRowResults(batchId: string) {
  return readAnswer(scoreImportRowResults, await gradesRequest(`${pathOf(batchId)}/rows`), '');
}

export async function commitScoreImport(batchId: string, idempotencyKey?: string) {
  const init = { method: 'POST', headers: withKey(idempotencyKey) };
  return readAnswer(scoreImportCommit, await gradesRequest(`${pathOf(batchId)}/commit`, init), '导入结果无效');
}
