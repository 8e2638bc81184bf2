/*
 * Calls the content service for public resources, topics and public submissions. Reads go through
 * read and JSON writes through send, and both cast the answer without checking it. A change to an
 * existing resource or topic sends the row version the caller last saw and gives back the record,
 * whose rowVersion serves the next change. File uploads have a client of their own and carry their
 * details in headers, because the body is the file itself.
 */
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type {
  ContentTopic,
  EligibleResource,
  PublicResourceMetrics,
  PublicSubmission,
  TopicDraft,
} from '../contract/content.ts';
import type {
  DutyTemplateMapping,
  PublicResource,
  PublicResourceFile,
  RevisionTexts,
} from '../contract/public-resources.ts';

const CONTENT = '/api/kelvo/v1/platform/content';
const RESOURCES = `${CONTENT}/resources`;
const TOPICS = `${CONTENT}/topics`;
const SUBMISSIONS = `${CONTENT}/public-submissions`;
/** Of resources and of documents for topics. */
export const CONTENT_PAGE = 25;

const request = createDataClient('内容管理暂不可用');
/** The page itself says what went wrong. */
const upload = createDataClient('资源上传失败', () => {});

async function read<Answer>(path: string, signal?: AbortSignal): Promise<Answer> {
  return (await request(path, { signal })) as Answer;
}

async function send<Answer>(method: 'POST' | 'PATCH' | 'PUT', path: string, body: object): Promise<Answer> {
  return (await request(path, { method, body: JSON.stringify(body) })) as Answer;
}

/**
 * The least a change needs: the record and the version the caller saw. A whole PublicResource fits
 * too.
 */
type Known = Pick<PublicResource, 'id' | 'rowVersion'>;

/**
 * expectedVersion is spread last, so no field can override it. For id a1 with rowVersion 3 and the
 * step '/submit', this posts { expectedVersion: 3 } to resources/a1/submit. An empty step
 * addresses the resource itself.
 */
const change = (method: 'POST' | 'PATCH' | 'PUT', { id, rowVersion }: Known, step: string, fields: object = {}) =>
  send<PublicResource>(method, `${RESOURCES}/${id}${step}`, { ...fields, expectedVersion: rowVersion });

/** One page; without a review state of all. */
export const listPublicResources = (offset = 0, reviewState = '', signal?: AbortSignal) =>
  read<{ items: PublicResource[]; total: number }>(
    `${RESOURCES}?limit=${CONTENT_PAGE}&offset=${offset}&reviewState=${reviewState}`,
    signal,
  );

export const getPublicResourceMetrics = (days: number, signal?: AbortSignal) =>
  read<PublicResourceMetrics>(`${RESOURCES}/metrics?days=${days}`, signal);

/**
 * Takes no signal, so a caller can't cancel it and must itself ignore an answer that comes too
 * late.
 */
export const getPublicResource = (id: string) => read<PublicResource>(`${RESOURCES}/${id}`);

/**
 * A new resource has no version to expect yet, so this uses send and not change.
 */
export const createPublicResource = (title: string, category: string) =>
  send<PublicResource>('POST', RESOURCES, { title, category });

export const updatePublicResource = (resource: Known, fields: RevisionTexts) => change('PATCH', resource, '', fields);

export const createPublicResourceRevision = (resource: Known) => change('POST', resource, '/new-revision');

/** Without file and mapping the duty roster is taken away. */
export const savePublicResourceDutyTemplate = (
  resource: Known,
  fileId: string | null,
  mapping: DutyTemplateMapping | null,
) => change('PUT', resource, '/duty-template', { fileId, mapping });

export const submitPublicResource = (resource: Known) => change('POST', resource, '/submit');

/**
 * reason is sent with an approval as well as with a rejection.
 */
export const reviewPublicResource = (
  resource: Known,
  decision: 'APPROVE' | 'REJECT',
  reason: string,
  proofToken: string,
  selfReviewConfirmed: boolean,
) => change('POST', resource, '/review', { decision, reason, proofToken, selfReviewConfirmed });

export const offlinePublicResource = (resource: Known, reason: string, proofToken: string) =>
  change('POST', resource, '/offline', { reason, proofToken });

/** `alt` says what a preview shows. A failure is only thrown: the editor shows it. */
export async function uploadPublicResourceFile(
  { id, rowVersion }: Known,
  file: File,
  kind: PublicResourceFile['kind'],
  alt: string,
): Promise<PublicResource> {
  // Header values can't hold characters beyond Latin-1, so name and alt are percent-encoded:
  // '报告.pdf' goes out as %E6%8A%A5%E5%91%8A.pdf. Browsers leave file.type empty when they don't
  // know the type, and the general binary type is sent then. For a kind other than PREVIEW the
  // spread of false adds nothing, so alt is dropped. The version goes in a header, as there is no
  // JSON body for expectedVersion.
  return (await upload(`${RESOURCES}/${id}/files`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/octet-stream',
      'X-File-Name': encodeURIComponent(file.name),
      'X-File-Size': String(file.size),
      'X-File-Mime': file.type || 'application/octet-stream',
      'X-File-Kind': kind,
      'X-Resource-Version': String(rowVersion),
      ...(kind === 'PREVIEW' && { 'X-Preview-Alt': encodeURIComponent(alt), 'X-Preview-Alt-Encoding': 'percent' }),
      ...writeHeaders(),
    },
    body: file,
  })) as PublicResource;
}

/**
 * Only builds the path; whoever loads it must handle a failure, since neither client here takes
 * part.
 */
export const publicResourceFileAddress = (fileId: string) => `${CONTENT}/files/${fileId}/content`;

export const listPublicSubmissions = (signal?: AbortSignal) => read<{ items: PublicSubmission[] }>(SUBMISSIONS, signal);

/**
 * The id is escaped here, while resource and topic ids go into their paths as they are.
 */
export const getPublicSubmission = (id: string, signal?: AbortSignal) =>
  read<PublicSubmission>(`${SUBMISSIONS}/${encodeURIComponent(id)}`, signal);

export const listContentTopics = (signal?: AbortSignal) => read<{ items: ContentTopic[] }>(TOPICS, signal);

/**
 * The query string is put together by hand, so query must be escaped: 'a&b' is sent as a%26b.
 * Unescaped, the b would become a parameter of its own.
 */
export const listTopicEligibleResources = (offset = 0, query = '', signal?: AbortSignal) =>
  read<{ items: EligibleResource[]; total: number }>(
    `${TOPICS}/eligible-resources?limit=${CONTENT_PAGE}&offset=${offset}&query=${encodeURIComponent(query)}`,
    signal,
  );

type KnownTopic = Pick<ContentTopic, 'id' | 'rowVersion'>;

/**
 * Does for topics what change does for resources, with the version again spread last. fields has
 * no default, as each of the steps below sends some.
 */
const changeTopic = (method: 'POST' | 'PATCH', { id, rowVersion }: KnownTopic, step: string, fields: object) =>
  send<ContentTopic>(method, `${TOPICS}/${id}${step}`, { ...fields, expectedVersion: rowVersion });

export const createContentTopic = (title: string) => send<ContentTopic>('POST', TOPICS, { title });

export const updateContentTopic = (topic: KnownTopic, fields: TopicDraft) => changeTopic('PATCH', topic, '', fields);

export const publishContentTopic = (topic: KnownTopic, proofToken: string, selfReviewConfirmed: boolean) =>
  changeTopic('POST', topic, '/publish', { proofToken, selfReviewConfirmed });

export const offlineContentTopic = (topic: KnownTopic, proofToken: string, reason: string) =>
  changeTopic('POST', topic, '/offline', { proofToken, reason });
