import afternoon from './greeting-afternoon.svg';
import dayCycle from './greeting-day-cycle.svg';

export type GreetingTheme = 'early-morning' | 'morning' | 'afternoon' | 'dusk' | 'evening';

/** By the minute of the day at which each begins; before the first it is still evening. */
const greetings: readonly [from: number, theme: GreetingTheme, words: string][] = [
  [5 * 60, 'early-morning', '早上好'],
  [9 * 60 + 30, 'morning', '上午好'],
  [12 * 60, 'afternoon', '下午好'],
  [17 * 60, 'dusk', '傍晚好'],
  [19 * 60, 'evening', '晚上好'],
];

export function greetingForTime(hour: number, name = '', minute = 0): { theme: GreetingTheme; title: string } {
  const now = hour * 60 + minute;
  const [, theme, words] = greetings.filter(([from]) => from <= now).pop() ?? [0, 'evening', '晚上好'];
  return { theme, title: name.trim() ? `${words}，${name.trim()}` : words };
}

/** A band of a drawing; the day cycle holds four of them, one above the other. */
interface HeroArt {
  url: string;
  top: number;
  height: number;
  width: number;
  sheetHeight: number;
}

const bandOfDay = (top: number, height: number): HeroArt => ({
  url: dayCycle,
  top,
  height,
  width: 1536,
  sheetHeight: 1024,
});

export const greetingHeroArt: Record<GreetingTheme, HeroArt> = {
  'early-morning': bandOfDay(13, 286),
  morning: bandOfDay(311, 248),
  afternoon: { url: afternoon, top: 0, height: 336, width: 2094, sheetHeight: 336 },
  dusk: bandOfDay(570, 207),
  evening: bandOfDay(788, 224),
};
