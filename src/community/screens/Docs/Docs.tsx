/*
 * Shows the manual: a header with search, a list of articles, the chosen article and links to its
 * sections. The only shared state is the place, a pair of section and article ids held by Docs.
 * The sidebar, the select box and the search results all change it through the same function, and
 * the article is looked up anew from it on each render.
 */
import { ArrowUpRight, BookOpen, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { buttonLook } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useSettingsLink } from '#shell/navigation/use-settings-link.ts';
import { type ManualItem, type ManualSection, manual, searchManual } from './manual.ts';

/**
 * Names an article by ids instead of holding it, so that an id without a match can fall back to a
 * default.
 */
interface Place {
  sectionId: string;
  itemId: string;
}

/**
 * The place lives in component state and not in the address, so a reload opens the welcome article
 * again.
 */
export default function Docs() {
  const [{ sectionId, itemId }, setPlace] = useState<Place>({ sectionId: 'get-started', itemId: 'welcome' });
  // An unknown section falls back to the first one, and an unknown article to the first of its
  // section, so there is something to show even if the starting ids are renamed in the manual.
  const section = manual.find(({ id }) => id === sectionId) ?? manual[0];
  const item = section.items.find(({ id }) => id === itemId) ?? section.items[0];

  // The way by which every control changes the article; setting the place directly would skip the
  // scrolling.
  function show(place: Place) {
    setPlace(place);
    // Changing state is no navigation, so the window would otherwise keep its position and open
    // the new article somewhere in its middle.
    window.scrollTo({ top: 0 });
  }

  // --manual-head is the top bar plus the 56px of the manual's own header (h-14). The sticky
  // columns and the scroll margin of the headings use it, so a new header height must be changed
  // in both places. The key on Article mounts it afresh for each article, so no state inside its
  // content carries over to the next.
  return (
    <div className="[--manual-head:calc(var(--top-bar)+56px)]">
      <ManualHeader onChoose={show} />
      <div className="grid gap-x-10 md:grid-cols-[180px_minmax(0,1fr)] xl:grid-cols-[200px_minmax(0,1fr)_180px]">
        <ArticleNavigation current={item} onChoose={show} />
        <Select
          aria-label="选择文章"
          value={item.id}
          onChange={({ target }) => {
            // An option carries only the article's id, so its section has to be searched for. The
            // first section with that id wins, which is why article ids must be unique across the
            // whole manual and not just within a section.
            const chosen = manual.find(({ items }) => items.some(({ id }) => id === target.value));
            if (chosen) show({ sectionId: chosen.id, itemId: target.value });
          }}
          className="mx-4 mt-4 md:hidden"
        >
          {manual.map(({ id, title, items }) => (
            <optgroup key={id} label={title}>
              {items.map((article) => (
                <option key={article.id} value={article.id}>
                  {article.title}
                </option>
              ))}
            </optgroup>
          ))}
        </Select>
        <Article key={item.id} section={section} item={item} />
        <nav aria-label="页面导航" className="sticky top-(--manual-head) hidden self-start pt-8 xl:block">
          <h2 className="font-semibold text-ink text-small">页面导航</h2>
          <ul className="mt-2 border-line border-l">
            {item.toc.map(({ id, title }) => (
              <li key={id}>
                <a href={`#${id}`} className="block py-1 pl-3 text-ink-2 text-small hover:text-primary">
                  {title}
                </a>
              </li>
            ))}
          </ul>
        </nav>
      </div>
    </div>
  );
}

/**
 * Keeps the search text to itself and passes up only the chosen place. The search box is hidden on
 * narrow screens, where the select box serves to choose an article.
 */
