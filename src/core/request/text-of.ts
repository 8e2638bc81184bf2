/** For answers whose fields may be missing or of another kind. */
export const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
export const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);
