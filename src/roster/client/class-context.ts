/*
 * Fetches what the present user may do in a class and returns it only once its shape is checked.
 * In the guest preview the demo data is asked first, and a class it does not know goes on to the
 * service like any other.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { CLASS_CONTEXT_VERSION, type ClassSpaceContext } from '../contract/class-context.ts';
import { classPath, rosterRequest } from './request.ts';

/** What the present user may do in a class. `report` is told of a failure in place of the usual message. */
export async function getClassSpaceContext(
  classId: string,
  signal?: AbortSignal,
  report?: (error: unknown) => void,
): Promise<ClassSpaceContext> {
  if (isGuestPreview()) {
    const { demoClassSpaceContext } = await import('#core/guest/demo-data.ts');
    const context = demoClassSpaceContext(classId);
    if (context) return context;
  }
  const answer = await rosterRequest(`${classPath(classId)}/context`, { signal }, report);
  // An answer about a different class is refused as well, so permissions of one class are never
  // applied to another.
  if (!isContextOf(classId, answer)) throw new Error('班级空间契约格式无效');
  return answer;
}

function isContextOf(classId: string, answer: unknown): answer is ClassSpaceContext {
  // The version is compared before the space is read, as another version may arrange its fields
  // differently.
  if (!isRecord(answer) || answer.contractVersion !== CLASS_CONTEXT_VERSION || !isRecord(answer.space)) return false;
  const { id, type, authorization } = answer.space;
  return (
    id === classId &&
    (type === 'CLASS' || type === 'CLUB') &&
    isRecord(authorization) &&
    Array.isArray(authorization.allowedActions)
  );
}
