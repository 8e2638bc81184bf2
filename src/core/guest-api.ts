/*
 * Answers a guest's API call with the refusal, whatever the path.
 */
import { guestRefusal } from './guest-preview.ts';

export function guestApiResponse(_path: string): Response {
  return guestRefusal();
}
