/** The numbered buttons of a pager: every page up to 7, otherwise the ends and the current page's neighbours. */
export function getPageWindow(totalPages: number, currentPage: number): (number | "...")[] {
  const range = (from: number, to: number) =>
    Array.from({ length: to - from + 1 }, (_, index) => from + index);
  if (totalPages <= 7) return range(1, totalPages);

  const left = Math.max(2, currentPage - 1);
  const right = Math.min(totalPages - 1, currentPage + 1);
  const gapIf = (needed: boolean) => (needed ? (["..."] as const) : []);
  return [
    1,
    ...gapIf(left > 2),
    ...range(left, right),
    ...gapIf(right < totalPages - 1),
    totalPages,
  ];
}

/** Five pages in a row, with the current one in the middle where there is room. */
export function fivePages(totalPages: number, currentPage: number): number[] {
  const first = Math.max(1, Math.min(totalPages - 4, currentPage - 2));
  return Array.from({ length: Math.min(5, totalPages) }, (_, index) => first + index);
}

export function pageCount(totalItems: number, pageSize: number) {
  return Math.max(1, Math.ceil(totalItems / pageSize));
}

/** The numbers of the first and last item on a page, as "21–25". */
export function itemRange(totalItems: number, pageSize: number, currentPage: number) {
  const first = totalItems === 0 ? 0 : (currentPage - 1) * pageSize + 1;
  return `${first}–${Math.min(currentPage * pageSize, totalItems)}`;
}
