/*
 * Fetches a paged list page by page, in order, and folds the answers into one.
 */
import type { EmployeePagination } from "@quorvex/contracts/api/employees";

interface EmployeePage {
  data: { _id?: string }[];
  pagination?: EmployeePagination;
}

const MOST_PAGES = 1000;

/** One answer that holds every employee of a paged list, each once even if the pages overlap. */
export async function allEmployeePages<Page extends EmployeePage>(
  getPage: (query: { page: number; limit: number }) => Promise<Page>,
  pageSize: number,
): Promise<Page> {
  const first = await getPage({ page: 1, limit: pageSize });
  const pages = [first];
  // A page without `pagination` ends the loop too, and the cap stops a list that keeps reporting a
  // next page.
  while (pages.at(-1)?.pagination?.hasNext && pages.length < MOST_PAGES) {
    pages.push(await getPage({ page: pages.length + 1, limit: pageSize }));
  }
  const taken = new Set<string>();
  // Pages a,b and b,c give a,b,c. An entry without an `_id` can't be compared, so it stays.
  const data = pages
    .flatMap((page) => page.data)
    .filter(({ _id }) => !_id || (!taken.has(_id) && taken.add(_id)));
  const onePage = {
    currentPage: 1,
    totalPages: 1,
    totalEmployees: data.length,
    hasNext: false,
    hasPrev: false,
  };
  return { ...first, data, ...(first.pagination && { pagination: onePage }) };
}
