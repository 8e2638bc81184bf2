/** A phone has room for one day. */
export function defaultTimetableView(): 'day' | 'week' {
  return window.matchMedia('(max-width: 767px)').matches ? 'day' : 'week';
}
