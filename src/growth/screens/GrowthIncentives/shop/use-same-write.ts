import { useState } from 'react';
import { KelvoApiError } from '#core/request/errors.ts';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';

const isAnswer = (error: unknown) => error instanceof KelvoApiError && error.status < 500;

/** Pressed again because no answer came, it is the same write and done once. Whatever was answered ends it. */
export function useSameWrite() {
  const [keeper] = useState(() => createIdempotencyKeeper());
  return {
    async send<Body>(body: Body, write: (body: Body, key: string) => Promise<unknown>) {
      try {
        await write(body, keeper.keyFor(JSON.stringify(body)));
        keeper.forget();
      } catch (error) {
        if (isAnswer(error)) keeper.forget();
        throw error;
      }
    },
    forget: keeper.forget,
  };
}
