import { useRef, useState } from 'react';
import { type CalendarSourceKind, calendarSourceKinds } from '#shell/calendar/calendar-sources.ts';
import type { OwnerId } from '#shell/preferences/browser-copies.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';

const withSource = (kinds: readonly CalendarSourceKind[], source: CalendarSourceKind, isOn: boolean) =>
  calendarSourceKinds.filter((kind) => (kind === source ? isOn : kinds.includes(kind)));

export interface CalendarSourceChoice {
  sources: readonly CalendarSourceKind[];
  loading: boolean;
  saving: boolean;
  notice: string;
  toggleSource: (source: CalendarSourceKind, isOn: boolean) => void;
}

/** What the teacher wants to see in the calendar, here and on the dashboard. Without an owner the choice isn't kept. */
export function useCalendarSources(ownerId: OwnerId): CalendarSourceChoice {
  const preference = usePreference(ownerId, 'personal.dashboard.calendarSources');
  const [own, setOwn] = useState<readonly CalendarSourceKind[] | null>(null);
  const [saving, setSaving] = useState(false);
  const [isSaved, setSaved] = useState(false);
  const latest = useRef(0);

  async function toggleSource(source: CalendarSourceKind, isOn: boolean) {
    if (!ownerId) {
      setOwn(withSource(own ?? preference.value, source, isOn));
      return;
    }
    latest.current += 1;
    const mine = latest.current;
    setSaving(true);
    setSaved(false);
    const isKept = await preference.change((kinds) => withSource(kinds, source, isOn));
    if (mine !== latest.current) return; // the last one speaks for all
    setSaving(false);
    setSaved(isKept);
  }

  return {
    sources: own ?? preference.value,
    loading: Boolean(ownerId) && preference.loading,
    saving,
    notice: saving ? '' : (preference.warning ?? (isSaved ? '已同步到工作台' : '')),
    toggleSource,
  };
}
