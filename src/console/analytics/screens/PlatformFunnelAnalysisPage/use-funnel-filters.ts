/*
 * Keeps the funnel filters and the chosen funnel in the address. Reading turns the parameters into
 * a complete FunnelFilters, with usual values where one is absent or unknown; the setters call
 * onChange and then write the difference.
 */
import {
  FUNNEL_CHOICES,
  FUNNEL_WINDOWS,
  type FunnelChoice,
  type FunnelFilters,
  USUAL_FUNNEL_WINDOW,
} from '../../contract/funnels.ts';
import { numberIn, useAddressFilters } from '../../parts/use-address-filters.ts';

/**
 * Serves twice: a value equal to its entry here is written as null, and reset takes its names from
 * these keys.
 */
const USUAL: FunnelFilters = {
  entryDays: USUAL_FUNNEL_WINDOW,
  completionDays: USUAL_FUNNEL_WINDOW,
  registrationMethod: 'ALL',
  plan: 'ALL',
  workspaceKind: 'ALL',
};

function funnelFiltersIn(parameters: URLSearchParams): FunnelFilters {
  const windowIn = (name: string) => numberIn(parameters, name, FUNNEL_WINDOWS, USUAL_FUNNEL_WINDOW);
  const choiceIn = (name: FunnelChoice) => {
    const chosen = parameters.get(name) ?? '';
    // Accepts own keys only, so a word such as toString in the address is not mistaken for a
    // choice and becomes ALL.
    return Object.hasOwn(FUNNEL_CHOICES[name], chosen) ? chosen : 'ALL';
  };
  return {
    entryDays: windowIn('entryDays'),
    completionDays: windowIn('completionDays'),
    registrationMethod: choiceIn('registrationMethod'),
    plan: choiceIn('plan'),
    workspaceKind: choiceIn('workspaceKind'),
  };
}

/** They stand in the address as far as they say something. `onChange` is called before anything else is shown. */
export function useFunnelFilters(onChange: () => void) {
  const [parameters, change] = useAddressFilters();
  return {
    filters: funnelFiltersIn(parameters),
    funnelKey: parameters.get('funnel'),
    setFilter(name: keyof FunnelFilters, value: string | number) {
      onChange();
      change({ [name]: value === USUAL[name] ? null : value });
    },
    reset() {
      onChange();
      // The funnel is not among these names, so a reset leaves the chosen funnel alone.
      change(Object.fromEntries(Object.keys(USUAL).map((name) => [name, null])));
    },
    selectFunnel(key: string) {
      onChange();
      change({ funnel: key });
    },
  };
}
