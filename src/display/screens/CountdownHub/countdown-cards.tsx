/*
 * Draws one countdown as a card, for a preset exam or for an event of the teacher's. The two
 * exported cards choose sign, colour, title, headline and buttons, and leave the common frame to
 * `CountdownCard`. That frame decides by the state's phase whether the remaining time is shown,
 * and passes the state down to the digits. Nothing here keeps time: the cards change when their
 * caller hands them a new state.
 */
import { Pencil, Pin, Trash2 } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { CountdownSign } from '#shell/calendar/CountdownSign.tsx';
import {
  type CountdownPreset,
  type CountdownState,
  customCountdownHeadline,
  examCountdownHeadline,
  formatCountdownParts,
  ownCountdownColor,
} from '#shell/calendar/countdowns.ts';

export function ExamCountdownCard({
  preset,
  state,
  onEdit,
}: {
  preset: CountdownPreset;
  /**
   * The year belongs to the reckoned state, not to the preset, so the title and the headline name
   * the same year that the digits count to.
   */
  state: CountdownState & { targetYear: number };
  onEdit: () => void;
}) {
  return (
    <CountdownCard
      sign={<CountdownSign emoji={preset.emoji} color={preset.color} className="size-5" />}
      color={preset.color}
      title={`${state.targetYear}年${preset.label}`}
      headline={examCountdownHeadline(preset, state.phase, state.targetYear)}
      state={state}
    >
      <IconButton size="icon-sm" label={`编辑${preset.label}日期`} onClick={onEdit}>
        <Pencil />
      </IconButton>
    </CountdownCard>
  );
}

/**
 * An event has no sign or colour of its own, so all share the pin and `ownCountdownColor`. Unlike
 * an exam, it can be deleted as well as edited.
 */
export function CustomCountdownCard({
  name,
  state,
  onEdit,
  onDelete,
}: {
  name: string;
  state: CountdownState;
  onEdit: () => void;
  onDelete: () => void;
}) {
  return (
    <CountdownCard
      sign={<Pin aria-hidden="true" color={ownCountdownColor} className="size-5" />}
      color={ownCountdownColor}
      title={name}
      headline={customCountdownHeadline(name, state.phase)}
      state={state}
    >
      <IconButton size="icon-sm" label={`编辑${name}`} onClick={onEdit}>
        <Pencil />
      </IconButton>
      <IconButton once size="icon-sm" label={`删除${name}`} onClick={onDelete}>
        <Trash2 />
      </IconButton>
    </CountdownCard>
  );
}

/**
 * The phase chooses the body. `passed` puts a badge in place of the digits, `active` shows a badge
 * beside the title and keeps the digits, and any other phase shows the digits alone.
 */
function CountdownCard({
  sign,
  color,
  title,
  headline,
  state,
  children,
}: {
  sign: ReactNode;
  /**
   * Needs to be a six-digit hex colour, because two digits of opacity are appended for the tint:
   * `#336699` becomes `#3366990f`, and 0f is 15 of 255, about 6 percent. A colour name or a
   * three-digit form would make the gradient invalid. Both ends are alike, so the tint is even.
   */
  color: string;
  title: string;
  headline: string;
  state: CountdownState;
  /** What can be done with it. */
  children: ReactNode;
}) {
  return (
    <article
      aria-label={title}
      style={{ backgroundImage: `linear-gradient(${color}0f, ${color}0f)` }}
      className="-mr-px flex min-w-0 flex-col gap-1 border-line-strong border-t border-r border-dashed px-5 py-4 max-md:px-4"
    >
      <header className="flex items-center gap-2">
        {sign}
        <h3 className="min-w-0 break-words font-semibold text-ink text-lead">{title}</h3>
        {state.phase === 'active' ? <StatusBadge tone="success">进行中</StatusBadge> : null}
        <div className="-mr-2 ml-auto flex">{children}</div>
      </header>
      <p className="text-small">{headline}</p>
      {state.phase === 'passed' ? (
        <p className="mt-2">
          <StatusBadge tone="muted">已结束</StatusBadge>
        </p>
      ) : (
        <CountdownDigits state={state} />
      )}
    </article>
  );
}

/**
 * A colon goes before each part but the first, so four parts have three colons. They are hidden
 * from screen readers, which get the values with their units instead.
 */
function CountdownDigits({ state }: { state: CountdownState }) {
  const { days, hours, minutes, seconds } = formatCountdownParts(state);
  const digits = [
    { value: days, unit: '天' },
    { value: hours, unit: '时' },
    { value: minutes, unit: '分' },
    { value: seconds, unit: '秒' },
  ];
  return (
    <div role="timer" className="mt-1 flex items-start gap-2">
      {digits.map(({ value, unit }, index) => (
        <Fragment key={unit}>
          {index > 0 ? (
            <span aria-hidden="true" className="text-hero text-ink-3">
              :
            </span>
          ) : null}
          <CountdownDigit value={value} unit={unit} />
        </Fragment>
      ))}
    </div>
  );
}

/**
 * The least width keeps the columns from shrinking with narrow digits; the value arrives already
 * formatted.
 */
function CountdownDigit({ value, unit }: { value: string; unit: string }) {
  return (
    <span className="min-w-9 text-center">
      <span className="block font-semibold text-hero text-ink">{value}</span>
      <span className="block text-note">{unit}</span>
    </span>
  );
}
