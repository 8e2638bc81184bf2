/*
 * Offers a choice of day counts as a `PressGroup`; the caller holds the chosen number, and one
 * outside `options` shows no button as pressed.
 */
import { PressGroup } from './PressGroup.tsx';

const USUAL = [7, 30, 90];

/** Over how many days figures are counted. */
export function WindowDaysSwitch({
  days,
  onChange,
  options = USUAL,
}: {
  days: number;
  onChange: (days: number) => void;
  options?: readonly number[];
}) {
  const labelled = options.map((value) => ({ value, label: `${value} 天` }));
  return <PressGroup label="统计窗口" options={labelled} value={days} onPress={onChange} />;
}
