/*
 * Shows one club with its advisers and members, and offers the actions that change them and the
 * club itself. A single load fetches both groups, keyed by club and member state, and `People`
 * draws each of them. Which buttons and forms appear follows from `allowedActions`, read from the
 * club or, for removing an adviser, from that person. Writes run through the `writes` object
 * handed in, and after a success `onChanged` has the parent read the club and its people again.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useLoad } from '#core/request/load.tsx';
import {
  addClubStaff,
  addClubStudent,
  archiveClubStaff,
  archiveClubStudent,
  changeClubState,
  listClubStaff,
  listClubStudents,
  restoreClubStudent,
} from '../../../client/clubs.ts';
import type { Club, ClubState } from '../../../contract/clubs.ts';
import { FailurePanel, Loading } from '../panels.tsx';
import type { useNoticedWrites } from '../use-noticed-writes.ts';

const MEMBER_STATES = [
  { value: 'ACTIVE', label: '在社' },
  { value: 'ARCHIVED', label: '已归档' },
] as const;

/**
 * First part of the key under which a club's people are loaded. It is exported so that `ClubsPage`
 * can refetch by this part alone, without knowing which club or member state is on show; a key
 * that began otherwise would be missed there.
 */
export const RELATIONS = 'club-relations';

/** A club with who advises it and who belongs to it. */
export function ClubDetail({
  club,
  writes,
  onChanged,
}: {
  club: Club;
  /**
   * Owned by the page, which uses the same object for creating clubs, so the outcome of a write
   * made here appears in the page's notice.
   */
  writes: ReturnType<typeof useNoticedWrites>;
  /** Reads the club again with all its people. */
  onChanged: () => void;
}) {
  // Being part of the load's key, a switch to the archived state reads the other list. It also
  // turns the row action from archiving to restoring and hides the form for adding members.
  const [memberState, setMemberState] = useState<ClubState>('ACTIVE');
  const [userNumber, setUserNumber] = useState('');
  const [studentId, setStudentId] = useState('');
  const relations = useLoad([RELATIONS, club.id, memberState], async (signal) => {
    // Both requests start at once and share the abort signal. If either fails, the whole load
    // fails, so the sheet shows one failure panel instead of half the people. Advisers aren't
    // filtered by `memberState`, yet they are read along with the members for each state.
    const [members, staff] = await Promise.all([
      listClubStudents(club.id, memberState, signal),
      listClubStaff(club.id, signal),
    ]);
    return { members, staff };
  });
  // Both lists are empty until the first answer arrives. That is why the parts below ask
  // `isPending` before drawing them: otherwise they would claim that nobody is there while the
  // read is still running.
  const { members = [], staff = [] } = relations.data ?? {};
  // Looks in the list that came with the club, so a control depends on the data last read and not
  // on a role worked out here. An action missing from the list hides its control instead of
  // disabling it.
  const may = (action: string) => club.allowedActions.includes(action);
  const { isBusy } = writes;

  // Takes a function and not a promise, so that the request begins when `writes` runs it and not
  // while the arguments are being put together.
  async function write(steps: () => Promise<unknown>, done: string) {
    if (await writes.write(steps, done)) onChanged();
  }

  // `name` is meant for screen readers: many rows share the visible label 归档, and the person's
  // name after it tells them apart. Without a name `aria-label` is undefined and the visible label
  // is what gets read.
  const action = (label: string, onClick: () => void, name?: string) => (
    <Button variant="secondary" size="sm" disabled={isBusy} aria-label={name && `${label} ${name}`} onClick={onClick}>
      {label}
    </Button>
  );

  return (
    <Sheet>
      <SheetHead title={club.name} description="所有操作均依据 Core 返回的 allowedActions。">
        {may('ARCHIVE') && action('归档', () => write(() => changeClubState(club, 'archive'), '社团已归档。'))}
        {may('RESTORE') && action('恢复', () => write(() => changeClubState(club, 'restore'), '社团已恢复。'))}
      </SheetHead>
      {relations.isError ? (
        <div className="px-5 pb-5 max-md:px-0">
          <FailurePanel
            error={relations.error}
            fallback="社团关系数据暂时不可用。"
            onRetry={() => void relations.refetch()}
          />
        </div>
      ) : (
        <>
          <SheetPart>
            <div className="flex items-center gap-2">
              <h3 className="font-semibold text-ink">指导教师</h3>
              {relations.isPending ? null : <StatusBadge>{staff.length} 人</StatusBadge>}
            </div>
            {relations.isPending ? (
              <Loading label="正在读取指导教师" />
            ) : (
              <People
                empty={<StatusPanel compact title="暂无指导教师" description="负责人可添加组织内教师。" />}
                people={staff.map((person) => ({
                  id: person.id,
                  name: `${person.displayName} · ${person.role}`,
                  action:
                    person.allowedActions.includes('ARCHIVE') &&
                    action(
                      '移除',
                      () => write(() => archiveClubStaff(club.id, person), '指导关系已归档。'),
                      person.displayName,
                    ),
                }))}
              />
            )}
            {may('MANAGE_STAFF') && (
              <AddByNumber
                label="教师用户编号"
                placeholder="教师用户编号"
                inputMode="numeric"
                button="添加指导教师"
                value={userNumber}
                isReady={!isBusy && /^\d+$/.test(userNumber.trim())}
                onChange={setUserNumber}
                onAdd={() => write(() => addClubStaff(club.id, Number(userNumber.trim())), '指导教师已添加。')}
              />
            )}
          </SheetPart>
          <SheetPart>
            <div className="flex flex-wrap items-center justify-between gap-2">
              <h3 className="font-semibold text-ink">社团成员</h3>
              <Segmented
                size="sm"
                options={MEMBER_STATES}
                value={memberState}
                onChange={setMemberState}
                ariaLabel="成员状态"
              />
            </div>
            {relations.isPending ? (
              <Loading label="正在读取社团成员" />
            ) : (
              <People
                empty={
                  <StatusPanel
                    compact
                    title={memberState === 'ACTIVE' ? '暂无在社成员' : '暂无归档成员'}
                    description={may('MANAGE_MEMBERS') ? '可通过学生标识添加成员。' : '当前账号仅可查看。'}
                  />
                }
                people={members.map((member) => ({
                  id: member.membershipId,
                  name: `${member.fullName} · ${member.studentNo}`,
                  action:
                    may('MANAGE_MEMBERS') &&
                    (memberState === 'ACTIVE'
                      ? action(
                          '归档',
                          () => write(() => archiveClubStudent(club.id, member), '成员已归档。'),
                          member.fullName,
                        )
                      : action(
                          '恢复',
                          () => write(() => restoreClubStudent(club.id, member), '成员已恢复。'),
                          member.fullName,
                        )),
                }))}
              />
            )}
            {may('MANAGE_MEMBERS') && memberState === 'ACTIVE' && (
              <AddByNumber
                label="学生标识"
                placeholder="学生 UUID"
                button="添加成员"
                value={studentId}
                isReady={!isBusy && studentId.trim() !== ''}
                onChange={setStudentId}
                onAdd={() => write(() => addClubStudent(club.id, studentId.trim()), '成员已加入。')}
              />
            )}
          </SheetPart>
        </>
      )}
    </Sheet>
  );
}

