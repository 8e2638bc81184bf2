/*
 * Puts the shop of a class together: schemes, student picker and rewards in one sheet, the
 * redemption records beside it, and the dialogs that confirm or cancel a redemption. The chosen
 * student is kept by the caller, so a pick goes up and returns as chosenStudentId. Pressing a
 * reward joins its id with that student's and opens the confirmation, while cancelling starts from
 * a record. Adding a reward and saving a scheme are only reported to the caller.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { useOpening } from '#core/kit/use-opening.ts';
import type { Redemption } from '../../../contract/class-shop.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { CancelRedemptionDialog } from './CancelRedemptionDialog.tsx';
import { RedeemStudentPicker } from './RedeemStudentPicker.tsx';
import { type RedemptionChoice, RedemptionConfirmDialog } from './RedemptionConfirmDialog.tsx';
import { RedemptionRecordsCard } from './RedemptionRecordsCard.tsx';
import { RewardSchemeBar } from './RewardSchemeBar.tsx';
import { RewardShopGrid } from './RewardShopGrid.tsx';

/** The shop in which the students of a class spend their 星粒. */
export function RewardShop({
  page,
  chosenStudentId,
  onStudentChange,
  onAddReward,
  onSaveScheme,
}: {
  page: GrowthPage;
  chosenStudentId: string | undefined;
  onStudentChange: (studentId: string) => void;
  onAddReward: () => void;
  onSaveScheme: () => void;
}) {
  const { balances, rewards, canWrite, isBusy } = page;
  // An id that is not among these balances, such as one left from another class, falls back to the
  // first student. Only an empty class gives undefined, and then the grid is told that nothing can
  // be redeemed.
  const student = balances.find(({ studentId }) => studentId === chosenStudentId) ?? balances[0];
  // A dialog keeps what it was opened for, whatever happens behind it.
  const redeeming = useOpening<RedemptionChoice>();
  // Closing sets isOpen to false and keeps the record, so the dialog stays mounted with its
  // content. The record is compared by identity on closing: if the answer for A comes while B is
  // being asked about, B stays open.
  const [cancelling, setCancelling] = useState<{ redemption: Redemption; isOpen: boolean }>();

  // The key on the cancel dialog gives each redemption its own instance, so a reason typed for one
  // is not carried over to another.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-x-6 gap-y-4 max-md:gap-y-2 @min-[1020px]:grid-cols-[minmax(0,1fr)_20rem]">
      <Sheet>
        <SheetHead title="本班星粒商城" description="每个班级拥有独立奖品和库存。">
          <Button variant="secondary" disabled={!canWrite || isBusy || rewards.length === 0} onClick={onSaveScheme}>
            保存为方案
          </Button>
          <Button disabled={!canWrite || isBusy} onClick={onAddReward}>
            <Plus />
            添加奖品
          </Button>
        </SheetHead>
        <RewardSchemeBar page={page} />
        <RedeemStudentPicker page={page} student={student} onChange={onStudentChange} />
        <RewardShopGrid
          page={page}
          canRedeem={student !== undefined}
          onRedeem={(rewardId) => student && redeeming.open({ studentId: student.studentId, rewardId })}
        />
      </Sheet>
      <RedemptionRecordsCard
        page={page}
        pendingRedemptionId={cancelling?.isOpen ? cancelling.redemption.id : null}
        onCancelRedemption={(redemption) => setCancelling({ redemption, isOpen: true })}
      />
      {redeeming.subject && (
        <RedemptionConfirmDialog
          page={page}
          choice={redeeming.subject}
          open={redeeming.isOpen}
          onClose={redeeming.close}
        />
      )}
      {cancelling && (
        <CancelRedemptionDialog
          key={cancelling.redemption.id}
          page={page}
          redemption={cancelling.redemption}
          open={cancelling.isOpen}
          // A late answer closes its own question alone.
          onClose={() =>
            setCancelling((now) => (now?.redemption === cancelling.redemption ? { ...now, isOpen: false } : now))
          }
        />
      )}
    </div>
  );
}
