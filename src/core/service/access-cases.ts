import { randomUUID } from 'node:crypto';
import type { AccessCases } from '#service/access-cases.ts';

/** It concerns only who asks, and asks for a proof that she has just given. */
export const deletionAccess: AccessCases = {
  'POST /api/me/deletion': {
    for: 'HOLDER',
    body: { confirmation: '删除账号', challengeId: randomUUID(), verificationToken: 'never given' },
  },
};
