/*
 * Lets the user pick a school from a searchable list or type its name by hand; `isCustomSchool` in
 * the draft decides which of the two is drawn. The draft belongs to the parent, and each choice
 * hands back a new one. The search keeps two texts: what stands in the box, and the keyword that
 * follows it after a pause and is sent. A result closes the popover and goes into the draft, and
 * the arrow keys move the focus between box and results.
 */
import { useQuery } from '@tanstack/react-query';
import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { arrowTarget } from '#core/kit/arrow-keys.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Field } from '#core/kit/Field.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { Popover } from '#core/kit/Popover.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { searchSchools } from '#school/client/organization-api.ts';
import { LONGEST_NAME, type Region, type SchoolLookupRow } from '#school/contract.ts';
import { customSchoolTyped, type OrganizationDraft, schoolChosen } from '../../../model/new-organization.ts';

/**
 * Counted after trimming, so spaces don't help to reach it.
 */
const SHORTEST_SEARCH = 2;
/**
 * How long the typing has to rest before the keyword follows.
 */
const PAUSE_MS = 300;

/** A school that is known already, or one typed by hand. */
export function SchoolField({
  draft,
  disabled,
  onChange,
}: {
  /**
   * The search is made within a province, so the parent has to have one before it draws this
   * field.
   */
  draft: OrganizationDraft & { province: Region };
  disabled: boolean;
  onChange: (draft: OrganizationDraft) => void;
}) {
  const { province, city, school, isCustomSchool, customSchoolName } = draft;
  // A text button that moves the draft to a given next state. It serves the switch to typing by
  // hand, the way back, and searching anew.
  const link = (label: string, next: OrganizationDraft) => (
    <Button
      variant="ghost"
      size="sm"
      disabled={disabled}
      className="-ml-2.5 self-start text-primary!"
      onClick={() => onChange(next)}
    >
      {label}
    </Button>
  );
  // Going back to the search also empties the typed name, so that it isn't left in the draft
  // beside a school chosen later.
  if (isCustomSchool) {
    return (
      <div className="flex flex-col gap-1">
        <Field label="学校">
          <TextInput
            autoFocus
            value={customSchoolName}
            maxLength={LONGEST_NAME}
            disabled={disabled}
            placeholder="输入学校名称"
            onChange={({ target }) => onChange(customSchoolTyped(draft, target.value))}
          />
        </Field>
        {link('从学校库中选择', { ...draft, isCustomSchool: false, customSchoolName: '' })}
      </div>
    );
  }
  return (
    <div className="flex flex-col gap-1">
      <span className="text-small">学校</span>
      <Popover
        label="搜索学校"
        className="w-(--anchor-width)"
        trigger={
          <Button variant="secondary" disabled={disabled}>
            <span className={classNames('flex-1 truncate text-left', !school && 'text-ink-3')}>
              {school?.name ?? '搜索学校（输入 2 个字以上）'}
            </span>
            <ChevronDown aria-hidden="true" className="text-ink-2" />
          </Button>
        }
      >
        {(close) => (
          <SchoolSearch
            province={province.name}
            city={city?.name}
            onChoose={(chosen) => {
              close();
              onChange(schoolChosen(draft, chosen));
            }}
          />
        )}
      </Popover>
      {school
        ? link('重新搜索学校', { ...draft, school: null })
        : link('找不到学校？手动输入', { ...draft, isCustomSchool: true })}
    </div>
  );
}

function SchoolSearch({
  province,
  city,
  onChoose,
}: {
  province: string;
  city: string | undefined;
  onChoose: (school: SchoolLookupRow) => void;
}) {
  // The text changes with every key, while the keyword lags behind and is what the query is keyed
  // by.
  const [text, setText] = useState('');
  const [keyword, setKeyword] = useState('');
  const isLongEnough = text.trim().length >= SHORTEST_SEARCH;
  // Each change of the text cancels the timer before it, so typing five letters quickly sends one
  // search, not five.
  useEffect(() => {
    const timer = setTimeout(() => setKeyword(text.trim()), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);
  // Both the text and the keyword have to be long enough: the keyword may still be an old, longer
  // one after the box was cleared. The former results stay as a placeholder while a new key loads,
  // so the list doesn't flicker.
  const search = useQuery({
    queryKey: ['schools', province, city, keyword],
    queryFn: ({ signal }) => searchSchools({ province, city, keyword }, signal),
    enabled: isLongEnough && keyword.length >= SHORTEST_SEARCH,
    placeholderData: (found) => found,
  });
  // Text that is too short hides the results at once, without waiting for the keyword to follow.
  const schools = (isLongEnough && search.data) || [];
  // The pause counts as searching too. If 青禾 was searched and 青禾实 is typed, the two differ until
  // the timer fires, and then the fetch takes over. Without this the first search would show that
  // nothing was found before it had even been sent.
  const isSearching = search.isFetching || (isLongEnough && keyword !== text.trim());

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys lead through the controls in it
    <div onKeyDown={moveFocus}>
      <SearchBox value={text} onChange={setText} placeholder="输入学校名称搜索..." className="w-full" />
      <div aria-live="polite" className="pt-2">
        {isSearching ? <p className="px-2 py-1 text-small">搜索中…</p> : null}
        {isSearching || isLongEnough ? null : <p className="px-2 py-1 text-small">请输入至少 2 个字</p>}
        {!isSearching && isLongEnough && schools.length === 0 ? (
          <p className="px-2 py-1 text-small">未找到匹配学校</p>
        ) : null}
      </div>
      <ul className="max-h-60 overflow-y-auto">
        {schools.map((school) => (
          <li key={[school.name, school.city, school.district].join()}>
            <button
              type="button"
              onClick={() => onChoose(school)}
              className="block w-full rounded-stamp px-2 py-1.5 text-left text-body text-ink hover:bg-sunken focus-visible:-outline-offset-2"
            >
              {school.name}
              <span className="block text-ink-3 text-note">
                {school.city} {school.district} · {school.type}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * Arrow keys pressed during composition belong to the input method, which uses them to pick a
 * candidate.
 */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  if (!event.key.startsWith('Arrow') || isComposing(event)) return;
  // Read anew at each key press because the results change; the controls come in document order,
  // with the search box ahead of the results.
  const controls = [...event.currentTarget.querySelectorAll<HTMLElement>('input, button')];
  const target = arrowTarget(event.key, controls.indexOf(document.activeElement as HTMLElement), controls.length);
  // Left and right are left alone, as they move the caret in the search box.
  if (target === null || /Left|Right/.test(event.key)) return;
  // Keeps the browser from also scrolling the list or moving the caret.
  event.preventDefault();
  controls[target]?.focus();
}
