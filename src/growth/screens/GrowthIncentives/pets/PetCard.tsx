/*
 * Draws one student's pet as a list item. The figures are derived at drawing time: growth value
 * gives level and progress, the level gives the stage, and the time of the last record gives the
 * mood, while name and species come from the stored profile. Below them stand the row of growth
 * forms, the island pet if there is one, and the ways to change the pet. Which form stands open is
 * held by the parent: the card is told by props and answers through callbacks.
 */
import { Lock } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { localDateString } from '#core/kit/calendar-days.ts';
import { ProgressBar } from '#core/kit/Progress.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import type { PetEntitlement, PetIslandState, PetProfile } from '../../../contract/class-pets.ts';
import type { GrowthBalance } from '../../../contract/growth-ledger.ts';
import {
  PET_STAGES,
  petLevelProgress,
  petMood,
  petStageForLevel,
  resolvePetIdentity,
} from '../../../model/pet-growth.ts';
import type { PetSpecies } from '../../../model/pet-species.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { MoodBadge } from './MoodBadge.tsx';
import { FirstPetForm, PetCardForm } from './PetForms.tsx';
import { PetSprite } from './PetSprite.tsx';
import { petGround } from './pet-ground.ts';

/**
 * Keyed by plain string, so the compiler does not demand an entry for a new card type. A type
 * without an entry is still offered on its button, under the general word 宠物卡.
 */
const CARD_NAMES: Record<string, string> = { PET_RENAME: '改名卡', PET_SPECIES_CHANGE: '更换宠物卡' };

interface PetCardProps {
  page: GrowthPage;
  balance: GrowthBalance;
  /**
   * Undefined for a student without a stored profile; the card is then still drawn, with what
   * resolvePetIdentity gives for the student id.
   */
  profile: PetProfile | undefined;
  /**
   * Undefined leaves the island part out altogether, which differs from an island whose pet has
   * not hatched: that one gets a sentence of its own.
   */
  island: PetIslandState | undefined;
  /** Cards for a new name or species that the student has bought and not yet used. */
  cards: PetEntitlement[];
  /**
   * The moment against which the mood is judged. It is handed in, not read here, so that cards
   * drawn together agree.
   */
  now: number;
  isStarting: boolean;
  /**
   * Called with the student's id to open the first form and with null to close it; onUseCard
   * follows the same rule with the id of a card.
   */
  onStart: (studentId: string | null) => void;
  usedCardId: string | null;
  onUseCard: (cardId: string | null) => void;
}

/** One student's pet: how it is, what it will become, and what may be changed of it. */
export function PetCard({ page, balance, profile, island, cards, now, ...open }: PetCardProps) {
  const { studentId, studentNo, fullName, growthValueBalance, beanBalance, lastOccurredAt } = balance;
  // The flag initialized divides the two ways to change a pet: until it is set the free first form
  // is offered, and from then on the cards. The two are never shown together, even if the student
  // already holds cards.
  const { species, nickname, initialized } = resolvePetIdentity(profile, studentId);
  const { level, expPercent } = petLevelProgress(growthValueBalance);
  const mood = petMood(lastOccurredAt, now);
  // Locks just the buttons that open a form. A form that is already open stays on the screen and
  // applies its own lock.
  const cannotOpen = page.isBusy || Boolean(page.problem);

  return (
    <li className="-mr-px -mb-px flex flex-col gap-3 border-line-strong border-r border-b border-dashed px-5 py-4 max-md:px-4">
      <div className="flex gap-3">
        <PetSprite species={species} level={level} mood={mood} className={petGround(species)} />
        <div className="min-w-0 flex-1">
          <div className="flex items-start gap-2">
            <h3 className="min-w-0 flex-1 break-words font-semibold text-ink text-lead">
              {nickname && `${nickname} · `}
              {nameBesideNumber(balance)}
            </h3>
            <MoodBadge mood={mood} />
          </div>
          <p className="text-ink-3 text-note">
            {species.name}
            {!initialized && '（待初始化）'}
            {studentNo && ` · ${studentNo}`}
          </p>
          <p className="text-note">{petStageForLevel(level).name}</p>
          <div className="mt-1.5 flex items-center gap-2 text-note">
            <strong className="font-semibold text-ink">Lv.{level}</strong>
            <ProgressBar slim percent={expPercent} label={`${fullName} 的宠物经验`} className="flex-1" />
            <span className="text-ink-3">{expPercent}%</span>
          </div>
        </div>
      </div>
      <p className="text-note">
        成长值 {growthValueBalance} · 星粒 {beanBalance} · {lastRecord(lastOccurredAt)}
      </p>
      <Forms species={species} level={level} />
      {island && <Island state={island} />}
      {page.canManagePoints &&
        !initialized &&
        (open.isStarting ? (
          <FirstPetForm page={page} studentId={studentId} onClose={() => open.onStart(null)} />
        ) : (
          <Button variant="secondary" size="sm" disabled={cannotOpen} onClick={() => open.onStart(studentId)}>
            初始化宠物（首次免费）
          </Button>
        ))}
      {page.canManagePoints &&
        initialized &&
        cards.map((card) =>
          open.usedCardId === card.id ? (
            <PetCardForm key={card.id} page={page} card={card} onClose={() => open.onUseCard(null)} />
          ) : (
            <Button
              key={card.id}
              variant="secondary"
              size="sm"
              disabled={cannotOpen}
              onClick={() => open.onUseCard(card.id)}
            >
              使用{CARD_NAMES[card.entitlementType] ?? '宠物卡'}（代录学生提名）
            </Button>
          ),
        )}
    </li>
  );
}

