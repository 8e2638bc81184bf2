/*
 * Registers three read-only routes that tell where teachers were last seen: the overview, the
 * filtered list and one user. The last two also pass on the context, since what is shown of an
 * address depends on the operator's role.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import { LOCATION_REGIONS } from '../../contract/locations.ts';
import { locationOverview, locationUser, locationUsers } from './locations.ts';

const LOCATIONS = '/api/kelvo/v1/platform/locations';

const place = z.string().max(64).optional();
const Place = z.object({ province: place, city: place, region: z.enum(LOCATION_REGIONS).optional() });
/**
 * The path gives text, hence the coercion. The upper bound is 2147483647, the largest Postgres
 * integer.
 */
const ofUser = {
  params: z.object({
    userId: z.coerce
      .number()
      .int()
      .min(1)
      .max(2 ** 31 - 1),
  }),
};

export function locationsEndpoints(api: Api) {
  api.get(LOCATIONS, forOperators, ({ db }) => locationOverview(db));
  const list = { ...forOperators, query: limitAndOffset(100, 50).extend(Place.shape) };
  api.get(`${LOCATIONS}/users`, list, ({ db, ctx, query }) => locationUsers(db, ctx, query));
  api.get(`${LOCATIONS}/users/:userId`, { ...forOperators, ...ofUser }, ({ db, ctx, params }) =>
    locationUser(db, ctx, params.userId),
  );
}
