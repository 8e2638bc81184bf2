import * as z from 'zod/mini';

export const seatingRules = z.record(z.string(), z.unknown());
