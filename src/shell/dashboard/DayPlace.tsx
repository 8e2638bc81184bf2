import { Sheet } from '#core/kit/Sheet.tsx';

/** Keeps the room of the day's cards. */
export const DayPlace = () => <Sheet className="h-dvh md:max-xl:col-span-2" />;
