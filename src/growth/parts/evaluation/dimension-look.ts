const looks: Record<string, string> = {
  德: '[--tone:var(--color-chart-4)] [--ground:#fff0f3]',
  智: '[--tone:var(--color-chart-3)] [--ground:#eaf5ff]',
  体: '[--tone:var(--color-chart-1)] [--ground:#eaf8ee]',
  美: '[--tone:var(--color-chart-5)] [--ground:#f3edfc]',
  劳: '[--tone:var(--color-chart-2)] [--ground:#fff5df]',
};
const OTHER = '[--tone:var(--color-ink-2)] [--ground:#f1f3f5]';

/** Gives what is inside the colours of a dimension, named by the id of its tag, as 德. */
export const dimensionLook = (tagId: string): string => (Object.hasOwn(looks, tagId) && looks[tagId]) || OTHER;

export const dimensionInk = 'text-ink-2 mixes:text-[color-mix(in_oklab,var(--tone)_72%,var(--color-ink))]';
export const dimensionGround =
  'bg-(--ground) dark:bg-sunken mixes:dark:bg-[color-mix(in_oklab,var(--tone)_20%,var(--color-sheet))]';
