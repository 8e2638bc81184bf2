/*
 * Lets the teacher add to and remove from a list of short texts that is stored elsewhere. A change
 * travels as a function from the stored list to the new one: NewEntry or a remove button makes it,
 * useEntries runs it through `save`, and StoredEntries.change applies it to what is stored. The
 * shown entries come back from useEntries, which puts a refused result in place of the stored
 * list. Rows appear as lines or as wrapped names, with the same handlers behind both.
 */
import { X } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { LimitedInput } from '#core/kit/LimitedField.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { usePassingText } from '../../../parts/use-passing-text.ts';
import { SettingsSection } from '../SettingsSection.tsx';

const SAVED_MS = 2_000;

/** A list of the teacher's own texts, as one of her preferences keeps it. */
export interface StoredEntries {
  /**
   * The texts must differ from one another: each serves as its row's React key, and removal goes
   * by the text itself.
   */
  entries: readonly string[];
  loading: boolean;
  warning: string | null;
  /** Does one thing to the list as it is stored by then; false when that was refused. */
  change: (make: (stored: readonly string[]) => string[]) => Promise<boolean>;
}

interface EntryListSectionProps {
  id: string;
  title: string;
  description: string;
  list: StoredEntries;
  /** How long an entry and the list may be. */
  longest: number;
  /**
   * At this count the field and the add button are disabled; removing an entry opens them again.
   */
  most: number;
  placeholder: string;
  /** Said of a text that is longer; without it none can be typed. */
  tooLong?: string;
  empty?: string;
  /** Names the cross of an entry. */
  removeLabel: (entry: string, index: number) => string;
  /**
   * An entry for which this is true gets no remove handler.
   */
  isFixed?: (entry: string) => boolean;
  /** What is done to a new text besides trimming. */
  tidy?: (text: string) => string;
  /** For whole sentences: one below the other. */
  inLines?: boolean;
}

export function EntryListSection(props: EntryListSectionProps) {
  const { id, title, description, list, empty, removeLabel, isFixed, inLines = false } = props;
  // These entries, not list.entries, are what the rows and NewEntry's limit and duplicate tests
  // work with, so a refused addition counts there too.
  const { entries, isSaving, status, change } = useEntries(list);
  const rows = useRef<HTMLUListElement>(null);
  const remove = (entry: string) =>
    isFixed?.(entry)
      ? undefined
      : () => {
          // Has to come before the change: the pressed cross is still in the list and focused, so
          // its neighbour can be found. Once its row is gone there is nothing to start from.
          focusNeighbour(rows.current);
          // Filters the list as stored at that moment, not the one on screen, so entries added
          // elsewhere meanwhile survive.
          void change((stored) => stored.filter((one) => one !== entry));
        };

  return (
    <SettingsSection
      id={id}
      title={title}
      description={description}
      actions={
        <p role="status" className="text-good text-small">
          {status}
        </p>
      }
    >
      {list.loading ? (
        <Waiting>加载中…</Waiting>
      ) : (
        <>
          <NewEntry {...props} entries={entries} isSaving={isSaving} onAdd={change} />
          {entries.length === 0 ? (
            <p className="mt-3 text-ink-3 text-small">{empty}</p>
          ) : (
            <ul ref={rows} className={inLines ? 'mt-2 divide-y divide-line' : 'mt-3 flex flex-wrap gap-1.5'}>
              {entries.map((entry, index) => (
                <li key={entry} className={inLines ? 'flex items-center gap-2 py-1' : 'max-w-full'}>
                  {inLines ? (
                    <>
                      <span title={entry} className="min-w-0 flex-1 truncate text-ink">
                        {entry}
                      </span>
                      <IconButton
                        once
                        label={removeLabel(entry, index)}
                        data-tooltip={undefined}
                        size="icon-sm"
                        paused={isSaving}
                        onClick={remove(entry)}
                      >
                        <X />
                      </IconButton>
                    </>
                  ) : (
                    <EnteredName
                      name={entry}
                      removeLabel={removeLabel(entry, index)}
                      disabled={isSaving}
                      onRemove={remove(entry)}
                    />
                  )}
                </li>
              ))}
            </ul>
          )}
        </>
      )}
      {list.warning ? (
        <p role="alert" className="mt-2 text-bad text-small">
          {list.warning}
        </p>
      ) : null}
    </SettingsSection>
  );
}

