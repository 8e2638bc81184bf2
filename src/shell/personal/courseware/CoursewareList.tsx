/*
 * Shows the files and texts of an account as one list, of which the two tabs are mere filters over
 * a single load. Which entries are favourites is kept apart from them, as ids in a preference, and
 * the two are joined by id while rendering. `Entries` sends renewals and deletions through the
 * client; nothing is changed in the list by hand, it is read again after each success. Without a
 * loaded list, in the guest preview, the empty state stands in its place.
 */
import { useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { Loaded } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastInfo } from '#core/toasts.tsx';
import { usePreference } from '../../preferences/use-preference.ts';
import { type CoursewareFile, type CoursewareSpace, coursewareRetentionDays } from './courseware.ts';
import {
  deleteCoursewareFile,
  deleteCoursewareMessage,
  releaseCoursewareFile,
  renewCoursewareFile,
} from './courseware-client.ts';
import { type CoursewareEntry, changeFavourite, coursewareEntries } from './courseware-entries.ts';
import { FileEntry } from './FileEntry.tsx';
import { TextEntry } from './TextEntry.tsx';
import { useCourseware, useOwnerId, useReadCourseware } from './use-courseware.ts';

/**
 * The value also goes into DOM ids: `recent` gives the panel `courseware-panel-recent`, labelled
 * by `courseware-tab-recent`. A renamed tab changes both.
 */
type Tab = 'recent' | 'favorites';

export function CoursewareList() {
  const load = useCourseware();
  const { value: favourites, change: changeFavourites } = usePreference(useOwnerId(), 'personal.coursewareFavorites');
  const [tab, setTab] = useState<Tab>('recent');
  // `as const` keeps the values literal, so that `setTab` fits as the handler. Three favourites
  // give the label `收藏 (3)`, none the bare word.
  const tabs = [
    { value: 'recent' as const, label: '最近' },
    { value: 'favorites' as const, label: favourites.length > 0 ? `收藏 (${favourites.length})` : '收藏' },
  ];

  // Passed to `Loaded` as its child and called with the space once that is there. It reads `tab`
  // and `favourites` from the render around it, so a switch of tabs needs no new request.
  function entriesOf({ files, messages }: CoursewareSpace) {
    const entries = coursewareEntries(files, messages);
    // Taken from all entries, not from the shown ones: `changeFavourite` uses it to tell which
    // stored ids still exist when it must make room for another.
    const listed = new Set(entries.map(({ id }) => id));
    // Filtering the entries keeps their own order on both tabs; the order in which favourites were
    // stored plays no part here.
    const shown = tab === 'recent' ? entries : entries.filter(({ id }) => favourites.includes(id));
    return (
      <Entries
        entries={shown}
        favourites={favourites}
        onFavourite={(id, isFavourite) =>
          void changeFavourites((stored) => changeFavourite(stored, id, isFavourite, listed))
        }
        empty={<NoEntries tab={tab} />}
      />
    );
  }

  return (
    <Sheet>
      <SheetHead title="账号空间" description="同一账号的设备共享这里的文件和文本">
        <span className="text-good text-note">自动同步</span>
      </SheetHead>
      <Tabs
        id="courseware"
        tabs={tabs}
        value={tab}
        onChange={setTab}
        ariaLabel="课件分类"
        className="px-5 max-md:px-4"
      />
      <div
        role="tabpanel"
        id={`courseware-panel-${tab}`}
        aria-labelledby={`courseware-tab-${tab}`}
        className="[&>[role=alert]]:m-4"
      >
        {isGuestPreview() ? (
          <NoEntries tab={tab} />
        ) : (
          <Loaded
            load={load}
            name="账号空间"
            compact
            skeleton={
              <div className="px-5 max-md:px-4">
                <ListSkeleton rows={5} />
              </div>
            }
          >
            {entriesOf}
          </Loaded>
        )}
      </div>
    </Sheet>
  );
}

/** The note lies in the browser in which it was written, and can't be asked whether it is still there. */
const mayDelete = ({ name, keptFor }: CoursewareFile) =>
  keptFor !== 'NOTE' || window.confirm(`“${name}”是观察日志的附件。删除后，那条记录里只剩它的名称。确定删除吗？`);

/**
 * The release comes first and must succeed: if it throws, no deletion is sent and the file stays
 * kept. If only the deletion fails, the file is left with an ordinary expiry time.
 */
async function remove({ id, keptFor }: CoursewareFile) {
  if (keptFor === 'NOTE') await releaseCoursewareFile(id);
  await deleteCoursewareFile(id);
}

/**
 * Serves guests as well as an empty tab. The days for files come from the shared constant, while
 * the 7 for texts is written out here and again in `UploadSheet`, so a change of it has to reach
 * both.
 */
function NoEntries({ tab }: { tab: Tab }) {
  return (
    <StatusPanel
      className="m-5 max-md:m-4"
      title={tab === 'favorites' ? '还没有收藏内容' : '还没有传递内容'}
      action={<p className="text-small">文件保留 {coursewareRetentionDays} 天，文本保留 7 天</p>}
    />
  );
}

function Entries({
  entries,
  favourites,
  onFavourite,
  empty,
}: {
  entries: CoursewareEntry[];
  /**
   * Ids of files and of texts alike; an id may outlive its entry.
   */
  favourites: string[];
  onFavourite: (id: string, isFavourite: boolean) => void;
  empty: React.ReactNode;
}) {
  const readCourseware = useReadCourseware();
  const { isSaving, save } = useSaving();
  // `isSaving` holds for the whole list, so this id narrows it down to the one row that shows as
  // busy.
  const [savedId, setSavedId] = useState('');

  /** Each failure has been told by the client. */
  async function change(send: () => Promise<void>, success?: string) {
    // An error ends here, so the returned promise resolves after a failure too, and `save` in
    // `changeAlone` doesn't see one. The success text and the new read are both skipped then.
    try {
      await send();
      if (success) toastInfo(success);
      readCourseware();
    } catch {
      // The list stays as it is.
    }
  }

  // For changes that mark their row as busy: renewing a file and deleting a text. Deleting a file
  // calls `change` directly, after the question in `mayDelete`, and leaves `isBusy` alone.
  const changeAlone = (id: string, send: () => Promise<void>, success?: string) =>
    save(async () => {
      // Set inside the callback, so the mark moves to another row only when `save` really runs the
      // change.
      setSavedId(id);
      await change(send, success);
    });

  // Reached after filtering, so it covers an empty space as well as a favourites tab without
  // matches.
  if (entries.length === 0) return empty;
  return (
    <ul className="divide-y divide-line">
      {entries.map((entry) => {
        // What both kinds of row take. The row knows nothing of ids here: the handler binds its
        // own, and the row passes just the wanted state.
        const common = {
          isBusy: isSaving && savedId === entry.id,
          isFavourite: favourites.includes(entry.id),
          onFavourite: (isFavourite: boolean) => onFavourite(entry.id, isFavourite),
        };
        return (
          <li key={entry.id} className="px-5 py-3 max-md:px-4">
            {entry.kind === 'file' ? (
              <FileEntry
                {...common}
                file={entry}
                onRenew={() =>
                  changeAlone(
                    entry.id,
                    () => renewCoursewareFile(entry.id),
                    `过期时间已重置为${coursewareRetentionDays}天后`,
                  )
                }
                onDelete={() => mayDelete(entry) && change(() => remove(entry))}
              />
            ) : (
              <TextEntry
                {...common}
                message={entry}
                onDelete={() => changeAlone(entry.id, () => deleteCoursewareMessage(entry.id))}
              />
            )}
          </li>
        );
      })}
    </ul>
  );
}
