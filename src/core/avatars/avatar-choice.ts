type AvatarGender = 'female' | 'male' | 'neutral';

const FEMALE_FACES = 18;
const MALE_FACES = 19;

export function normalizeAvatarGender(value: unknown): AvatarGender {
  const text = String(value ?? '')
    .trim()
    .toUpperCase();
  if (['FEMALE', '女', 'WOMAN', 'WOMEN'].includes(text)) return 'female';
  if (['MALE', '男', 'MAN', 'MEN'].includes(text)) return 'male';
  return 'neutral';
}

/** FNV-1a over UTF-16 units, so that a name keeps its face in every program that draws it. */
export function avatarSeedHash(seed: unknown): number {
  let hash = 2166136261;
  const text = String(seed ?? 'kelvo-profile');
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  return hash >>> 0;
}

/** The shipped face that belongs to a seed. */
export function avatarFileName(seed: unknown, gender?: unknown): string {
  const hint = normalizeAvatarGender(gender);
  const count = hint === 'female' ? FEMALE_FACES : hint === 'male' ? MALE_FACES : FEMALE_FACES + MALE_FACES;
  const index = avatarSeedHash(seed) % count;
  const isMale = hint === 'male' || index >= FEMALE_FACES;
  const number = hint === 'neutral' && isMale ? index - FEMALE_FACES : index;
  return `doru-mixed-${isMale ? 'male' : 'female'}-${String(number + 1).padStart(2, '0')}.svg`;
}

/** The first character of a name, which may take two units of text. */
export function avatarInitial(name: string | null | undefined): string {
  return [...(name ?? '').trim()][0]?.toUpperCase() ?? '演';
}
