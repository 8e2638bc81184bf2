import { randomUuidV4 } from '#core/random-uuid.ts';
import { trackUsage } from '#core/telemetry/usage-events.ts';

export type ImportMethod = 'excel' | 'paste' | 'manual';
export type FailureStage = 'parse' | 'smart_parse' | 'precheck' | 'commit' | 'manual' | 'manual_commit';

/** One try to bring students in; its events belong together. */
export function createAttempts() {
  let attempt: { attemptId?: string; importMethod: ImportMethod | 'unknown' } = { importMethod: 'unknown' };
  return {
    start(importMethod = attempt.importMethod) {
      attempt = { attemptId: randomUuidV4(), importMethod };
    },
    track: (eventName: string) => trackUsage(eventName, attempt),
    trackFailure: (failureStage: FailureStage) =>
      trackUsage('student_import_failed', { ...attempt, failureStage, errorCode: 'CLIENT_ERROR' }),
  };
}
