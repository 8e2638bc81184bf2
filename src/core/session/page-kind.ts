/** What the address alone says about who may be on a page. */
export interface PageKind {
  invitation: boolean;
  displayAuthorization: boolean;
  singleSignOn: boolean;
  operator: boolean;
}

let latest: PageKind | undefined;

/** The same object again as long as the kind stays the same. */
export function pageKindOf({ pathname, search }: { pathname: string; search: string }): PageKind {
  const kind: PageKind = {
    invitation: Boolean(new URLSearchParams(search).get('invitation')),
    displayAuthorization: /^\/workbench\/tools\/display\/authorize\/?$/i.test(pathname),
    singleSignOn: /^(\/workbench)?\/sso(\/[a-z0-9][a-z0-9-]{0,99})?\/?$/i.test(pathname),
    operator: /^(\/workbench)?\/(admin|platform)(\/|$)/i.test(pathname),
  };
  if (JSON.stringify(kind) !== JSON.stringify(latest)) latest = kind;
  return latest as PageKind;
}
