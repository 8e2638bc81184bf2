import { useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { CockpitQuery } from '../../../contract/roster-overview.ts';
import { readCockpitQuery, writeCockpitQuery } from '../../../model/cockpit-query.ts';

const WRITE_DELAY_MS = 300;

/** View, filters, order and search of the roster. They live in the address, so that a reload or a link shows the same. */
export function useCockpitQuery() {
  const [address, setAddress] = useSearchParams();
  const query = readCockpitQuery(address);
  // Typing shows at once; the address follows in a pause, or it would break the input method's word.
  const [search, setSearch] = useState(query.q);

  /** Any change but of the page itself begins at the first page. */
  function change(patch: Partial<CockpitQuery>) {
    setAddress(writeCockpitQuery(address, { ...query, page: 1, ...patch }), { replace: true });
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: `change` belongs to the same address
  useEffect(() => {
    if (search === query.q) return;
    const timer = setTimeout(() => change({ q: search }), WRITE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [search, address]);

  function clearFilters() {
    setSearch('');
    change({ view: 'ALL', q: '', attendance: 'ALL', homework: 'ALL' });
  }

  const { view, attendance, homework } = query;
  const isFiltered = search.trim() !== '' || view !== 'ALL' || attendance !== 'ALL' || homework !== 'ALL';
  return { query, change, search, setSearch, isFiltered, clearFilters };
}

export type CockpitQueryControl = ReturnType<typeof useCockpitQuery>;
