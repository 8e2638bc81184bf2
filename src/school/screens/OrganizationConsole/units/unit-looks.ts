// Each form stands on the columns of its table: the second field begins where the second column does.
export const formLook =
  'mt-3 grid items-end gap-3 md:grid-cols-[13.25rem_auto_minmax(0,1fr)_auto] max-md:[&>button]:w-full';
export const tableLook = 'border-line-strong border-t md:[&_th:first-child]:w-58';
export const partTitleLook = 'font-semibold text-ink text-lead';
