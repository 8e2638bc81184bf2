/** A sheet of its own; on phones one that is closed at first. */
export function PrivateProfileSection() {
  return null;
}
