/*
 * Joins one countdown with the grove of a class. The stage shows the time and works the clock,
 * while the sheet below starts the grove and collects its wood. As long as the grove runs, the
 * presets, the typed minutes, the reset and the pause are all disabled, so the focus time can't be
 * cut short. Only when the countdown is finished can the grove be completed.
 */
import { TreePine } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { toastError } from '#core/toasts.tsx';
import { clockText } from '../../model/classroom-countdown.ts';
import { RoomStage } from '../../parts/RoomStage.tsx';
import { useCountdown } from './use-countdown.ts';
import { useHushGrove } from './use-hush-grove.ts';

const PRESETS = [1, 3, 5, 10];
/**
 * Measured against the whole time set, not what is left: the preset of 5 minutes gives 300 and
 * passes, 3 minutes give 180 and don't.
 */
const LEAST_GROVE_SECONDS = 300;

/** Counts down a part of the lesson. While the class grows its grove, nothing stops or changes the time. */
export function ClassroomTimerPanel({ classId }: { classId: string }) {
  const { totalSeconds, left, isFinished, isTicking, isStarted, setMinutes, press, start } = useCountdown(5);
  // The grove takes the countdown's own `start`, so `useCountdown` has to come first and both must
  // belong to the same clock.
  const grove = useHushGrove(classId, start);
  // The length of this text also sets its size: five characters allow 155 / 5 = 31cqw, six only
  // about 25.8cqw.
  const time = clockText(left);
  // What the main button says while the clock stands. Being started isn't enough for 继续: some time
  // must have run off, or the button still says 开始. The finished case is asked first, because
  // there too less is left than the total.
  const next = isFinished ? '再来一次' : isStarted && left < totalSeconds ? '继续' : '开始';

  return (
    <>
      <RoomStage
        title="课堂计时"
        description="为讨论、练习和展示设定专注时段。"
        height="h-[max(28rem,calc(100dvh-var(--top-bar)-18rem))]"
        tools={
          <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-3">
            <div className="flex flex-wrap items-center gap-2">
              {PRESETS.map((minutes) => (
                <Chip
                  key={minutes}
                  pressed={totalSeconds === minutes * 60}
                  disabled={grove.isRunning}
                  onClick={() => setMinutes(minutes)}
                >
                  {minutes} 分钟
                </Chip>
              ))}
              <CustomMinutes disabled={grove.isRunning} onChoose={setMinutes} />
            </div>
            <div className="ml-auto flex gap-2 max-md:w-full max-md:*:flex-1">
              <Button
                variant="secondary"
                size="lg"
                disabled={grove.isRunning}
                onClick={() => setMinutes(totalSeconds / 60)}
              >
                重置
              </Button>
              <Button size="lg" disabled={grove.isRunning} onClick={press}>
                {isTicking ? '暂停' : next}
              </Button>
            </div>
          </div>
        }
      >
        <div className="flex h-full flex-col items-center justify-center gap-[4cqh] px-5">
          <p
            role="timer"
            className={classNames(
              'font-semibold tabular-nums leading-none',
              isFinished ? 'animate-pulse text-warn' : 'text-ink',
            )}
            // A hundred minutes have one digit more.
            style={{ fontSize: `min(${155 / time.length}cqw, 72cqh)` }}
          >
            {time}
          </p>
          <TimeBar share={(totalSeconds - left) / totalSeconds} isFinished={isFinished} />
        </div>
      </RoomStage>
      <Sheet>
        <SheetHead
          title={
            <span className="flex items-center gap-2">
              <TreePine className="size-4.5 text-leaf" />
              无声树海 · 班级小岛联动
            </span>
          }
          description={classId ? '至少专注 5 分钟，完成后木材进入班级公共仓库。' : '请从班级页面进入课堂工具后开启。'}
        >
          {grove.isRunning ? (
            <Button disabled={!isFinished || grove.isBusy} onClick={grove.complete}>
              {isFinished ? '完成并收取共享木材' : '森林正在生长'}
            </Button>
          ) : (
            <Button
              variant="secondary"
              disabled={!classId || totalSeconds < LEAST_GROVE_SECONDS || grove.isBusy}
              onClick={() => grove.start(totalSeconds / 60)}
            >
              开启无声树海
            </Button>
          )}
        </SheetHead>
      </Sheet>
    </>
  );
}

function CustomMinutes({ disabled, onChoose }: { disabled: boolean; onChoose: (minutes: number) => void }) {
  // Kept as text, so that the field can be empty while someone types.
  const [text, setText] = useState('');

  function choose(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew, losing the
    // countdown.
    event.preventDefault();
    const minutes = Number.parseInt(text, 10);
    // Put as a negation so that NaN, which an empty field gives, is refused along with zero and
    // less. `parseInt` drops fractions: 2.5 becomes 2, and 0.5 becomes 0 and is refused.
    if (!(minutes > 0)) {
      toastError('请输入 1-120 之间的分钟数');
      return;
    }
    onChoose(minutes);
    // Emptied only after the minutes were handed on. A refused entry stays in the field to be
    // corrected.
    setText('');
  }

  return (
    <form noValidate onSubmit={choose} className="flex items-center gap-2 [&>input]:w-32">
      <TextInput
        type="number"
        min={1}
        max={120}
        placeholder="自定义分钟数"
        aria-label="自定义分钟数"
        value={text}
        disabled={disabled}
        onChange={({ target }) => setText(target.value)}
      />
      <Button type="submit" variant="secondary" disabled={disabled}>
        设定
      </Button>
    </form>
  );
}

/** How much of the time is over. It glides from one second to the next. */
function TimeBar({ share, isFinished }: { share: number; isFinished: boolean }) {
  // With 75 of 300 seconds left the share is 225 / 300 = 0.75, so the bar is 75% wide. The width
  // keeps its fraction for an even glide, and only the value for screen readers is rounded.
  const percent = share * 100;
  return (
    <div
      role="progressbar"
      aria-label="已用时间"
      aria-valuenow={Math.round(percent)}
      className="h-3 w-full max-w-240 overflow-hidden rounded-full bg-sheet"
    >
      <div
        className={classNames(
          'h-full rounded-full transition-[width] duration-1000 ease-linear',
          isFinished ? 'bg-warn' : 'bg-primary',
        )}
        style={{ width: `${percent}%` }}
      />
    </div>
  );
}
