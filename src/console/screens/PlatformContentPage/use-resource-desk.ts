import { useEffect, useState } from 'react';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { useNewestAnswer } from '#core/request/use-newest-answer.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { useLatest } from '#core/use-latest.ts';
import { CONTENT_PAGE, getPublicResource, listPublicResources } from '../../client/content-api.ts';
import { type PublicResource, type RevisionTexts, revisionTexts } from '../../contract/public-resources.ts';

export const FAILED = '操作失败，请稍后重试';
const SAVED_BUT_UNREAD = '操作已保存，但列表刷新失败。请重新打开内容管理查看最新状态。';

interface Place {
  offset: number;
  /** Empty for all. */
  reviewState: '' | 'PENDING_REVIEW';
}

const textNames = Object.keys(revisionTexts.shape) as (keyof RevisionTexts)[];
const textsOf = (revision: RevisionTexts) =>
  Object.fromEntries(textNames.map((name) => [name, revision[name]])) as unknown as RevisionTexts;

/** The list of the public documents and the one that lies open, with what is typed there. One write at a time. */
export function useResourceDesk() {
  const [place, setPlace] = useState<Place>({ offset: 0, reviewState: '' });
  const [list, setList] = useState<{ items: PublicResource[]; total: number }>({ items: [], total: 0 });
  const [isReading, setReading] = useState(true);
  const [resource, setResource] = useState<PublicResource | null>(null);
  const [texts, setTexts] = useState<RevisionTexts | null>(null);
  const { isSaving: isBusy, message: error, setMessage: setError, save } = useSaving();
  const asked = useNewestAnswer();

  /** The last page may have lost its last item. */
  const showList = useLatest((found: typeof list, of: Place) => {
    if (of !== place) return; // it has been left meanwhile
    setList(found);
    if (of.offset > 0 && of.offset >= found.total) setPlace({ ...of, offset: of.offset - CONTENT_PAGE });
  });

  useEffect(() => {
    const run = new AbortController();
    setReading(true);
    listPublicResources(place.offset, place.reviewState, run.signal)
      .then((found) => showList(found, place))
      .catch((failure) => {
        if (!isAbortError(failure)) setError(messageOf(failure, FAILED));
      })
      .finally(() => {
        if (!run.signal.aborted) setReading(false);
      });
    return () => run.abort();
  }, [place, showList, setError]);

  const show = useLatest((opened: PublicResource, keepsTexts = false) => {
    setResource(opened);
    // Another one may have been opened meanwhile.
    const isSame = opened.revision.id === resource?.revision.id;
    if (!(keepsTexts && isSame)) setTexts(textsOf(opened.revision));
  });

  async function open(id: string) {
    const isNewest = asked();
    try {
      const opened = await getPublicResource(id);
      if (!isNewest()) return;
      show(opened);
      setError('');
    } catch (failure) {
      setError(messageOf(failure, FAILED));
    }
  }

  const readAgain = useLatest(async (id: string, keepsTexts: boolean) => {
    showList(await listPublicResources(place.offset, place.reviewState), place);
    const isNewest = asked();
    const opened = await getPublicResource(id);
    if (isNewest()) show(opened, keepsTexts);
  });

  /**
   * Whether it was done. What comes of it is read anew, so that the form shows what is stored; `keepsTexts` is for what
   * has nothing to do with the texts, as an upload: those not saved yet stay.
   */
  const write = (work: () => Promise<{ id: string }>, { keepsTexts = false } = {}) =>
    save(async () => {
      const { id } = await work();
      await readAgain(id, keepsTexts).catch(() => setError(SAVED_BUT_UNREAD));
    }, FAILED);

  const isChanged = resource !== null && textNames.some((name) => texts?.[name] !== resource.revision[name]);
  return { place, setPlace, list, isReading, resource, texts, setTexts, isChanged, isBusy, error, open, write };
}

export type ResourceDesk = ReturnType<typeof useResourceDesk>;
