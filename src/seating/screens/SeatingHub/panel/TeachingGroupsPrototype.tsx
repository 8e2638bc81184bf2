/** A look at groups for teaching, without data. */
export function TeachingGroupsPrototype() {
  return null;
}
