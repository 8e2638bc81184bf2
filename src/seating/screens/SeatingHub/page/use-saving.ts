export interface Saving {
  /** Why it can't be saved now; null when it can. */
  blockedReason: string | null;
  canSave: boolean;
  save(): void;
}

export function useSaving(): Saving {
  return { blockedReason: null, canSave: false, save: () => {} };
}
