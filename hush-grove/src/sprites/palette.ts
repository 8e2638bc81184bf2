import type { Rgb } from '../colour.ts';

/** Six shades of one plant, from the shadow inside the crown to the leaves that catch the moon. */
export interface Foliage {
  deep: Rgb;
  dark: Rgb;
  mid: Rgb;
  light: Rgb;
  sunlit: Rgb;
  tip: Rgb;
}

export interface Bark {
  dark: Rgb;
  mid: Rgb;
  light: Rgb;
}

function foliage(deep: Rgb, dark: Rgb, mid: Rgb, light: Rgb, sunlit: Rgb, tip: Rgb): Foliage {
  return { deep, dark, mid, light, sunlit, tip };
}

const deepGreen = foliage([14, 34, 36], [24, 58, 48], [42, 90, 58], [74, 126, 68], [118, 166, 82], [172, 206, 116]);
export const OLIVE = foliage([24, 38, 32], [42, 64, 40], [70, 96, 46], [104, 130, 54], [146, 164, 72], [198, 206, 118]);
const coolGreen = foliage([10, 34, 46], [18, 58, 68], [34, 90, 90], [60, 126, 112], [102, 164, 136], [160, 208, 172]);
export const GREY_GREEN = foliage(
  [26, 44, 46],
  [44, 74, 66],
  [72, 108, 84],
  [106, 144, 104],
  [148, 180, 128],
  [198, 216, 166],
);
export const AUTUMN = foliage(
  [50, 26, 24],
  [90, 46, 28],
  [140, 78, 34],
  [186, 118, 46],
  [222, 160, 72],
  [246, 206, 126],
);

export const GREENS = [deepGreen, OLIVE, coolGreen, GREY_GREEN] as const;

export const CONIFERS = [
  foliage([10, 30, 34], [18, 50, 48], [32, 76, 64], [58, 108, 82], [94, 144, 104], [150, 190, 142]),
  foliage([10, 28, 42], [18, 48, 64], [34, 74, 90], [60, 106, 116], [100, 144, 146], [156, 192, 184]),
  foliage([18, 36, 28], [32, 60, 38], [52, 88, 50], [84, 120, 66], [124, 156, 88], [176, 198, 130]),
] as const;

export const BARKS: readonly Bark[] = [
  { dark: [34, 26, 28], mid: [74, 54, 46], light: [128, 98, 78] },
  { dark: [30, 30, 34], mid: [66, 62, 60], light: [116, 108, 98] },
  { dark: [42, 28, 24], mid: [92, 60, 44], light: [150, 106, 76] },
];
export const DEAD_BARK: Bark = { dark: [20, 20, 26], mid: [44, 42, 46], light: [88, 84, 84] };
export const BIRCH_BARK: Bark = { dark: [112, 118, 126], mid: [196, 200, 196], light: [240, 238, 226] };
export const BIRCH_MARK: Rgb = [44, 42, 48];

export const ROCK = { dark: [44, 50, 60], mid: [92, 100, 106], light: [160, 166, 162] } as const satisfies Bark;
export const MOSS: Rgb = [104, 128, 70];
export const STONE: Rgb = [118, 122, 124];
export const LIGHT_STONE: Rgb = [186, 188, 182];

export const GRASS: Rgb = [92, 116, 66];
export const REED: readonly Rgb[] = [
  [112, 118, 64],
  [154, 152, 90],
];
export const SEED_HEAD: Rgb = [112, 72, 46];

/** Cream, pink, lavender, yellow and pale green. */
export const BLOOMS: readonly Rgb[] = [
  [250, 242, 220],
  [244, 168, 184],
  [186, 170, 240],
  [250, 216, 110],
  [206, 240, 190],
];
export const MUSHROOM = { cap: [178, 62, 44], highlight: [230, 122, 88], stem: [236, 222, 196] } as const;

export const IRON: Rgb = [34, 36, 44];
export const GLASS_UNLIT: Rgb = [88, 98, 88];
export const GLASS_LIT: Rgb = [255, 236, 178];
