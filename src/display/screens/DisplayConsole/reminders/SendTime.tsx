/*
 * Draws the choice of when a reminder goes out: at once, in a coming break or at a set time. The
 * state lives in useSendTime, whose result comes in as one prop, and the controls only show it and
 * report changes. The break list and the date field share one time value, so switching modes
 * carries the time along.
 */
import { Radio } from '#core/kit/Checkbox.tsx';
import { localDateTimeString } from '#core/kit/calendar-days.ts';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { shortMoment } from '../../../model/short-moment.ts';
import type { useSendTime } from './use-send-time.ts';

/**
 * Kept as literals by "as const", since setMode takes only the known modes and not just any
 * string.
 */
const MODES = [
  { value: 'NOW', label: '立即发送' },
  { value: 'BREAK', label: '下个课间发送' },
  { value: 'SCHEDULED', label: '定时发送' },
] as const;

export function SendTime({ sending }: { sending: ReturnType<typeof useSendTime> }) {
  // In BREAK mode a time that is not among the slots gives way to the first slot, or to an empty
  // string when there are none. Picking the empty option therefore also leads back to the first
  // slot.
  const { mode, time, slots, setMode, setTime } = sending;
  return (
    <div className="flex flex-col gap-2">
      <p className="text-small">发送时机</p>
      <div role="radiogroup" aria-label="个人提醒发送时机" className="flex flex-wrap gap-x-5 gap-y-1">
        {MODES.map(({ value, label }) => (
          <Radio
            key={value}
            name="personal-reminder-send-mode"
            checked={mode === value}
            onChange={() => setMode(value)}
          >
            {label}
          </Radio>
        ))}
      </div>
      {mode === 'BREAK' ? (
        <Field label="选择课间">
          <Select
            value={time}
            disabled={slots.length === 0}
            onChange={({ target }) => setTime(target.value)}
            className="w-72 max-md:w-full"
          >
            <option value="">{slots.length > 0 ? '请选择课间' : '暂无可安排课间'}</option>
            {slots.map(({ key, label, at, value }) => (
              <option key={key} value={value}>
                {label} · {shortMoment(at.toISOString())}
              </option>
            ))}
          </Select>
        </Field>
      ) : null}
      {mode === 'SCHEDULED' ? (
        <Field label="发送时间" className="w-72 max-md:w-full">
          <TextInput
            type="datetime-local"
            min={localDateTimeString()}
            value={time}
            onChange={({ target }) => setTime(target.value)}
          />
        </Field>
      ) : null}
      <p className="text-ink-3 text-note">
        课间发送按当前校历节次计算；定时提醒在服务端到点后发送，关闭页面也不会丢失。
      </p>
    </div>
  );
}
