import { useLoad } from '#core/request/load.tsx';
import { fetchSchoolFoundationBundle } from '../client/school-foundation.ts';

export const schoolFoundationKey = ['school-foundation'];

/** Catalogue, teachers, classes, relations and units of the account: read once for all parts of a page. */
export const useSchoolFoundation = (enabled = true) =>
  useLoad(schoolFoundationKey, fetchSchoolFoundationBundle, enabled);
