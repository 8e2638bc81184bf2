/*
 * Keeps the lists and the chosen codes of three dependent region levels in one state. Provinces
 * are loaded on request through loadProvinces; each choice then empties the levels below and
 * fetches the next list.
 */
import { useCallback, useState } from 'react';
import { listRegions } from '#school/client/organization-api.ts';
import { type Region, type RegionLevel, regionLevels } from '#school/contract.ts';

type ForEach<Value> = Record<RegionLevel, Value>;

/**
 * Lists and codes share one state, so a choice and the emptying below it show in the same render.
 */
interface Choice {
  options: ForEach<Region[]>;
  /** The code chosen at each level, or empty. */
  chosen: ForEach<string>;
}

const nothing: Choice = {
  options: { province: [], city: [], district: [] },
  chosen: { province: '', city: '', district: '' },
};

/** Choosing at one level empties those below it. */
function choose({ options, chosen }: Choice, level: RegionLevel, code: string): Choice {
  // For the level 'province' this holds the city and the district.
  const below = regionLevels.slice(regionLevels.indexOf(level) + 1);
  return {
    options: { ...options, ...Object.fromEntries(below.map((lower) => [lower, []])) },
    chosen: { ...chosen, [level]: code, ...Object.fromEntries(below.map((lower) => [lower, ''])) },
  };
}

/** A province, a city in it and a district there, each as far as it is chosen. */
export function useRegionChoice() {
  const [choice, setChoice] = useState(nothing);

  // Keeps its identity between renders, so an effect can depend on it without running again each
  // time.
  const loadProvinces = useCallback(async () => {
    // A failed request leaves the present list as it is.
    const province = await listRegions('province').catch(() => undefined);
    if (province) setChoice((present) => ({ ...present, options: { ...present.options, province } }));
  }, []);

  async function chooseRegion(level: RegionLevel, code: string) {
    // Comes before the request, so old lists vanish at once and the check after the answer has
    // this code to compare with.
    setChoice((present) => choose(present, level, code));
    const lower = regionLevels[regionLevels.indexOf(level) + 1];
    // Nothing is fetched when the choice was cleared or the lowest level is reached.
    if (!code || !lower) return;
    const regions = await listRegions(lower, code).catch(() => []);
    setChoice((present) =>
      // Meanwhile another one may be chosen.
      present.chosen[level] === code ? { ...present, options: { ...present.options, [lower]: regions } } : present,
    );
  }

  // Null while nothing is chosen or the code is not in the loaded list.
  const nameAt = (level: RegionLevel) =>
    choice.options[level].find(({ code }) => code === choice.chosen[level])?.name ?? null;
  const names = { province: nameAt('province'), city: nameAt('city'), district: nameAt('district') };
  return { ...choice, names, loadProvinces, chooseRegion };
}

export type RegionChoice = ReturnType<typeof useRegionChoice>;
