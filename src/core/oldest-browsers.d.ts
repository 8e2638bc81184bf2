/*
 * The oldest browsers, Chromium 108 and Safari 16.4, have what `lib` in tsconfig.json names, and these besides.
 */
interface Array<T> {
  findLast<S extends T>(predicate: (value: T, index: number, obj: T[]) => value is S): S | undefined;
  findLast(predicate: (value: T, index: number, obj: T[]) => unknown): T | undefined;
  findLastIndex(predicate: (value: T, index: number, obj: T[]) => unknown): number;
}

interface ReadonlyArray<T> {
  findLast<S extends T>(predicate: (value: T, index: number, obj: readonly T[]) => value is S): S | undefined;
  findLast(predicate: (value: T, index: number, obj: readonly T[]) => unknown): T | undefined;
  findLastIndex(predicate: (value: T, index: number, obj: readonly T[]) => unknown): number;
}
