import { useEffect, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { type CockpitQuery, LONGEST_SEARCH } from '../../../contract/roster-overview.ts';
import { readCockpitQuery, writeCockpitQuery } from '../../../model/cockpit-query.ts';

const WRITE_DELAY_MS = 300;

/** View, filters, order and search of the roster. They live in the address, so that a reload or a link shows the same. */
export function useCockpitQuery() {
  const [address, setAddress] = useSearchParams();
  const query = readCockpitQuery(address);

  // Two changes right after each other both count: the second is made before the first has come back as the address.
  const latest = useRef(address);
  useEffect(() => {
    latest.current = address;
  }, [address]);

  /** Any change but of the page itself begins at the first page. */
  function change(patch: Partial<CockpitQuery>) {
    latest.current = writeCockpitQuery(latest.current, { page: 1, ...patch });
    setAddress(latest.current, { replace: true });
  }

  // Typing shows at once; the address follows in a pause, or it would break the input method's word.
  const [search, setSearch] = useState(query.q);
  const written = useRef(query.q);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `change` belongs to the same address
  useEffect(() => {
    if (search === query.q) return;
    const timer = setTimeout(() => {
      written.current = search;
      change({ q: search });
    }, WRITE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [search, address]);
  useEffect(() => {
    if (query.q === written.current) return;
    written.current = query.q; // a link led here
    setSearch(query.q);
  }, [query.q]);

  function clearFilters() {
    setSearch('');
    change({ view: 'ALL', q: '', attendance: 'ALL', homework: 'ALL' });
  }

  const { view, attendance, homework } = query;
  return {
    query,
    change,
    search,
    setSearch: (text: string) => setSearch(text.slice(0, LONGEST_SEARCH)),
    isFiltered: search.trim() !== '' || view !== 'ALL' || attendance !== 'ALL' || homework !== 'ALL',
    clearFilters,
  };
}

export type CockpitQueryControl = ReturnType<typeof useCockpitQuery>;
