/** What the address alone says about who may be on a page. */
export interface PageKind {
  invitation: boolean;
  displayAuthorization: boolean;
  singleSignOn: boolean;
  operator: boolean;
}

export function pageKindOf({ pathname, search }: { pathname: string; search: string }): PageKind {
  return {
    invitation: Boolean(new URLSearchParams(search).get('invitation')),
    displayAuthorization: /^\/workbench\/tools\/display\/authorize\/?$/i.test(pathname),
    singleSignOn: /^(\/workbench)?\/sso(\/[a-z0-9][a-z0-9-]{0,99})?\/?$/i.test(pathname),
    operator: /^(\/workbench)?\/(admin|platform)(\/|$)/i.test(pathname),
  };
}
