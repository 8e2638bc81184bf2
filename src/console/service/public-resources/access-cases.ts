/*
 * Lists the content endpoints, keyed by method and path template, with who may call each and a
 * sample request. The bodies are put together from shared pieces, so a version, a proof or a
 * reason has the same form wherever it is sent.
 */
import { randomUUID } from 'node:crypto';
import type { AccessCases } from '#service/access-cases.ts';

const CONTENT = '/api/kelvo/v1/platform/content';
const RESOURCE = `${CONTENT}/resources/:publicResourceId`;
const TOPIC = `${CONTENT}/topics/:topicId`;

const version = { expectedVersion: 0 };
/**
 * Nobody was issued this token, so takeProof would refuse it with PROOF_EXPIRED, and a write that
 * depends on it does not go through.
 */
const proof = { ...version, proofToken: 'never given' };
/**
 * Title, category and school stage are filled; the other texts are sent too, but empty.
 */
const texts = {
  title: '值日表',
  category: 'DAILY_CLASS',
  schoolStage: 'GENERAL',
  attribution: '',
  summary: '',
  fieldSummary: '',
  usageSteps: '',
  sourceNote: '',
  usageLicense: '',
  changeNote: '',
};
const reason = '含有学生姓名';

/** No topic has this id: whoever has the right is told so. */
export const contentIds = { topicId: randomUUID() };

/**
 * Review, publishing and taking offline are for 'OPERATOR_ADMINS' and carry a proof; the other
 * cases are for 'EDITORS' and carry none. The upload names its kind and version in headers,
 * because its body is the file itself.
 */
export const contentAccess: AccessCases = {
  [`GET ${CONTENT}/resources`]: { for: 'EDITORS' },
  [`GET ${CONTENT}/resources/metrics`]: { for: 'EDITORS', query: '?days=7' },
  [`GET ${RESOURCE}`]: { for: 'EDITORS' },
  [`POST ${CONTENT}/resources`]: { for: 'EDITORS', body: { title: '值日表', category: 'DAILY_CLASS' } },
  [`PATCH ${RESOURCE}`]: { for: 'EDITORS', body: { ...version, ...texts } },
  [`POST ${RESOURCE}/submit`]: { for: 'EDITORS', body: version },
  [`POST ${RESOURCE}/new-revision`]: { for: 'EDITORS', body: version },
  [`POST ${RESOURCE}/files`]: {
    for: 'EDITORS',
    file: new Uint8Array(8),
    headers: { 'x-file-kind': 'ORIGINAL', 'x-resource-version': '0' },
  },
  [`PUT ${RESOURCE}/duty-template`]: { for: 'EDITORS', body: { ...version, fileId: null, mapping: null } },
  [`POST ${RESOURCE}/review`]: { for: 'OPERATOR_ADMINS', body: { ...proof, decision: 'REJECT', reason } },
  [`POST ${RESOURCE}/offline`]: { for: 'OPERATOR_ADMINS', body: { ...proof, reason } },
  [`GET ${CONTENT}/files/:fileId/content`]: { for: 'EDITORS' },
  [`GET ${CONTENT}/topics`]: { for: 'EDITORS' },
  [`GET ${CONTENT}/topics/eligible-resources`]: { for: 'EDITORS' },
  [`POST ${CONTENT}/topics`]: { for: 'EDITORS', body: { title: '开学准备' } },
  [`PATCH ${TOPIC}`]: {
    for: 'EDITORS',
    body: { ...version, title: '开学准备', summary: '', position: 1, resourceIds: [] },
  },
  [`POST ${TOPIC}/publish`]: { for: 'OPERATOR_ADMINS', body: { ...proof, selfReviewConfirmed: true } },
  [`POST ${TOPIC}/offline`]: { for: 'OPERATOR_ADMINS', body: { ...proof, reason } },
  [`GET ${CONTENT}/public-submissions`]: { for: 'EDITORS' },
  [`GET ${CONTENT}/public-submissions/:submissionId`]: { for: 'EDITORS' },
};
