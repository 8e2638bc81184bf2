/*
 * Fills a sample class with rewards, pets, purchases, pet cards and requests, and gives its
 * teacher a reward scheme. Each insert returns ids which the next one needs: rewards lead to
 * redemptions, redemptions to cards, and cards to requests. Purchases are limited by the balances
 * read from the database, so the beans to be spent have to be booked before sampleShop runs.
 */
import { addCalendarDays, mondayOf, shanghaiToday } from '#core/time/school-dates.ts';
import type { SampleClass } from '#roster/service/sample.ts';
import { drawer } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { petSpeciesKeys } from '../../model/pet-species.ts';
import { readBalances } from '../ledger/balances.ts';
import { classRewards, petCards, petProfiles, petRequests, redemptions, rewardSchemes } from '../tables.ts';

// biome-ignore format: a table, one row a line
const REWARDS = [
  { name: '笔记本', description: '方格，B5', beanCost: 15, stock: 18 },
  { name: '中性笔一支', description: null, beanCost: 8, stock: 34 },
  { name: '免一次抄写作业', description: '提前一天告诉科代表', beanCost: 30, stock: 6 },
  { name: '选一周的座位', description: '和同桌商量好', beanCost: 45, stock: 2 },
  { name: '午间点歌', description: '周五午休，一首', beanCost: 12, stock: 0 },
  { name: '宠物改名卡', description: null, beanCost: 20, stock: 9, kind: 'PET_RENAME' as const },
  { name: '更换宠物卡', description: null, beanCost: 40, stock: 5, kind: 'PET_SPECIES_CHANGE' as const },
];
const PET_NAMES = '团子 小满 可乐 阿福 豆包 米粒 闪电 芝麻 年糕 旺财 小七 布丁'.split(' ');

/** What the class sells, what was bought with the 星粒 of the term, and the pets that grew with it. */
export async function sampleShop(db: Db, { classId, teacherId, studentIds }: SampleClass, seed: number) {
  const draw = drawer(seed * 911 + 5);
  const rewards = await db
    .insert(classRewards)
    .values(REWARDS.map((reward) => ({ ...reward, classId })))
    .returning();
  // Students dropped by the filter have no pet, yet they can still buy a pet card below, since
  // buyers come from the balances.
  await db.insert(petProfiles).values(
    studentIds
      .filter(() => draw.chance(0.8))
      .map((studentId) => ({
        ...{ classId, studentId, speciesKey: draw.pick(petSpeciesKeys) },
        nickname: draw.chance(0.7) ? draw.pick(PET_NAMES) : null,
      })),
  );

  // Each student buys at most one reward, so comparing one cost with the balance is enough; a
  // second purchase would have to count the first.
  const bought = (await readBalances(db, 'Asia/Shanghai', classId)).flatMap(({ studentId, beanBalance }) => {
    const reward = draw.pick(rewards);
    if (reward.beanCost > beanBalance || draw.chance(0.4)) return [];
    // Goes back one to six weeks, to the Monday of that week, then on to a weekday. Draws of 2 and
    // 3 give 21 days back and then the Thursday.
    const day = addCalendarDays(mondayOf(addCalendarDays(shanghaiToday(), -7 * draw.below(6) - 7)), draw.below(5));
    // Minutes start at 10 so that they have two digits, as the date format needs. The offset fixes
    // Shanghai time whatever the zone of the machine.
    const redeemedAt = new Date(`${day}T12:${10 + draw.below(40)}:00+08:00`);
    const { id: rewardId, name: rewardName, beanCost } = reward;
    return [{ classId, studentId, rewardId, rewardName, beanCost, redeemedAt, redeemedBy: teacherId }];
  });
  const paid = await db.insert(redemptions).values(bought).returning();

  const cards = paid.flatMap(({ id: redemptionId, rewardId, studentId, redeemedAt: createdAt }) => {
    // A redemption does not store the kind of its reward, so it is looked up here; generic rewards
    // yield no card.
    const kind = rewards.find(({ id }) => id === rewardId)?.kind;
    return kind && kind !== 'GENERIC' ? [{ classId, studentId, redemptionId, kind, createdAt }] : [];
  });
  // Drizzle throws on an empty list of values, and a draw may well contain no pet card.
  const issued = cards.length > 0 ? await db.insert(petCards).values(cards).returning() : [];
  // Every second card is already to be used.
  const wishes = issued
    .filter((_, index) => index % 2 === 0)
    .map(({ id: cardId, kind, studentId, createdAt }) => ({
      ...{ classId, studentId, cardId, kind, createdAt, updatedAt: createdAt },
      ...(kind === 'PET_RENAME'
        ? { proposedNickname: draw.pick(PET_NAMES) }
        : { proposedSpeciesKey: draw.pick(petSpeciesKeys) }),
    }));
  if (wishes.length > 0) await db.insert(petRequests).values(wishes);
}

/** Kept once by each teacher who has a class in an account. */
export async function sampleScheme(db: Db, { accountId, teacherId: userId }: SampleClass) {
  // `GENERIC` is set after the spread and wins over a kind from REWARDS. That fits the first four,
  // which have none; a pet card moved among them would lose its kind.
  const items = REWARDS.slice(0, 4).map(({ stock: defaultStock, ...item }, position) => ({
    ...{ ...item, defaultStock, position, id: crypto.randomUUID(), kind: 'GENERIC' as const },
  }));
  await db.insert(rewardSchemes).values({ accountId, userId, name: '第一学期商城方案', items });
}
