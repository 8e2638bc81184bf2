/** The largest picture that the upload screens accept, in bytes. */
export const customAvatarMaxBytes = 1_500_000;

function keyOf(owner: string | number | null | undefined): string {
  return `kelvo.settings.custom-avatar.${owner ?? 'anon'}`;
}

/** The picture that a user chose in this browser, as a data address. */
export function readCustomAvatar(owner: string | number | null | undefined): string | undefined {
  try {
    const picture = localStorage.getItem(keyOf(owner));
    return picture?.startsWith('data:image/') ? picture : undefined;
  } catch {
    return undefined;
  }
}

/** Returns whether the browser had room for it. */
export function saveCustomAvatar(owner: string | number | null | undefined, picture: string): boolean {
  try {
    localStorage.setItem(keyOf(owner), picture);
    return true;
  } catch {
    return false;
  }
}

export function clearCustomAvatar(owner: string | number | null | undefined): void {
  try {
    localStorage.removeItem(keyOf(owner));
  } catch {
    // Without storage there is nothing to forget.
  }
}
