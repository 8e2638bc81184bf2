/*
 * Turns address parameters into log filters, giving a default for what is missing or invalid.
 */
import { type ErrorLogFilters, type ErrorLogResolution, LOG_RESOLUTIONS, LOG_WINDOWS } from '../../contract/errors.ts';
import { numberIn } from '../../parts/use-address-filters.ts';

/**
 * Uses hasOwn and not the in operator, which would accept inherited names such as 'toString'.
 */
const isResolution = (text: string | null): text is ErrorLogResolution =>
  text !== null && Object.hasOwn(LOG_RESOLUTIONS, text);

/** What the address asks for; what makes no sense there is as if it were missing. */
export function readLogFilters(parameters: URLSearchParams): ErrorLogFilters {
  const resolution = parameters.get('resolution');
  // A missing offset is Number(null), which is 0; '1.5' and '-50' become numbers but fail the
  // check below.
  const offset = Number(parameters.get('offset'));
  return {
    days: numberIn(parameters, 'days', LOG_WINDOWS, 7),
    resolution: isResolution(resolution) ? resolution : 'ALL',
    offset: Number.isSafeInteger(offset) && offset > 0 ? offset : 0,
    route: parameters.get('route') || undefined,
    message: parameters.get('message') || undefined,
  };
}