/**
 * Serves advisers and members alike, as the caller reduces both to an id, a line of text and an
 * action. The id is the list key and has to be unique within one list. `action` may be false where
 * it isn't allowed, and React then draws nothing in its place.
 */
function People({ people, empty }: { people: { id: string; name: string; action: ReactNode }[]; empty: ReactNode }) {
  if (people.length === 0) return <div className="mt-3">{empty}</div>;
  return (
    <ul className="mt-1 divide-y divide-line">
      {people.map(({ id, name, action }) => (
        <li key={id} className="flex min-h-11 items-center justify-between gap-3 py-1.5">
          <span className="min-w-0 text-ink wrap-anywhere">{name}</span>
          {action}
        </li>
      ))}
    </ul>
  );
}

/**
 * A form with a single text field, for advisers and members. The text lives in the caller's state,
 * goes up through `onChange` and returns as `value`, and what counts as valid is the caller's
 * decision. For advisers ' 1024 ' passes, since it is trimmed before the test and sent as the
 * number 1024, while '12a' leaves the button disabled. For students any text that isn't blank will
 * do.
 */
function AddByNumber({
  label,
  placeholder,
  inputMode,
  button,
  value,
  isReady,
  onChange,
  onAdd,
}: {
  label: string;
  placeholder: string;
  inputMode?: 'numeric';
  button: string;
  value: string;
  /**
   * Both callers include `!isBusy` in it, so the form is locked while a write is running as well
   * as on unfit input.
   */
  isReady: boolean;
  onChange: (value: string) => void;
  onAdd: () => void;
}) {
  return (
    <form
      className="mt-3 flex gap-2"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load the page anew.
        event.preventDefault();
        // Repeats the condition that disables the button, so `onAdd` runs only for input the
        // caller has called ready, however the submit came about.
        if (isReady) onAdd();
      }}
    >
      <TextInput
        aria-label={label}
        placeholder={placeholder}
        inputMode={inputMode}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="min-w-0 max-w-80 flex-1"
      />
      <Button type="submit" variant="secondary" disabled={!isReady}>
        {button}
      </Button>
    </form>
  );
}