/** Whoever removes entries by keyboard goes on with the next one. */
function focusNeighbour(list: HTMLElement | null) {
  // Collected in document order, which is the order of the entries; after a fixed entry without a
  // button, the next one that has a button follows directly.
  const crosses = [...(list?.querySelectorAll('button') ?? [])];
  const at = crosses.indexOf(document.activeElement as HTMLButtonElement);
  // Prefers the next cross and falls back to the one before. With three crosses and focus on the
  // last, `at` is 2, crosses[3] is undefined and crosses[1] gets the focus. With a single cross
  // both are undefined and nothing moves; the same holds when the focus is outside the list and
  // `at` is -1.
  if (at >= 0) (crosses[at + 1] ?? crosses[at - 1])?.focus();
}

/** A refused change stays in sight until the next one, which begins with what is stored. */
function useEntries(list: StoredEntries) {
  const [refused, setRefused] = useState<readonly string[] | null>(null);
  const { isSaving, save } = useSaving();
  const [status, setStatus] = usePassingText(SAVED_MS);
  // Null means nothing was refused. An empty refused list is not null, so removing the last entry
  // without success still shows an empty list.
  const entries = refused ?? list.entries;

  const change = (make: (stored: readonly string[]) => string[]) =>
    save(async () => {
      setStatus('');
      const isKept = await list.change(make);
      // On refusal the change is replayed on the shown entries for display alone. With A stored, a
      // refused B shows A, B; a refused C after it shows A, B, C. If C is kept instead, `refused`
      // becomes null and list.entries is shown again, so B disappears.
      setRefused(isKept ? null : make(entries));
      setStatus(isKept ? '已保存' : '');
    });

  return { entries, isSaving, status, change };
}

function NewEntry({
  entries,
  isSaving,
  onAdd,
  longest,
  most,
  placeholder,
  tooLong,
  tidy = (entry) => entry,
}: EntryListSectionProps & {
  entries: readonly string[];
  isSaving: boolean;
  onAdd: (make: (stored: readonly string[]) => string[]) => void;
}) {
  const [text, setText] = useState('');
  const [refusal, setRefusal] = useState('');
  const isFull = entries.length >= most;

  function add() {
    // tidy gets the trimmed text and may shorten it further, hence the tests below look at its
    // result and not at what was typed.
    const entry = tidy(text.trim());
    // Returns without a word and leaves the text in the field, for instance when it is already in
    // the list.
    if (!entry || isFull || isSaving || entries.includes(entry)) return;
    // Too long a text also stays in the field, to be shortened there. A text of exactly `longest`
    // passes.
    if (entry.length > longest) return setRefusal(tooLong ?? '');
    // Cleared before the save has finished, so the next text can be typed at once. Nothing is lost
    // on refusal, since useEntries keeps the entry in the shown list.
    setText('');
    setRefusal('');
    // Looks for the entry again, because the stored list may hold it although the shown one did
    // not. The copy is there because a readonly list cannot be returned as string[].
    onAdd((stored) => (stored.includes(entry) ? [...stored] : [...stored, entry]));
  }

  const field = {
    value: text,
    maxLength: longest,
    placeholder,
    'aria-label': placeholder,
    // Not while one is saved: that would take the focus from who types the next.
    disabled: isFull,
  };
  return (
    <form
      className="flex flex-wrap items-start gap-2"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        add();
      }}
    >
      {tooLong ? (
        <LimitedInput {...field} quiet onValueChange={setText} className="flex-1" />
      ) : (
        <TextInput {...field} onChange={({ target }) => setText(target.value)} className="flex-1" />
      )}
      <Button type="submit" variant="secondary" disabled={isSaving || isFull || !text.trim()}>
        {isSaving ? <Spinner /> : null}
        添加
      </Button>
      {refusal ? (
        <p role="alert" className="w-full text-bad text-small">
          {refusal}
        </p>
      ) : null}
    </form>
  );
}

/** While something is read. */
export function Waiting({ children }: { children: string }) {
  return (
    <p role="status" className="flex items-center gap-2 py-2 text-ink-3 text-small">
      <Spinner />
      {children}
    </p>
  );
}
