/** How many digits of a student number a screen may show. */
export const studentNumberLengths = [1, 2, 3, 4, 5, 6] as const;
export const defaultStudentNumberLength = 2;

/** The last digits, as 07 of S2024007; nothing when the number doesn't end in digits. */
export function formatStudentNumber(studentNo: string, length: number = defaultStudentNumberLength): string {
  const shown = studentNumberLengths.some((known) => known === length) ? length : defaultStudentNumberLength;
  const digits = /\d+$/.exec(studentNo.trim())?.[0];
  return digits ? digits.slice(-shown).padStart(shown, '0') : '';
}

/** Marks everybody who shares a name with someone. */
export function markDuplicateNames(names: readonly string[]): string[] {
  return names.map((name) => (name && names.indexOf(name) !== names.lastIndexOf(name) ? `${name}*` : name));
}
