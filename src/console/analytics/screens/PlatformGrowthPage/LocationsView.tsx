/** Where the teachers are: the other view of the growth page. */
export function LocationsView() {
  return null;
}
