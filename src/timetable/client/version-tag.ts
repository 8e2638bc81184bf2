/** `"7"`, from what a header says: `7`, `"7"` or either behind `W/`. Null when it is no version. */
export function versionTag(header: string | null): string | null {
  const [, , version] = /^(?:W\/)?("?)(\d+)\1$/.exec(header?.trim() ?? '') ?? [];
  return version === undefined ? null : `"${version}"`;
}
