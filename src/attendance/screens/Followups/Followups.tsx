/*
 * Joins the queue, the form for a new follow-up and the panel of the selected one into a page. The
 * loaded items are filtered and sorted on each render, and the selection is derived from the
 * result, not stored as an item. From there it flows to the panel and into the address, while a
 * link's focusId, studentId and create flow the other way at the start. The form and the panel are
 * never open together.
 */
import { Plus } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { PageHeader, PageShell, PhoneActions } from '#core/kit/PageShell.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { useToday } from '#core/time/use-today.ts';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { useClassRights } from '#roster/parts/use-class-rights.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import type { StudentFollowup } from '../../contract/followups.ts';
import { compareFollowups, matchesFollowupQuery } from '../../model/followups.ts';
import { FollowupPanel } from './FollowupPanel.tsx';
import { cardId, FollowupQueue } from './FollowupQueue.tsx';
import { NewFollowupPanel } from './NewFollowupPanel.tsx';
import { useFollowups } from './use-followups.ts';

const NOTHING: StudentFollowup[] = [];

export default function Followups() {
  const [query, setQuery] = useSearchParams();
  const { load: classes, currentClass, openClass, ...page } = usePageClass();
  const followups = useFollowups(currentClass?.id);
  // Anything but an outright false counts as allowed, so undefined does not hide the form.
  const mayFollowUp = useClassRights(currentClass?.id ?? '')('FOLLOWUP_MANAGE') !== false;
  const { load, message, complain } = followups;
  const today = useToday();
  const [status, setStatus] = useState<StudentFollowup['status']>('IN_PROGRESS');
  const [search, setSearch] = useState('');

  const isAskedToCreate = query.get('create') === '1';
  const [isCreating, setCreating] = useState(isAskedToCreate);
  // The state above covers a page opened by such a link; this covers a link followed while the
  // page is already there. It runs only when the answer changes, so the form can still be closed
  // while create=1 stays in the address.
  useEffect(() => {
    if (isAskedToCreate) setCreating(true);
  }, [isAskedToCreate]);

  // Beside the queue the details are always there; on phones they lie over it and wait to be asked for.
  const isPhone = usePhone();
  // Undefined means the usual for the screen: open beside the queue, closed on phones. A press or
  // closing the panel sets it outright.
  const [isOpen, setOpen] = useState<boolean>();
  const isPanelOpen = isOpen ?? !isPhone;
  /** Counts the presses that lead to the panel: only then it takes the focus. */
  const [presses, setPresses] = useState(0);

  const focusId = query.get('focusId');
  const askedStudentId = query.get('studentId');
  const isAboutAsked = ({ studentIds }: StudentFollowup) => studentIds.some((id) => id === askedStudentId);
  // focusId wins, and the student is then not looked at. With neither in the address nothing
  // matches, since no id equals null.
  const isAskedFor = (item: StudentFollowup) => (focusId ? item.id === focusId : isAboutAsked(item));
  const [isListed, setListed] = useState(false);
  // Happens once, with the first data, so a status the teacher picks later is not overruled.
  // Setting it while rendering spares a first picture with the wrong list.
  if (load.data && !isListed) {
    setListed(true);
    setStatus(load.data.find(isAskedFor)?.status ?? status); // a link may lead to what is done
  }

  // filter returns a new array, so sort does not reorder the loaded data.
  const shown = (load.data ?? NOTHING)
    .filter((item) => item.status === status && matchesFollowupQuery(item, search))
    .sort(compareFollowups);
  const [chosenId, choose] = useState(focusId);
  // Looks only among the shown items: one hidden by the search or the status gives way to the next
  // choice, but chosenId remains and brings it back when it is shown again.
  const find = (wanted: string | null) => shown.find(({ id }) => id === wanted);
  // Whoever asks for one student is shown nothing about another.
  const selected = find(chosenId) ?? shown.find(isAskedFor) ?? (askedStudentId ? undefined : shown[0]);

  // The address follows what is shown, once it is known what there is.
  const shownId = selected?.id ?? null;
  // Waits for a running fetch, or the id of an item that is still on its way would be dropped from
  // the address. Once both are equal, or both null, the effect rests.
  const isFocusStale = load.isSuccess && !load.isFetching && focusId !== shownId;
  useEffect(() => {
    if (!isFocusStale) return;
    // A copy, so the other parameters stay. Replacing the entry keeps the Back button from
    // stepping through each selection.
    const next = new URLSearchParams(query);
    if (shownId) next.set('focusId', shownId);
    else next.delete('focusId');
    setQuery(next, { replace: true });
  }, [isFocusStale, shownId, query, setQuery]);

  function select(id: string) {
    complain();
    setCreating(false);
    setOpen(true);
    // Counted even if the same card is pressed again, so focusOn changes and the panel can take
    // the focus anew.
    setPresses(presses + 1);
    choose(id);
  }

  // Serves the button in the header and the closing of the form alike.
  function toggleForm() {
    complain();
    setCreating(!isCreating);
    setPresses(presses + 1);
  }

  // The status and the search are reset because either could hide the new item. Its id may be
  // chosen before the list holds it, since the lookup is repeated on each render.
  function showCreated({ id }: StudentFollowup) {
    setCreating(false);
    setStatus('IN_PROGRESS');
    setSearch('');
    setOpen(true);
    choose(id);
  }

  return (
    <PageShell
      header={
        <PageHeader
          kicker="班级管理"
          title="事项跟进"
          description={
            <>
              {!message && '创建、推进并留存每一次沟通，让下一步始终清晰。'}
              <span role="status" className={message?.isError ? 'text-bad' : 'text-good'}>
                {message?.text}
              </span>
            </>
          }
          actions={
            <>
              <PageClassSelect
                classes={page.classes}
                current={currentClass}
                disabled={followups.isBusy}
                onChange={(classId) => {
                  complain();
                  openClass(classId, 'focusId', 'studentId');
                }}
              />
              <PhoneActions>
                <Link to="/growth/behavior" className={buttonLook('secondary')}>
                  行为记录
                </Link>
                {mayFollowUp && (
                  <Button
                    once
                    variant={isCreating ? 'secondary' : 'primary'}
                    disabled={!currentClass}
                    aria-expanded={isCreating}
                    onClick={toggleForm}
                  >
                    {!isCreating && <Plus />}
                    {isCreating ? '收起表单' : '新建事项'}
                  </Button>
                )}
              </PhoneActions>
            </>
          }
        />
      }
    >
      <FollowupQueue
        classes={classes}
        load={load}
        today={today}
        shown={shown}
        selectedId={isCreating || !isPanelOpen ? undefined : selected?.id}
        status={status}
        onStatusChange={setStatus}
        search={search}
        onSearchChange={setSearch}
        onSelect={select}
      />
      {/* Stays while it is closed: it keeps what is typed. */}
      <NewFollowupPanel
        classId={currentClass?.id}
        askedStudentId={askedStudentId}
        open={isCreating && mayFollowUp && currentClass !== undefined}
        followups={followups}
        focusOn={presses || null}
        onCreated={showCreated}
        onClose={toggleForm}
      />
      <FollowupPanel
        item={selected}
        isNothingFound={askedStudentId !== null && load.data?.some(isAboutAsked) === false}
        // Without any there is nothing to choose.
        open={
          !isCreating && isPanelOpen && (selected !== undefined || (!isPhone && mayFollowUp && load.data?.length !== 0))
        }
        today={today}
        followups={followups}
        focusOn={presses || null}
        onClose={() => {
          // The focus returns to the card one frame later, when the closed panel has been
          // rendered.
          setOpen(false);
          requestAnimationFrame(() => document.getElementById(cardId(selected?.id))?.focus());
        }}
        onMoved={() => setOpen(undefined)}
      />
    </PageShell>
  );
}
