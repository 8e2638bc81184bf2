import type { ReactNode } from 'react';
import { formatHourLabel } from '../../model/formats.ts';
import { DetailSheet } from '../../parts/widgets/DetailSheet.tsx';

/** An hour in Beijing, and where its ranking of pages begins. */
export interface HourSelection {
  date: string;
  hour: number;
  offset: number;
}

/** The details of the hour that was chosen on a page of figures. */
export function HourSheet<Detail>({
  selection,
  onSelect,
  fetchDetail,
  subject,
  description,
  children,
}: {
  selection: HourSelection | null;
  onSelect: (selection: HourSelection | null) => void;
  fetchDetail: (date: string, hour: number, offset: number, signal?: AbortSignal) => Promise<Detail>;
  /** As "访问明细". */
  subject: string;
  description: string;
  children: (detail: Detail, showPages: (offset: number) => void) => ReactNode;
}) {
  const { date = '', hour = 0, offset = 0 } = selection ?? {};
  return (
    <DetailSheet
      open={selection !== null}
      onOpenChange={(open) => open || onSelect(null)}
      title={`${date} ${formatHourLabel(hour)} ${subject}`}
      description={description}
      load={(signal) => fetchDetail(date, hour, offset, signal)}
      requestKey={`${date}:${hour}:${offset}`}
    >
      {(detail) => children(detail, (next) => onSelect({ date, hour, offset: next }))}
    </DetailSheet>
  );
}
