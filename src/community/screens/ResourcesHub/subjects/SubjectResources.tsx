/*
 * Lets a teacher choose a school subject, browse its resources, open one in a dialog and mark
 * favourites. The chosen subject and the opened resource are plain component state, so they start
 * afresh on each mount, while favourites go through a browser store. Cards hold no state of their
 * own: they report clicks upwards, and the new state comes back to them as props. Favourites are
 * matched by resource id, not by object.
 */
import { BookOpen, Check, Plus } from 'lucide-react';
import { useState } from 'react';
import { browserStore, useBrowserStore } from '#core/browser-store.ts';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import {
  type ResourceSubject,
  readFavourites,
  resourceSubjects,
  resourcesOf,
  type SubjectResource,
  withFavouriteToggled,
} from '../../../model/subject-resources.ts';
import { cardGrid, gridCell } from '../ResourceCard.tsx';
import { SubjectResourceDialog } from './SubjectResourceDialog.tsx';

/**
 * Made once for the module, so each render subscribes to the same store. Changing the key would
 * leave favourites saved under the old one unread.
 */
const favouritesStore = browserStore('kelvo.resources.subject.saved.v1', readFavourites);

const TIPS = [
  ['备课前', '选一个资源快速改成自己的版本。'],
  ['课堂中', '投屏、点名或让学生直接参与。'],
  ['课后', '把完成结果接到作业和班级动态。'],
] as const;

export function SubjectResources() {
  // The initial value decides which chip is pressed at first. The type ties it to ResourceSubject,
  // so renaming that subject in the model shows up here as a type error.
  const [subject, setSubject] = useState<ResourceSubject>('地理');
  // Holds the whole resource rather than its id, since the dialog needs title and description as
  // well. Null means closed.
  const [opened, setOpened] = useState<SubjectResource | null>(null);
  // One call here serves all cards. Calling the hook in each card would give each its own unkept
  // list, and the cards could then disagree.
  const { favourites, toggle } = useFavourites();
  // Worked out anew from the subject on each render, so list and count cannot drift apart. A
  // subject without resources gets the panel in place of the grid.
  const resources = resourcesOf(subject);
  return (
    <Sheet>
      <SheetHead title="学科资源" description="从学科场景出发，把常用的课堂互动、早读和复习素材放在一个入口里。">
        <StatusBadge>资源会保存在当前浏览器</StatusBadge>
      </SheetHead>
      <SheetPart>
        <section aria-label="学科筛选">
          <p className="text-small">
            选择学科 <span className="text-ink-3 text-note">{resourceSubjects.length} 个</span>
          </p>
          <div className="mt-2 flex flex-wrap gap-2">
            {resourceSubjects.map(({ name, note }) => (
              <Chip key={name} pressed={name === subject} onClick={() => setSubject(name)}>
                {name}
                <span className="font-normal text-note max-sm:hidden">{note}</span>
              </Chip>
            ))}
          </div>
          <p className="mt-3 text-ink-3 text-note">
            使用建议：课前选一项快速资源，课后把完成结果留在班级作业或通知里。
          </p>
        </section>
      </SheetPart>
      <SheetPart className="flex flex-wrap items-center gap-x-2 gap-y-1 py-2.5 text-small">
        当前学科 <Tag>{subject}</Tag> {resources.length} 项资源
        <span className="ml-auto text-ink-3 text-note">先试用，再加入常用</span>
      </SheetPart>
      {resources.length === 0 ? (
        <SheetPart>
          <StatusPanel compact title="这个学科的资源正在整理中，可以先把其他学科的资源加入常用。" />
        </SheetPart>
      ) : (
        <div className={cardGrid}>
          {resources.map((resource) => (
            <SubjectCard
              key={resource.id}
              resource={resource}
              isFavourite={favourites.includes(resource.id)}
              onToggle={() => toggle(resource.id)}
              onOpen={() => setOpened(resource)}
            />
          ))}
        </div>
      )}
      <SheetPart className="grid gap-x-6 gap-y-2 text-note sm:grid-cols-3">
        {TIPS.map(([when, tip]) => (
          <p key={when}>
            <span className="mr-2 font-semibold text-ink">{when}</span>
            {tip}
          </p>
        ))}
      </SheetPart>
      <SubjectResourceDialog resource={opened} onClose={() => setOpened(null)} />
    </Sheet>
  );
}

/** On screen a change counts even where the browser keeps nothing. */
function useFavourites() {
  const stored = useBrowserStore(favouritesStore);
  // Null while the store is in step with the screen. After a change that the browser did not keep,
  // it holds the full list and hides the stored one.
  const [unkept, setUnkept] = useState<string[] | null>(null);
  const favourites = unkept ?? stored;
  return {
    favourites,
    toggle(id: string) {
      // The new list starts from what is on screen, not from what is stored, so earlier unkept
      // changes go along with the next write that succeeds. Say a is stored and adding b fails:
      // unkept holds a and b. Adding c then tries to write a, b and c.
      const isKept = favouritesStore.change(() => withFavouriteToggled(favourites, id));
      // A kept change drops the local list, and the stored one shows again. A failed one puts the
      // same toggled list into state, so the button still answers the click.
      setUnkept(isKept ? null : withFavouriteToggled(favourites, id));
    },
  };
}

function SubjectCard({
  resource: { title, description, tags, action, isFeatured },
  isFavourite,
  onToggle,
  onOpen,
}: {
  resource: SubjectResource;
  isFavourite: boolean;
  onToggle: () => void;
  onOpen: () => void;
}) {
  // A featured card spans two grid columns from the sm breakpoint up. The buttons sit at the
  // bottom through mt-auto, so they line up across cards of unequal text length in a row.
  return (
    <article aria-label={title} className={classNames(gridCell, isFeatured && 'sm:col-span-2')}>
      <h3 className="flex items-center gap-2 font-semibold text-ink">
        <BookOpen className="text-ink-3" />
        {title}
        {isFeatured ? <StatusBadge tone="success">推荐</StatusBadge> : null}
      </h3>
      <p className="mt-1 text-small">{description}</p>
      <p className="mt-2 mb-3 flex flex-wrap gap-1">
        {tags.map((tag) => (
          <Tag key={tag}>{tag}</Tag>
        ))}
      </p>
      <div className="mt-auto flex flex-wrap gap-2">
        <Button variant="secondary" size="sm" onClick={onOpen}>
          {action}
        </Button>
        <Button variant="ghost" size="sm" aria-pressed={isFavourite} onClick={onToggle}>
          {isFavourite ? <Check className="text-primary" /> : <Plus />}
          {isFavourite ? '已加入常用' : '加入常用'}
        </Button>
      </div>
    </article>
  );
}
