import { useCallback } from 'react';
import { useSearchParams } from 'react-router';

/** null and an empty text take the filter out of the address. */
export type FilterChanges = Record<string, string | number | null>;

/** Filters that stand in the address, so that a view can be sent on. What else stands there is left alone. */
export function useAddressFilters() {
  const [parameters, setParameters] = useSearchParams();
  const change = useCallback(
    (changes: FilterChanges) => {
      // Not `parameters`: what was changed a moment ago may not be drawn yet.
      const next = new URLSearchParams(location.search);
      for (const [name, value] of Object.entries(changes)) {
        if (value === null || value === '') next.delete(name);
        else next.set(name, String(value));
      }
      setParameters(next, { replace: true });
    },
    [setParameters],
  );
  return [parameters, change] as const;
}

/** One of few, or else the usual one. */
export function numberIn<Choice extends number>(
  parameters: URLSearchParams,
  name: string,
  choices: readonly Choice[],
  usual: Choice,
): Choice {
  const asked = Number(parameters.get(name));
  return choices.find((choice) => choice === asked) ?? usual;
}
