import { createContext, useContext, useMemo, useState } from 'react';
import type { SortOrder } from '#roster/model/student-order.ts';

/** How the page is looked at. Another class or another kind of room changes nothing of it. */
interface ViewSettings {
  page: 'chart' | 'table';
  perspective: 'student' | 'teacher';
  /** Of the chart, in percent; 0 fits it into the width. */
  zoom: number;
  isSidePanelShown: boolean;
  isRulesDialogOpen: boolean;
  /** Of the rules dialog: opening one part closes the other. */
  openSection: 'layout' | 'rules' | null;
  tableSearch: string;
  tableOrder: SortOrder;
}

export interface SeatingView extends ViewSettings {
  show(change: Partial<ViewSettings>): void;
}

const View = createContext<SeatingView | null>(null);
export const SeatingViewProvider = View.Provider;

export function useSeatingView(): SeatingView {
  const view = useContext(View);
  if (!view) throw new Error('No seating page around this part');
  return view;
}

const AT_FIRST: ViewSettings = {
  page: 'chart',
  perspective: 'student',
  zoom: 0,
  isSidePanelShown: true,
  isRulesDialogOpen: false,
  openSection: 'rules',
  tableSearch: '',
  tableOrder: 'ASC',
};

const clampZoom = (zoom: number) => (zoom === 0 ? 0 : Math.min(Math.max(Math.round(zoom), 20), 140));

/** The view for the provider. */
export function useNewSeatingView(): SeatingView {
  const [settings, setSettings] = useState(AT_FIRST);
  return useMemo(
    () => ({
      ...settings,
      show: (change) =>
        setSettings((present) => {
          const next = { ...present, ...change };
          return { ...next, zoom: clampZoom(next.zoom) };
        }),
    }),
    [settings],
  );
}
