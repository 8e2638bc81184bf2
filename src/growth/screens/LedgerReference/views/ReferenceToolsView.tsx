/*
 * Offers two classroom tools, a random pick of a student and a timer, in cards that share one
 * style. Neither keeps local state: the picked student, the seconds and the running flag are read
 * from the page state, and each press sends an action. The timer card has no interval of its own
 * and shows whatever seconds the state holds.
 */
import { Dices, Pause, Play, RotateCcw } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { formatTimerSeconds } from '../../../model/ledger-reference.ts';
import { ReferenceNote, ReferenceSection, ReferenceStudentAvatar } from '../pieces.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';

/**
 * In minutes, while the state counts in seconds.
 */
const PRESET_MINUTES = [1, 3, 5];
const card = 'flex flex-col items-center gap-3 rounded-sheet border border-line bg-sheet p-4 text-center';

export function ReferenceToolsView(props: ReferenceViewProps) {
  return (
    <>
      <ReferenceSection title="随机点名" description="不改变学生事实，仅生成一次课堂选择">
        <RandomPick {...props} />
      </ReferenceSection>
      <ReferenceSection title="课堂计时" description="适用于讨论、练习和展示">
        <ClassroomTimer {...props} />
      </ReferenceSection>
      <ReferenceNote tone="blue">
        分组计分适合继续复用成长规则，不应另建一套积分账。本轮只保留模块入口说明。
      </ReferenceNote>
    </>
  );
}

/**
 * The state holds the id alone, and the student is looked up on each render. An id that matches
 * nobody shows the waiting text, as before the first pick.
 */
function RandomPick({ state: { students, pickedStudentId }, send }: ReferenceViewProps) {
  const picked = students.find(({ id }) => id === pickedStudentId);

  // Math.random stays below 1, so the index runs from 0 to length - 1: with 30 students, 0.99
  // gives 29. An empty class yields undefined and nothing is sent. Earlier picks are not excluded,
  // so the same student can come up twice in a row.
  function pick() {
    const student = students[Math.floor(Math.random() * students.length)];
    if (student) send({ type: 'PICK_STUDENT', studentId: student.id });
  }

  return (
    <div className={card}>
      {picked ? (
        <>
          <ReferenceStudentAvatar student={picked} size="large" />
          <div>
            <p className="font-semibold text-ink text-page">{picked.name}</p>
            <p className="text-small">
              {picked.number} 号 · {picked.group}
            </p>
          </div>
        </>
      ) : (
        <>
          <Dices className="size-10 text-ink-3" />
          <div>
            <p className="font-semibold text-ink">等待开始点名</p>
            <p className="text-small">从当前预览班级的 {students.length} 名学生中抽取。</p>
          </div>
        </>
      )}
      <Button block onClick={pick}>
        {picked ? '再点一名' : '开始点名'}
      </Button>
    </div>
  );
}

/**
 * A preset chip is pressed when the timer stands still at exactly its length; at 299 seconds none
 * is.
 */
function ClassroomTimer({ state: { timerSeconds, timerRunning }, send }: ReferenceViewProps) {
  // Returns a handler and does not send by itself, so `set(5)` can be passed straight to onClick;
  // a press then sends 300 seconds.
  const set = (minutes: number) => () => send({ type: 'SET_TIMER_SECONDS', seconds: minutes * 60 });
  return (
    <div className={card}>
      <div>
        <p role="timer" className={classNames('font-semibold text-hero', timerRunning ? 'text-primary' : 'text-ink')}>
          {formatTimerSeconds(timerSeconds)}
        </p>
        <p className="text-small">{timerRunning ? '模拟计时中' : '准备就绪'}</p>
      </div>
      <div className="flex gap-2">
        {PRESET_MINUTES.map((minutes) => (
          <Chip key={minutes} pressed={!timerRunning && timerSeconds === minutes * 60} onClick={set(minutes)}>
            {minutes} 分钟
          </Chip>
        ))}
      </div>
      <div className="flex w-full gap-2">
        <Button variant="secondary" onClick={() => send({ type: 'TOGGLE_TIMER' })} className="flex-1">
          {timerRunning ? <Pause /> : <Play />}
          {timerRunning ? '暂停' : '开始'}
        </Button>
        <IconButton variant="secondary" label="重置五分钟" onClick={set(5)}>
          <RotateCcw />
        </IconButton>
      </div>
    </div>
  );
}
