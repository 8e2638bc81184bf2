import * as z from 'zod/mini';
import type { CadreStore } from '../model/cadre/cadre-store.ts';

/** `store` is read by `readCadreStore`, which says in words what is wrong. */
export const cadreArchitectureSave = z.object({
  /** 0: the class has no chart yet. */
  expectedVersion: z.int().check(z.minimum(0)),
  store: z.unknown(),
});

/** The chart that all teachers of a class share. */
export interface CadreArchitecture {
  classId: string;
  version: number;
  /** null: nobody has saved one yet. */
  store: CadreStore | null;
  updatedAt: string | null;
  /** The save had been done before. */
  idempotentReplay?: boolean;
}
