/** What the parts share that write: one at a time, and what came of it is shown in one place. */
export interface Writes {
  userId: number;
  canAnnotateUsers: boolean;
  /** What is under way. */
  writing: 'tag' | 'note' | null;
  /** `steps` answers what came of it. */
  write: (kind: 'tag' | 'note', steps: () => Promise<string>, fallback: string) => Promise<boolean>;
}