/**
 * Null becomes an empty string, which gives an invalid date whose getTime is NaN. A missing time
 * and an unreadable one thus end in the same words, and localDateString never receives an invalid
 * date.
 */
function lastRecord(time: string | null): string {
  const moment = new Date(time ?? '');
  return Number.isNaN(moment.getTime()) ? '暂无成长记录' : `最近记录 ${localDateString(moment)}`;
}

/** What the pet was, is and will be; what is to come stays a secret. */
function Forms({ species, level }: { species: PetSpecies; level: number }) {
  // The current stage is found by key, but a stage counts as unlocked when the level has reached
  // its minLevel. Unlocked stages are drawn with their own minLevel instead of the pet's level;
  // with the pet's level, the earlier stages would all show the present form.
  const current = petStageForLevel(level);
  // Takes the first stage that starts above the level, so PET_STAGES must stand in rising order.
  // If stages began at 1, 10 and 20, level 10 would announce 20, as the comparison is strict, and
  // level 20 would find nothing and get the closing words.
  const next = PET_STAGES.find(({ minLevel }) => minLevel > level);
  return (
    <div>
      <p className="text-ink-3 text-note">{next ? `Lv.${next.minLevel} 揭晓下一形态` : '已进化为神兽形态'}</p>
      <ol aria-label={`${species.name}的成长形态`} className="mt-1.5 grid grid-cols-3 text-center text-note">
        {PET_STAGES.map(({ key, name, minLevel }) => (
          <li
            key={key}
            aria-current={key === current.key ? 'step' : undefined}
            className="flex flex-col items-center gap-0.5 rounded-control py-1.5 aria-[current]:bg-primary-soft"
          >
            {level >= minLevel ? (
              <>
                <PetSprite species={species} level={minLevel} size={56} />
                <span className="text-ink">
                  {name}
                  {key === current.key && ' · 当前'}
                </span>
              </>
            ) : (
              <>
                <span
                  role="img"
                  aria-label={`Lv.${minLevel} 解锁，形态待揭晓`}
                  className="grid size-14 place-items-center rounded-dialog border border-line-strong border-dashed font-semibold text-figure text-ink-3"
                >
                  ?
                </span>
                <span className="flex items-center gap-0.5 text-ink-3">
                  <Lock className="size-3" />
                  未解锁
                </span>
              </>
            )}
            <span className="text-ink-3">Lv.{minLevel}</span>
          </li>
        ))}
      </ol>
    </div>
  );
}

function Island({ state }: { state: PetIslandState }) {
  // Null means there is no value and becomes a dash, while a real 0 is shown as 0. Other numbers
  // are rounded, so 72.6 reads 73.
  const measure = (value: number | null) => (value === null ? '—' : Math.round(value));
  return (
    <div className="border-line border-t pt-2 text-note">
      {state.hatched ? (
        <>
          <p>
            小岛智力 {state.intelligence} · 健康 {state.health}/5
            {state.sick && ' · 生病'}
            {state.title && ` · ${state.title}`}
          </p>
          <p>
            心情 {measure(state.mood)} · 清洁 {measure(state.cleanliness)} · 饱食 {measure(state.hunger)}
          </p>
          <p>
            小岛星粒 {state.beans} · 旅行 {state.visitedCount} 站 · 纪念品 {state.souvenirCount} 件
          </p>
        </>
      ) : (
        <p>小岛宠物还未孵化：学生在学生端领养后会实时同步到这里。</p>
      )}
    </div>
  );
}
