/*
 * Draws a pet as a cut-out of a larger picture sheet, or the class partner as a plain image when
 * no species is given. Both take the same size and name the mood in their accessible text, which
 * is the one place where mood has an effect here.
 */
import { classNames } from '#core/kit/class-names.ts';
import { type PetMood, petStageForLevel } from '../../../model/pet-growth.ts';
import { PET_SHEET, petPicture } from '../../../model/pet-pictures.ts';
import type { PetSpecies } from '../../../model/pet-species.ts';

const MOODS: Record<PetMood, string> = { happy: '开心', normal: '平静', sleepy: '犯困' };

/** A pet in the form of its level; without a species 芽宝, the partner of the class. */
export function PetSprite({
  species,
  level = 1,
  mood = 'normal',
  size = 96,
  className,
}: {
  species?: PetSpecies;
  level?: number;
  mood?: PetMood;
  /** In pixels. */
  size?: number;
  className?: string;
}) {
  if (!species) {
    return (
      <img
        src="/workbench/mascot/kelvo-mascot-loading-static.png"
        alt={`芽宝（${MOODS[mood]}）`}
        width={size}
        height={size}
        className={classNames('shrink-0 object-contain', className)}
      />
    );
  }
  const stage = petStageForLevel(level);
  const { sheet, x, y, width, height } = petPicture(species, stage.key);
  // Fits the longer side into the square and keeps the proportions: a 200 × 100 cut-out at size 96
  // gets 0.48 and becomes 96 × 48. Sheet size and offsets must use the same factor, or a
  // neighbouring picture would show.
  const scale = size / Math.max(width, height);
  return (
    <span
      role="img"
      aria-label={`${species.name} · ${stage.name}（${MOODS[mood]}）`}
      className={classNames('grid shrink-0 place-items-center overflow-hidden rounded-dialog', className)}
      style={{ width: size, height: size }}
    >
      <span
        style={{
          width: width * scale,
          height: height * scale,
          backgroundImage: `url(${sheet})`,
          backgroundSize: `${PET_SHEET.width * scale}px ${PET_SHEET.height * scale}px`,
          backgroundPosition: `${-x * scale}px ${-y * scale}px`,
        }}
      />
    </span>
  );
}
