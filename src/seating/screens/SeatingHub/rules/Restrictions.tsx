/*
 * Edits the limits that hold in each plan: pairs that sit together, pairs kept apart and students
 * locked to a seat. The lists are read from the constraints of the draft's request, and each
 * change passes a complete new list or map to a setter from `useRuleChanges`. `PairLimits` serves
 * both kinds of pair, `SeatLocks` the seats; both keep only the unfinished choice in local state
 * and clear it once the setter accepts the change. The panel for custom rules follows below them.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { seatName } from '../../../model/readable-texts.ts';
import {
  fixedDeskMatePairs,
  fixedSeatMap,
  normalizeStudentPair,
  notAdjacentPairs,
  type StudentPair,
} from '../../../model/solver-input.ts';
import { CollapsiblePanel } from '../CollapsiblePanel.tsx';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { CustomSeatRulesPanel } from './CustomSeatRulesPanel.tsx';
import { LimitList } from './LimitList.tsx';
import { StudentSelect } from './StudentSelect.tsx';
import { useStudentNames } from './use-student-names.ts';

/** 限制规则: what must hold in every plan. */
export function Restrictions() {
  const { constraints } = useSeatingWorkbench().draft.input.request;
  const { setNotAdjacentPairs, setFixedDeskMatePairs } = useRuleChanges();
  const [apart, together] = [notAdjacentPairs(constraints), fixedDeskMatePairs(constraints)];
  // Counts the two pair lists and the seat locks; custom rules are shown in the same panel but are
  // not part of this number.
  const count = apart.length + together.length + Object.keys(fixedSeatMap(constraints)).length;
  return (
    <CollapsiblePanel
      title="限制规则"
      ariaLabel="限制规则"
      description={
        <>
          固定同桌、不相邻限制与座位锁定 <span className="ml-1 text-ink">{count} 条</span>
        </>
      }
      defaultOpen={false}
      className="-mx-4"
    >
      <PairLimits title="固定同桌" unit="组" between="相邻" pairs={together} onChange={setFixedDeskMatePairs} />
      <PairLimits title="不相邻限制" unit="条" between="与" pairs={apart} onChange={setNotAdjacentPairs} />
      <SeatLocks />
      <CustomSeatRulesPanel />
    </CollapsiblePanel>
  );
}

function PairLimits({
  title,
  unit,
  between,
  pairs,
  onChange,
}: {
  title: string;
  unit: string;
  between: string;
  pairs: readonly StudentPair[];
  /** False when nothing was changed. */
  onChange: (pairs: StudentPair[]) => boolean;
}) {
  const names = useStudentNames();
  const [[a, b], setChosen] = useState<StudentPair>(['', '']);
  // A pair may name a student who is not in the current names; it is still listed, so that it can
  // be removed.
  const nameOf = (id: string) => names.get(id) ?? '未知学生';
  // Falsy until the two choices make a valid pair, which keeps the button disabled. What is stored
  // is the normalized pair, not the order in which the students were picked.
  const pair = normalizeStudentPair(a, b);

  function add() {
    // Arrays are compared by identity, so the ids are joined to compare their contents. A pair
    // that is already listed is ignored and the choice stays visible.
    if (!pair || pairs.some((other) => other.join() === pair.join())) return;
    // The selects are emptied only if the change went through; after a refusal the user can go on
    // from the same choice.
    if (onChange([...pairs, pair])) setChosen(['', '']);
  }

  // The ending 限制 is cut from the title before it is added to the remove label, so 不相邻限制 does not
  // get it twice, while 固定同桌 becomes 固定同桌限制.
  return (
    <LimitList
      title={title}
      count={`${pairs.length} ${unit}`}
      limits={pairs.map(([one, other]) => ({
        key: `${one} ${other}`,
        text: `${nameOf(one)} 与 ${nameOf(other)}`,
        removeLabel: `移除${nameOf(one)}与${nameOf(other)}的${title.replace(/限制$/, '')}限制`,
      }))}
      onRemove={(index) => onChange(pairs.filter((_, place) => place !== index))}
    >
      <div className="mt-2 grid grid-cols-[1fr_auto_1fr_auto] items-center gap-2 text-small max-md:grid-cols-[1fr_auto_1fr]">
        <StudentSelect
          aria-label={`选择${title}的第一名学生`}
          placeholder="选择学生 A"
          value={a}
          onChange={(id) => setChosen([id, b])}
        />
        {between}
        <StudentSelect
          aria-label={`选择${title}的第二名学生`}
          placeholder="选择学生 B"
          taken={a}
          value={b}
          onChange={(id) => setChosen([a, id])}
        />
        <Button variant="secondary" disabled={!pair} onClick={add} className="max-md:col-span-3">
          添加限制
        </Button>
      </div>
    </LimitList>
  );
}

function SeatLocks() {
  const { layout, request } = useSeatingWorkbench().draft.input;
  const { setFixedSeats } = useRuleChanges();
  const names = useStudentNames();
  const [studentId, setStudentId] = useState('');
  const [seatId, setSeatId] = useState('');
  const fixedSeats = fixedSeatMap(request.constraints);
  // Entries of student id and seat id. The map is keyed by student, so a student has at most one
  // lock.
  const locks = Object.entries(fixedSeats);

  function lock() {
    // Drops the student's old lock and any lock on the chosen seat, so that one seat never goes to
    // two students. With s1 on A and s2 on B, locking s1 to B leaves only s1 on B. The seat check
    // matters although taken seats are disabled below: a seat can be picked for its present holder
    // and the student changed afterwards.
    const others = locks.filter(([student, seat]) => student !== studentId && seat !== seatId);
    // A refused change returns here, before the two choices are cleared.
    if (!setFixedSeats(Object.fromEntries([...others, [studentId, seatId]]))) return;
    setStudentId('');
    setSeatId('');
  }

  // Only active seats are offered. One locked to another student is disabled, while the chosen
  // student's own seat stays available. Removal filters by position in `locks`, the array the list
  // is built from.
  return (
    <LimitList
      title="座位锁定"
      count={`${locks.length} 个`}
      limits={locks.map(([student, seat]) => {
        const name = names.get(student) ?? '未知学生';
        return { key: student, text: `${name} · ${seatName(seat, layout)}`, removeLabel: `解除${name}的座位锁定` };
      })}
      onRemove={(index) => setFixedSeats(Object.fromEntries(locks.filter((_, place) => place !== index)))}
    >
      <div className="mt-2 grid grid-cols-[1fr_1fr_auto] items-center gap-2 max-md:grid-cols-2">
        <StudentSelect aria-label="选择需要锁定座位的学生" value={studentId} onChange={setStudentId} />
        <Select aria-label="选择要锁定的座位" value={seatId} onChange={({ target }) => setSeatId(target.value)}>
          <option value="">选择座位</option>
          {layout.seats
            .filter(({ active }) => active)
            .map((seat) => (
              <option
                key={seat.seatId}
                value={seat.seatId}
                disabled={locks.some(([student, taken]) => taken === seat.seatId && student !== studentId)}
              >
                {seatName(seat.seatId, layout)}
              </option>
            ))}
        </Select>
        <Button variant="secondary" disabled={!studentId || !seatId} onClick={lock} className="max-md:col-span-2">
          座位锁定
        </Button>
      </div>
    </LimitList>
  );
}
