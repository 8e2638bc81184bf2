/*
 * Derives what a pet looks like and how it feels from its student's id, growth value and last
 * evaluation. Growth gives the level, the level gives the stage, and the mood depends on time
 * alone. A species comes from the profile or, failing that, from a hash of the id.
 */
import { findPetSpecies, type PetSpecies, PetSpeciesCatalog } from './pet-species.ts';

// Level, stage and mood of a pet are worked out from its student's growth, and stored nowhere.

const PET_MAX_LEVEL = 99;
const PET_MOOD_HAPPY_DAYS = 7;
const PET_MOOD_NORMAL_DAYS = 30;
const DAY_MS = 86_400_000;

export interface PetIdentity {
  species: PetSpecies;
  nickname: string | null;
  /** The teacher has set the pet up. */
  initialized: boolean;
}

export function resolvePetIdentity(
  profile: { speciesKey: string; nickname: string | null } | null | undefined,
  studentId: string,
): PetIdentity {
  // A key the catalog doesn't know falls back like a missing profile, but `initialized` still
  // becomes true if a profile exists.
  const species = findPetSpecies(profile?.speciesKey) ?? defaultPetSpecies(studentId);
  return { species, nickname: profile?.nickname ?? null, initialized: Boolean(profile) };
}

/** Always the same one for a student. */
export function defaultPetSpecies(studentId: string): PetSpecies {
  let hash = 5381;
  for (let index = 0; index < studentId.length; index += 1) {
    // `imul` keeps the product within 32 bits, and `>>> 0` makes it unsigned, so the remainder
    // below is never negative. For the id `a`, 5381 * 33 ^ 97 is 177604, which picks index 4, the
    // fox.
    hash = (Math.imul(hash, 33) ^ studentId.charCodeAt(index)) >>> 0;
  }
  return PetSpeciesCatalog[hash % PetSpeciesCatalog.length] ?? PetSpeciesCatalog[0];
}

export interface PetLevelProgress {
  level: number;
  expPercent: number;
  currentThreshold: number;
  nextThreshold: number;
}

/** The growth value at which a level begins. */
const levelThreshold = (level: number) => 5 * level * (level - 1);
/**
 * Fractions are cut off; NaN and infinite values count as the least.
 */
const atLeast = (least: number, value: number) => (Number.isFinite(value) ? Math.max(least, Math.floor(value)) : least);

export function petLevelProgress(growthValue: number): PetLevelProgress {
  const grown = atLeast(0, growthValue);
  let level = 1;
  // Levels begin at 0, 10, 30, 60 and so on: 12 reaches level 2 but not 3.
  while (level < PET_MAX_LEVEL && levelThreshold(level + 1) <= grown) level += 1;
  const [currentThreshold, nextThreshold] = [levelThreshold(level), levelThreshold(level + 1)];
  // For 12 this is (12 - 10) / (30 - 10), or 10 %. Rounding down keeps 100 for the highest level.
  const share = (grown - currentThreshold) / (nextThreshold - currentThreshold);
  return {
    level,
    expPercent: level === PET_MAX_LEVEL ? 100 : Math.floor(share * 100),
    currentThreshold,
    nextThreshold,
  };
}

/**
 * Must stay in ascending order of `minLevel`, because the last match wins.
 */
export const PET_STAGES = [
  { key: 'baby', name: '幼年期', minLevel: 1, index: 0 },
  { key: 'growing', name: '灵兽期', minLevel: 10, index: 1 },
  { key: 'evolved', name: '神兽期', minLevel: 25, index: 2 },
] as const;
export type PetStage = (typeof PET_STAGES)[number];

export function petStageForLevel(level: number): PetStage {
  const whole = atLeast(1, level);
  return PET_STAGES.findLast(({ minLevel }) => whole >= minLevel) ?? PET_STAGES[0];
}

export type PetMood = 'happy' | 'normal' | 'sleepy';

export function petMood(lastOccurredAt: string | null | undefined, now: number = Date.now()): PetMood {
  // A missing or unreadable time gives NaN, fails both comparisons and ends as sleepy.
  const days = (now - Date.parse(lastOccurredAt ?? '')) / DAY_MS;
  if (days <= PET_MOOD_HAPPY_DAYS) return 'happy';
  return days <= PET_MOOD_NORMAL_DAYS ? 'normal' : 'sleepy';
}

/** The class's pets feel as the one whose student was evaluated last. */
export function classPetMood(balances: readonly { lastOccurredAt: string | null }[], now?: number): PetMood {
  let latest: string | null = null;
  for (const { lastOccurredAt } of balances) {
    // Compares parsed instants, not text, so differing time offsets don't mislead it.
    if (lastOccurredAt && (latest === null || Date.parse(lastOccurredAt) > Date.parse(latest))) latest = lastOccurredAt;
  }
  return petMood(latest, now);
}
