/** Few and many, also for the legend. */
export const FEW = '#b9ddd4';
export const MANY = '#2f8f78';
export const NOBODY = '#e8efed';
export const CHOSEN = '#f5c96a';

/** The more of the largest province's number, the darker. */
export function provinceColour(users: number, largest: number): string {
  if (users <= 0) return NOBODY;
  const part = users / Math.max(1, largest);
  if (part > 0.75) return MANY;
  if (part > 0.5) return '#53b39c';
  if (part > 0.25) return '#89cbb9';
  return FEW;
}

/** 内蒙古自治区 is too long for its place. The islands of the south have none. */
export const mapLabel = (name = '') => (name === '南海诸岛' ? '' : name.replace(/特别行政区|自治区|省|市/g, ''));

export const citiesText = (cities: readonly { city: string; users: number }[]) =>
  cities
    .slice(0, 3)
    .map(({ city, users }) => `${city} ${users}`)
    .join(' · ');
