/** The rounds that are planned ahead. */
export interface Rotation {
  createPlan(plan: { name: string; firstDate: string; roundCount: number; intervalDays: number }): void;
  previewRound(planId: string, roundId: string): void;
  /** Only the round that is shown, once all before it are saved. */
  saveRound(planId: string, roundId: string): void;
  rescheduleRound(planId: string, roundId: string, date: string): void;
  deletePlan(planId: string): void;
}

export function useRotation(): Rotation {
  const nothingYet = () => {};
  return {
    createPlan: nothingYet,
    previewRound: nothingYet,
    saveRound: nothingYet,
    rescheduleRound: nothingYet,
    deletePlan: nothingYet,
  };
}