function ManualHeader({ onChoose }: { onChoose: (place: Place) => void }) {
  const [text, setText] = useState('');
  // Computed from the text on each render, so the results can't lag behind what is typed and need
  // no state of their own.
  const results = searchManual(text);
  return (
    <header className="sticky top-(--top-bar) z-10 -mx-6 -mt-6 flex h-14 items-center gap-4 border-line border-b bg-canvas px-6 max-md:mx-0 max-md:mt-0 max-md:px-4">
      <Link to="/" className="flex shrink-0 items-center gap-2 font-semibold text-ink">
        <span className="grid size-7 place-items-center rounded-control bg-primary-soft text-primary">
          <BookOpen />
        </span>
        Kelvo 使用手册
      </Link>
      <StatusBadge className="max-sm:hidden">Wiki 文档</StatusBadge>
      <div className="relative mx-auto hidden w-full max-w-80 md:block">
        <SearchBox value={text} onChange={setText} placeholder="搜索文档 ⌘K" className="w-full" />
        {results.length > 0 ? (
          <ul className="absolute inset-x-0 top-full mt-1 rounded-pop border border-line bg-raised p-1 shadow-pop">
            {results.map(({ section, item }) => (
              <li key={item.id}>
                <button
                  type="button"
                  onClick={() => {
                    // The text is emptied because the list of results hangs on it and would
                    // otherwise stay open over the chosen article.
                    setText('');
                    onChoose({ sectionId: section.id, itemId: item.id });
                  }}
                  className="w-full rounded-stamp px-2.5 py-1.5 text-left hover:bg-sunken focus-visible:-outline-offset-2"
                >
                  <span className="block text-ink">{item.title}</span>
                  <span className="block text-ink-3 text-note">{section.title}</span>
                </button>
              </li>
            ))}
          </ul>
        ) : null}
      </div>
      <div className="ml-auto flex shrink-0 items-center gap-2">
        <Link to="/" className={classNames(buttonLook('ghost'), 'max-sm:hidden')}>
          工作台
          <ArrowUpRight />
        </Link>
        <Link {...useSettingsLink()} className={buttonLook('secondary')}>
          系统设置
        </Link>
      </div>
    </header>
  );
}

/**
 * The current article is recognised by object identity, not by id. This works because Docs takes
 * `current` out of the same `manual` that is listed here; a copied item would never be
 * highlighted.
 */
function ArticleNavigation({ current, onChoose }: { current: ManualItem; onChoose: (place: Place) => void }) {
  // Shown from the md breakpoint upwards, exactly where the select box in Docs disappears, so one
  // of the two is there at each width.
  return (
    <nav aria-label="文章" className="sticky top-(--manual-head) hidden self-start pt-8 md:block">
      {manual.map(({ id: sectionId, title, icon: Icon, items }) => (
        <section key={sectionId} className="mb-5">
          <h2 className="flex items-center gap-2 font-semibold text-ink text-small">
            <Icon className="text-primary" />
            {title}
          </h2>
          <ul className="mt-1">
            {items.map((item) => (
              <li key={item.id}>
                <button
                  type="button"
                  aria-current={item === current ? 'page' : undefined}
                  onClick={() => onChoose({ sectionId, itemId: item.id })}
                  className={classNames(
                    'w-full rounded-control py-1.5 pr-2 pl-6 text-left text-small transition-colors',
                    item === current ? 'bg-primary-soft font-semibold text-primary' : 'text-ink-2 hover:bg-sunken',
                  )}
                >
                  {item.title}
                </button>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </nav>
  );
}

/**
 * The ids of the table of contents become the ids of the headings, which are the targets of the
 * page navigation in Docs. The scroll margin keeps a heading that was jumped to clear of the
 * sticky header, with 16px to spare.
 */
function Article({ section, item }: { section: ManualSection; item: ManualItem }) {
  return (
    <article className="min-w-0 max-w-180 pt-8 max-md:px-4 max-md:pt-5">
      <p className="flex items-center gap-1 text-ink-3 text-note">
        {section.title}
        <ChevronRight aria-hidden="true" className="size-3.5" />
        {item.title}
      </p>
      <h1 className="mt-2 font-semibold text-ink text-page">{item.title}</h1>
      <p className="mt-1 text-ink-2">{item.summary}</p>
      {item.toc.map(({ id, title, content }) => (
        <section key={id} className="mt-8 flex flex-col gap-3 text-ink-2 leading-7">
          <h2 id={id} className="scroll-mt-[calc(var(--manual-head)+16px)] font-semibold text-dialog text-ink">
            {title}
          </h2>
          {content}
        </section>
      ))}
    </article>
  );
}
