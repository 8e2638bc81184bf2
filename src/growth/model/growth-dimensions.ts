/** The five sides of a child that schools report on, in the order in which they are always named. */
export const GrowthDimensions = [
  { key: 'MORAL', label: '德', name: '思想品德' },
  { key: 'INTELLECTUAL', label: '智', name: '学业水平' },
  { key: 'PHYSICAL', label: '体', name: '身心健康' },
  { key: 'AESTHETIC', label: '美', name: '艺术素养' },
  { key: 'LABOR', label: '劳', name: '劳动实践' },
] as const;

/**
 * Both types are read off the table, so a new entry widens them by itself.
 */
export type GrowthDimensionKey = (typeof GrowthDimensions)[number]['key'];
export type GrowthDimensionLabel = (typeof GrowthDimensions)[number]['label'];

export const growthDimensionKeys = GrowthDimensions.map(({ key }) => key);

export const isGrowthDimensionKey = (value: unknown): value is GrowthDimensionKey =>
  GrowthDimensions.some(({ key }) => key === value);

/**
 * Spaces around the label are forgiven; null or a category of the class's own making gives null.
 */
export const growthDimensionFromCategory = (category: string | null): GrowthDimensionKey | null =>
  GrowthDimensions.find(({ label }) => label === category?.trim())?.key ?? null;

/**
 * Anything that is not a key comes out as 德, null included; isGrowthDimensionKey can tell the two
 * cases apart beforehand.
 */
export const growthDimensionLabel = (dimension: unknown): GrowthDimensionLabel =>
  GrowthDimensions.find(({ key }) => key === dimension)?.label ?? '德';
