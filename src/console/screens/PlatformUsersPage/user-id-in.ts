/** The user whose detail an address opens; anything but a plain number is nobody. */
export function userIdIn(parameters: URLSearchParams): number | null {
  const text = parameters.get('userId') ?? '';
  const userId = Number(text);
  return /^[1-9]\d*$/.test(text) && Number.isSafeInteger(userId) ? userId : null;
}
