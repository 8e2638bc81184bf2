/** The order takes part in choosing a student's first species. */
export const PetSpeciesCatalog = [
  { key: 'orange-cat', emoji: '🐱', name: '小橘猫' },
  { key: 'shiba', emoji: '🐶', name: '柴犬' },
  { key: 'lop-rabbit', emoji: '🐰', name: '垂耳兔' },
  { key: 'hamster', emoji: '🐹', name: '仓鼠' },
  { key: 'fox', emoji: '🦊', name: '小狐狸' },
  { key: 'panda', emoji: '🐼', name: '熊猫' },
  { key: 'penguin', emoji: '🐧', name: '企鹅' },
  { key: 'unicorn', emoji: '🦄', name: '独角兽' },
  { key: 'turtle', emoji: '🐢', name: '小乌龟' },
  { key: 'owl', emoji: '🦉', name: '猫头鹰' },
] as const;

/**
 * Derived from the catalog, so a new entry widens the type by itself.
 */
export type PetSpecies = (typeof PetSpeciesCatalog)[number];

/**
 * In catalog order, as the hash and the picture cuts also count by position.
 */
export const petSpeciesKeys = PetSpeciesCatalog.map(({ key }) => key);

/**
 * Null for a missing or unknown key lets the caller choose a fallback, as `resolvePetIdentity`
 * does.
 */
export const findPetSpecies = (key: string | null | undefined): PetSpecies | null =>
  PetSpeciesCatalog.find((species) => species.key === key) ?? null;
