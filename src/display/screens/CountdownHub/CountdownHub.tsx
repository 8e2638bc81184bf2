/*
 * Shows the countdowns to the preset exams and to the teacher's own events, with the settings of
 * the dashboard card above them. Cards are reckoned from stored preferences and one shared `now`.
 * An edit first puts its subject into state and then opens a dialog; what the dialog submits goes
 * back into the preferences, from which the cards are drawn again.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { useSession } from '#core/session/session.ts';
import { useSeconds } from '#core/time/use-seconds.ts';
import {
  type CountdownPreset,
  computeDateCountdown,
  computeExamCountdown,
  effectiveCountdownPresets,
} from '#shell/calendar/countdowns.ts';
import type { CountdownEvent } from '#shell/preferences/model/countdown-preferences.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { CardSettings } from './CardSettings.tsx';
import { CountdownEventDialog } from './CountdownEventDialog.tsx';
import { CustomCountdownCard, ExamCountdownCard } from './countdown-cards.tsx';
import { PresetDateDialog } from './PresetDateDialog.tsx';
import { useCountdownEvents } from './use-countdown-events.ts';

export default function CountdownHub() {
  // Undefined without a session; the preference hooks and the card settings are given it as it is.
  const ownerId = useSession().session?.id;
  const { events, keep, remove } = useCountdownEvents(ownerId);
  // The teacher's own dates by preset type. A submit first takes the type's old entry out and then
  // puts the new dates in; null leaves it out. With entries for types A and B, null for A leaves
  // only B, and A is no longer `isOverridden`.
  const { value: presetDates, change: changePresetDates } = usePreference(ownerId, 'personal.countdownPresetDates');
  // One moment for all the cards, so that they do not disagree within a drawing.
  const now = useSeconds();
  const { open, openings, show, close } = useDialogs<'event' | 'preset'>();
  // Null while a new event is being added. `keep` then gets undefined as its id and makes a new
  // one; with an event here it gets that event's id and replaces it.
  const [editedEvent, setEditedEvent] = useState<CountdownEvent | null>(null);
  // Null until a preset is first edited, and until then its dialog is not mounted. Closing does
  // not reset it: the dialog stays mounted with `open` false.
  const [editedPreset, setEditedPreset] = useState<CountdownPreset | null>(null);

  // Both changes are drawn together. The dialog's key holds `openings.event`, so a new number
  // there mounts it afresh with this event's values.
  function editEvent(event: CountdownEvent | null) {
    setEditedEvent(event);
    show('event');
  }

  const addButton = (variant: 'primary' | 'secondary') => (
    <Button variant={variant} onClick={() => editEvent(null)}>
      <Plus />
      添加倒数日
    </Button>
  );

  return (
    <PageShell
      header={
        <PageHeader
          title="倒数日"
          description="跟踪中考、高考、会考等重要考试倒计时，也可添加自定义事件。"
          actions={addButton('primary')}
        />
      }
    >
      <CardSettings ownerId={ownerId} events={events} />
      <Sheet>
        <SheetHead title="预设考试" />
        <div className={cardGrid}>
          {effectiveCountdownPresets(presetDates).map((preset) => (
            <ExamCountdownCard
              key={preset.type}
              preset={preset}
              state={computeExamCountdown(preset, now)}
              onEdit={() => {
                // Keeps the preset as the card shows it, taken from the effective list, so the
                // fields begin with those dates.
                setEditedPreset(preset);
                show('preset');
              }}
            />
          ))}
        </div>
      </Sheet>
      <Sheet>
        <SheetHead title="自定义倒数日" count={events.length || null} />
        {events.length === 0 ? (
          <SheetPart>
            <StatusPanel title="还没有自定义倒数日" action={addButton('secondary')} />
          </SheetPart>
        ) : (
          <div className={cardGrid}>
            {events.map((event) => (
              <CustomCountdownCard
                key={event.id}
                name={event.name}
                state={computeDateCountdown(event.targetDate, now)}
                onEdit={() => editEvent(event)}
                onDelete={() => remove(event.id)}
              />
            ))}
          </div>
        )}
      </Sheet>
      <CountdownEventDialog
        key={`event-${openings.event}`}
        open={open === 'event'}
        event={editedEvent}
        onClose={close}
        onSubmit={(draft) => keep(draft, editedEvent?.id)}
      />
      {editedPreset ? (
        <PresetDateDialog
          key={`preset-${openings.preset}`}
          open={open === 'preset'}
          preset={editedPreset}
          isOverridden={editedPreset.type in presetDates}
          onClose={close}
          onSubmit={(dates) =>
            changePresetDates(({ [editedPreset.type]: _, ...others }) =>
              dates ? { ...others, [editedPreset.type]: dates } : others,
            )
          }
        />
      ) : null}
    </PageShell>
  );
}

/** Each card draws the line above and before it; those at the edge lie under the sheet's own. */
const cardGrid = 'grid grid-cols-[repeat(auto-fill,minmax(min(20rem,100%),1fr))]';
