/*
 * Shows the pets of a whole class: a summary with the class partner on top, then the nominations
 * that wait for review, then a card for each balance. All data comes from the page object; the
 * state kept here is merely which form stands open. The panel reads the time once and passes it
 * down, so that the mood of the class and those of the students are judged at the same moment.
 * Profiles, island pets and cards are joined to the balances by student id.
 */
import { useState } from 'react';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Yabao } from '#core/kit/Yabao.tsx';
import { classPetMood } from '../../../model/pet-growth.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { MoodBadge } from './MoodBadge.tsx';
import { PetCard } from './PetCard.tsx';
import { PetReviews } from './PetReviews.tsx';
import { PetSprite } from './PetSprite.tsx';

/** The pets of a class. They live on what their students do; of themselves nothing is kept but name and species. */
export function PetParkPanel({ page }: { page: GrowthPage }) {
  // Read anew at each drawing and not by a timer, so a mood can change only when the panel is
  // drawn again.
  const now = Date.now();
  // Left undefined while balances are loading or in trouble. The summary then shows a dash and the
  // badge is left out, instead of a mood drawn from incomplete data.
  const mood = page.isLoading || page.problem ? undefined : classPetMood(page.balances, now);
  const className = page.currentClass?.name;
  return (
    <div className="flex flex-col gap-4 max-md:gap-2">
      <Sheet className="px-5 py-4 max-md:px-4">
        <div className="flex items-center gap-4">
          <PetSprite mood={mood} size={88} />
          <div className="min-w-0 flex-1">
            <h2 className="font-semibold text-dialog text-ink">{className && `${className} · `}班级伙伴芽宝</h2>
            <p className="mt-0.5 text-small">{mood ? summaryOf(page) : '—'}</p>
          </div>
          {mood && <MoodBadge mood={mood} />}
        </div>
        <p className="mt-3 border-line border-t pt-3 text-ink-3 text-note">
          宠物等级与心情由本班成长值账本实时推导，不另外存储；昵称与种类是经班主任审核的档案事实。小岛宠物的孵化、智力、健康、心情、旅行足迹来自学生端班级小岛宠物游戏，实时同步、只读展示。改名卡、更换宠物卡在星粒商城上架后由学生兑换获得。
        </p>
      </Sheet>
      <PetReviews page={page} />
      <StudentPets page={page} now={now} />
    </div>
  );
}

function summaryOf({ balances, islandPets }: GrowthPage): string {
  const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);
  // Only hatched pets enter the average, since the others would pull it down: 80 and 91 give 171 /
  // 2 = 85.5, shown as 86. With none hatched the divisor becomes 1, so the result is 0 and not
  // NaN. The share of hatched pets is measured against all balances, and travel and souvenirs are
  // summed over all island pets.
  const hatched = islandPets.filter((pet) => pet.hatched);
  return [
    `全班累计成长值 ${sum(balances.map(({ growthValueBalance }) => growthValueBalance))}`,
    `星粒余额 ${sum(balances.map(({ beanBalance }) => beanBalance))}`,
    `${balances.length} 名学生`,
    `小岛宠物已孵化 ${hatched.length}/${balances.length}`,
    `平均智力 ${Math.round(sum(hatched.map(({ intelligence }) => intelligence)) / (hatched.length || 1))}`,
    `足迹 ${sum(islandPets.map(({ visitedCount }) => visitedCount))} 站`,
    `纪念品 ${sum(islandPets.map(({ souvenirCount }) => souvenirCount))} 件`,
  ].join(' · ');
}

function StudentPets({ page, now }: { page: GrowthPage; now: number }) {
  // One form of each kind stands open in the whole park.
  const [startingId, setStartingId] = useState<string | null>(null);
  // Holds one id for the whole list, so opening another card replaces it and closes the form that
  // was open before.
  const [usedCardId, setUsedCardId] = useState<string | null>(null);
  const { problem, isLoading, balances, petProfiles, islandPets, petCards, petRequests } = page;
  // The order of these checks matters: an empty list means that there are no records only once
  // loading is over and has not failed. The hooks must stay above these returns, as React needs
  // them called in the same order each time.
  if (problem) return <StatusPanel tone="error" title="宠物乐园暂时不可用，请点击页面上方“重试”。" />;
  if (isLoading) return <StatusPanel tone="loading" title="正在加载…" />;
  if (balances.length === 0) {
    return (
      <StatusPanel
        illustration={<Yabao mood="sleep" />}
        title="还没有成长记录"
        description="去成长排行记一笔评价，学生的宠物就会醒来。"
      />
    );
  }

  // A card whose nomination is still pending must not be offered a second time, whatever its own
  // status says. With A and B issued and a pending request for A, only B remains; a request in any
  // other status does not hold its card back.
  const asked = new Set(petRequests.filter(({ status }) => status === 'PENDING').map((one) => one.entitlementId));
  const usable = petCards.filter(({ id, status }) => status === 'ISSUED' && !asked.has(id));
  return (
    <Sheet>
      <ul className="grid grid-cols-[repeat(auto-fill,minmax(20rem,1fr))] overflow-hidden">
        {balances.map((balance) => {
          // Fits profiles, island pets and cards alike, as all carry a studentId. Where find meets
          // nothing, the card receives undefined and copes with it.
          const isOwn = ({ studentId }: { studentId: string }) => studentId === balance.studentId;
          return (
            <PetCard
              key={balance.studentId}
              page={page}
              balance={balance}
              profile={petProfiles.find(isOwn)}
              island={islandPets.find(isOwn)}
              cards={usable.filter(isOwn)}
              now={now}
              isStarting={startingId === balance.studentId}
              onStart={setStartingId}
              usedCardId={usedCardId}
              onUseCard={setUsedCardId}
            />
          );
        })}
      </ul>
    </Sheet>
  );
}
