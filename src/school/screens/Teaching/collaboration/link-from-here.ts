/** A link into the workbench at the address by which this page was opened: that one works, whatever the service calls itself. */
export const linkFromHere = (address: string) => {
  const { pathname, search } = new URL(address);
  return location.origin + pathname + search;
};
