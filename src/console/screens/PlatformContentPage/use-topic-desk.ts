/*
 * Holds the state behind the topic screen: the topics, the id of the open one, its draft, and the
 * documents found for it. An effect reads topics and documents together, at first and whenever
 * `changes` differs. Writes, searches and further pages all run through the same `save`, so they
 * share one busy flag and one error message. The open topic and whether it is changed are derived
 * on each render and not stored.
 */
import { useEffect, useState } from 'react';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { useLatest } from '#core/use-latest.ts';
import { listContentTopics, listTopicEligibleResources } from '../../client/content-api.ts';
import type { ContentTopic, EligibleResource, TopicDraft } from '../../contract/content.ts';

const FAILED = '专题操作失败，请稍后重试';

/**
 * Takes the draft fields only; the published ones play no part in editing.
 */
const draftOf = (topic: ContentTopic): TopicDraft => ({
  title: topic.draftTitle,
  summary: topic.draftSummary,
  position: topic.draftPosition,
  resourceIds: topic.draftResourceIds,
});
/**
 * Compares JSON text, so the order of keys matters: drafts must keep the order that `draftOf`
 * gives, as spreading an existing draft does. The order of the resource ids counts as well, so
 * moving a document is a change.
 */
const isSame = (one: TopicDraft, other: TopicDraft) => JSON.stringify(one) === JSON.stringify(other);

interface Found {
  items: EligibleResource[];
  /**
   * Counts the rows received and serves as the offset of the next page. It can exceed
   * `items.length`, because repeated rows are merged.
   */
  loaded: number;
  total: number;
  /** What was searched for, whatever is typed by now. */
  query: string;
}

/** The topics, the one that lies open, and the documents that it may take. `changes` counts what may have altered them. */
export function useTopicDesk(changes: number) {
  const [topics, setTopics] = useState<ContentTopic[]>([]);
  // Keeping the id and not the topic lets the open topic follow each refreshed list.
  const [openId, setOpenId] = useState('');
  const [draft, setDraft] = useState<TopicDraft | null>(null);
  const [found, setFound] = useState<Found>({ items: [], loaded: 0, total: 0, query: '' });
  const [titles, setTitles] = useState<Record<string, string>>({});
  const [isLoading, setLoading] = useState(true);
  const [status, setStatus] = useState('');
  const { isSaving: isBusy, message: error, setMessage: setError, save } = useSaving();

  const topic = topics.find(({ id }) => id === openId) ?? null;
  const isChanged = topic !== null && draft !== null && !isSame(draft, draftOf(topic));

  // Replaces the draft without asking, so unsaved texts must be dealt with before the call. It
  // clears the status too.
  function open(opened: ContentTopic) {
    setOpenId(opened.id);
    setDraft(draftOf(opened));
    setError('');
    setStatus('');
  }

  // With `before` the page is appended, without it the page replaces the list. If 20 rows were
  // loaded and the next 20 repeat 2 of them, there are 38 items but `loaded` is 40, so the next
  // request starts at 40.
  function showFound(page: { items: EligibleResource[]; total: number }, query: string, before?: Found) {
    const { items, total } = page;
    setTitles((known) => ({ ...known, ...Object.fromEntries(items.map(({ id, revision }) => [id, revision.title])) }));
    const newer = new Map(items.map((item) => [item.id, item]));
    // A repeated document keeps its place but takes its newer data.
    const kept = (before?.items ?? []).map((item) => newer.get(item.id) ?? item);
    const added = items.filter(({ id }) => !kept.some((item) => item.id === id));
    setFound({ items: [...kept, ...added], loaded: (before?.loaded ?? 0) + items.length, total, query });
  }

  // `isChanged` still compares with the topics from before this read, so what counts is whether
  // something was typed, not whether the stored draft has moved on.
  const showAll = useLatest((read: ContentTopic[]) => {
    setTopics(read);
    const opened = read.find(({ id }) => id === openId);
    if (opened && !isChanged) setDraft(draftOf(opened)); // what she has typed stays
  });
  const showFirst = useLatest(showFound);

  // biome-ignore lint/correctness/useExhaustiveDependencies: read again when something has changed
  useEffect(() => {
    const run = new AbortController();
    setLoading(true);
    // Both answers are needed: if either request fails, neither result is shown and the earlier
    // lists stay.
    Promise.all([listContentTopics(run.signal), listTopicEligibleResources(0, '', run.signal)])
      .then(([read, page]) => {
        // The answer may have arrived just before the abort, in which case no abort error is
        // thrown.
        if (run.signal.aborted) return;
        showAll(read.items);
        showFirst(page, '');
      })
      .catch((failure) => {
        if (!isAbortError(failure)) setError(messageOf(failure, FAILED));
      })
      .finally(() => {
        // An aborted run leaves the flag alone, as a newer run may already have set it to true.
        if (!run.signal.aborted) setLoading(false);
      });
    return () => run.abort();
  }, [changes, showAll, showFirst]);

  const write = (work: () => Promise<ContentTopic>, done: string) =>
    save(async () => {
      setStatus('');
      const written = await work();
      // A known topic is replaced where it stands; a new one goes to the front.
      setTopics((known) =>
        known.some(({ id }) => id === written.id)
          ? known.map((one) => (one.id === written.id ? written : one))
          : [written, ...known],
      );
      open(written);
      // Has to come after `open`, which clears the status.
      setStatus(done);
    }, FAILED);

  const search = (typed: string) =>
    save(async () => {
      const query = typed.trim();
      // The trimmed query is stored with its results, so that `loadMore` continues the same
      // search.
      showFound(await listTopicEligibleResources(0, query), query);
    }, FAILED);
  const loadMore = () =>
    save(
      async () => showFound(await listTopicEligibleResources(found.loaded, found.query), found.query, found),
      FAILED,
    );

  const texts = { error, status, isLoading, isBusy };
  return { topics, topic, draft, setDraft, isChanged, found, titles, ...texts, open, write, search, loadMore };
}

export type TopicDesk = ReturnType<typeof useTopicDesk>;
