/** A week as a picture: days side by side, periods below one another. */
export interface TimetablePicture {
  title: string;
  days: readonly string[];
  rows: readonly {
    label: string;
    /** One for each day; empty without a lesson. */
    lessons: readonly string[];
    /** The name of the break that follows. */
    breakLabel?: string | null;
  }[];
}

export const lessonInPicture = (name: string | undefined, location: string | null) =>
  [name, location].filter(Boolean).join(' · ');
