/*
 * Lists the pending nominations and lets the teacher approve or reject each one with a written
 * reason. The panel filters the requests of the page, and each row keeps its own opinion, so text
 * typed for one student does not touch another. A decision goes through page.runLockedWrite, and
 * the row disappears once the page no longer lists the request as pending.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { reviewPetRequest } from '../../../client/class-pets.ts';
import type { PetNomination } from '../../../contract/class-pets.ts';
import { findPetSpecies } from '../../../model/pet-species.ts';
import type { GrowthPage } from '../use-growth-page.ts';

/** What students wish for their pets, until the teacher has said yes or no. */
export function PetReviews({ page }: { page: GrowthPage }) {
  const pending = page.petRequests.filter(({ status }) => status === 'PENDING');
  // Draws nothing at all, not even a heading, for someone who may not write or when nothing is
  // waiting.
  if (!page.canWrite || pending.length === 0) return null;
  return (
    <Sheet>
      <SheetHead title="待审核提名（班主任）" count={`${pending.length} 条`} />
      <ul>
        {pending.map((nomination) => (
          <Review key={nomination.id} page={page} nomination={nomination} />
        ))}
      </ul>
    </Sheet>
  );
}

function wishOf({ requestKind, proposedNickname, proposedSpeciesKey }: PetNomination): string {
  if (requestKind === 'PET_RENAME') return `提名昵称「${proposedNickname ?? ''}」`;
  // A key that the catalog does not know is shown as it is, so the teacher still sees what was
  // asked for.
  return `提名更换为 ${findPetSpecies(proposedSpeciesKey)?.name ?? proposedSpeciesKey ?? ''}`;
}

function Review({ page, nomination }: { page: GrowthPage; nomination: PetNomination }) {
  const [opinion, setOpinion] = useState('');
  const reason = opinion.trim();
  // The length is taken after trimming, so one character between spaces counts as 1 and keeps both
  // buttons locked. Rejecting needs a reason just as approving does.
  const isDisabled = page.isBusy || reason.length < 2;
  const name = page.balances.find(({ studentId }) => studentId === nomination.studentId)?.fullName ?? '未知学生';
  // The version goes along with the id, so the request names the state of the nomination that was
  // on the screen.
  const review = (approve: boolean) =>
    page.runLockedWrite(() => reviewPetRequest(nomination.id, nomination.version, approve, reason), {
      failure: '提名审核失败，请稍后重试',
    });
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 border-line border-t px-5 py-2.5 max-md:px-4">
      <p className="min-w-0 flex-1 break-words">
        <span className="font-semibold text-ink">{name}</span> {wishOf(nomination)}
      </p>
      <div className="flex gap-2 max-md:w-full max-md:flex-wrap max-md:justify-end">
        <TextInput
          aria-label={`${name}的审核意见`}
          placeholder="审核意见（至少 2 字）"
          maxLength={500}
          value={opinion}
          onChange={(event) => setOpinion(event.target.value)}
          className="md:w-60"
        />
        <Button once variant="secondary" disabled={isDisabled} onClick={() => review(true)}>
          通过
        </Button>
        <Button once variant="ghost" disabled={isDisabled} onClick={() => review(false)}>
          驳回
        </Button>
      </div>
    </li>
  );
}
