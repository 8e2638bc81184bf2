/**
 * Maps old addresses to new ones and carries the query along. The organization page is split by
 * its `view` parameter, a circle keeps its id, and other paths are looked up whole.
 */
const organizationViews: Record<string, string> = {
  members: '/school/directory/members',
  departments: '/school/directory/departments',
  classes: '/school/academic/classes',
  permissions: '/school/access/roles',
  security: '/school/security/audit',
};

const successors: Record<string, string> = {
  '/school': '/school/overview',
  '/admin/access': '/school/access/roles',
  '/admin/invitations': '/school/directory/invitations',
  '/school/start': '/community/start',
  '/school/create': '/community/create',
  '/school/friends': '/community/friends',
};

/** Where an old address that carried a query leads now, or nothing. */
export function legacyRedirectTarget(path: string, query: string | URLSearchParams): string | undefined {
  const from = path.replace(/\/+$/, '');
  // A copy, so that deleting `view` below leaves the caller's parameters alone.
  const parameters = new URLSearchParams(query);
  if (from === '/admin/organization') {
    const view = parameters.get('view') ?? '';
    parameters.delete('view');
    return withQuery(lookUp(organizationViews, view) ?? '/school/overview', parameters);
  }
  // Matches exactly one segment after `circle`: `/school/circle/abc` gives `abc`, while
  // `/school/circle/abc/def` finds nothing here or in the table.
  const circle = from.match(/^\/school\/circle\/([^/]+)$/)?.[1];
  const successor = circle ? `/community/circle/${circle}` : lookUp(successors, from);
  return successor && withQuery(successor, parameters);
}

function lookUp(table: Record<string, string>, key: string): string | undefined {
  // Keys come from the address bar; a plain index would return inherited members for `toString`.
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

function withQuery(path: string, parameters: URLSearchParams): string {
  const query = parameters.toString();
  return query ? `${path}?${query}` : path;
}
