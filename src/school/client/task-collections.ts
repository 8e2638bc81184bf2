/*
 * Lists, reads, creates and extends task collections through one client. Answers pass through the
 * contract's readers before a caller gets them. Every change to an existing collection runs
 * through `change`, which adds the expected version, and then `post`, which returns the updated
 * collection. Successive changes should therefore use the version from the last result and not the
 * one first read.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/request/data-client.ts';
import {
  type CollectionTransition,
  type NewTaskCollection,
  readTaskCollection,
  readTaskCollections,
  type TaskCollection,
  type TaskCollectionDetail,
  type TaskCollectionKind,
  type TaskCollectionPhase,
} from '../contract/task-collections.ts';
import { readAllPages } from './all-pages.ts';

const COLLECTIONS = '/api/kelvo/v1/task-collections';
const request = createDataClient('项目服务暂不可用，请稍后重试。');

/** Each write answers with the whole as it is then. */
async function post(path: string, purpose: string, body: object): Promise<TaskCollectionDetail> {
  // The key is new for each call, so calling again after a failure counts as another request and
  // not as a repeat of the first.
  const headers = { 'Idempotency-Key': `${purpose}:${randomUuidV4()}` };
  return readTaskCollection(await request(COLLECTIONS + path, { method: 'POST', headers, body: JSON.stringify(body) }));
}

/**
 * The callback gets each page's query text and puts it last, after the optional filter: kind
 * `ACTIVITY` gives `?kind=ACTIVITY&` followed by the page part. Without a kind no filter is sent.
 */
export const listTaskCollections = (kind?: TaskCollectionKind, signal?: AbortSignal): Promise<TaskCollection[]> =>
  readAllPages(100, async (page) =>
    readTaskCollections(await request(`${COLLECTIONS}?${kind ? `kind=${kind}&` : ''}${page}`, { signal })),
  );

/**
 * Competitions come before activities whichever answer arrives first, because Promise.all keeps
 * the order of its input. One failing list fails both.
 */
export const listCompetitionsAndActivities = async (signal?: AbortSignal): Promise<TaskCollection[]> =>
  (await Promise.all([listTaskCollections('COMPETITION', signal), listTaskCollections('ACTIVITY', signal)])).flat();

export const getTaskCollection = async (id: string, signal?: AbortSignal) =>
  readTaskCollection(await request(`${COLLECTIONS}/${id}`, { signal }));

export const createTaskCollection = (collection: NewTaskCollection) => post('', 'task-collection-create', collection);

type Versioned = Pick<TaskCollectionDetail, 'id' | 'version'>;

/**
 * `body` is spread last, so it must not carry an `expectedVersion` of its own, which would replace
 * the one read from the collection.
 */
const change = ({ id, version }: Versioned, part: string, purpose: string, body: object) =>
  post(`/${id}/${part}`, purpose, { expectedVersion: version, ...body });

export const transitionTaskCollection = (collection: Versioned, transition: CollectionTransition) =>
  change(collection, 'transition', 'task-collection-transition', transition);

export const addTaskParticipant = (collection: Versioned, studentId: string) =>
  change(collection, 'participants', 'task-participant', { studentId, role: 'MEMBER' });

export const appendTaskRecord = (collection: Versioned, phase: TaskCollectionPhase, content: string) =>
  change(collection, 'records', 'task-record', { phase, content });

export const appendTaskDocument = (collection: Versioned, title: string) =>
  change(collection, 'documents', 'task-document', { title, kind: 'DOCUMENT' });

export const appendTaskOutcome = (collection: Versioned, title: string) =>
  change(collection, 'outcomes', 'task-outcome', { title, kind: 'OUTCOME' });
