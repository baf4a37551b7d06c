/** The cached data of the request screens. */
import type { PubSummary } from "@quorvex/contracts/api/mobile/payslips";
import { errorOf } from "../../api/apiError";
import { getPayslips } from "../../api/employee";
import { getEmployee, getEmployees } from "../../api/employer";
import { listRequests } from "../../api/requests";
import { useLinkQuery } from "../../hooks/useQuery";
import { invalidatePrefix, markAllOutdated } from "../../lib/queryCache";

export type RequestTab = "open" | "closed";

export const useRequestList = (linkId: string | null, tab: RequestTab) =>
  useLinkQuery(linkId, `requests:${linkId}:${tab}`, (id) => listRequests(id, tab));

/** After any write: the lists, the details, the homes' counts and a payslip's "Query open". */
export function dropRequestData(linkId: string): void {
  for (const family of ["requests", "request", "er", "emp"])
    invalidatePrefix(`${family}:${linkId}`);
}

/** After a failed write. One that got no answer may have arrived, so everything on the screen is read again. */
export function checkLostAnswer(error: unknown): void {
  if (errorOf(error).status === undefined) markAllOutdated();
}

/** The service lists one tax year at a time. */
export async function payslipsOfEveryYear(linkId: string): Promise<PubSummary[]> {
  const { taxYears, items } = await getPayslips(linkId);
  const others = taxYears.filter((year) => !items.some(({ period }) => period.taxYear === year));
  const pages = await Promise.all(others.map((year) => getPayslips(linkId, year)));
  return [...items, ...pages.flatMap((page) => page.items)];
}

/** The active employees as options. The list stops at 500, so the person of `openedId` is fetched if it lacks them. */
export function useEmployeeOptions(linkId: string, openedId: string) {
  const list = useLinkQuery(linkId, `er:${linkId}:emps:active:`, (id) =>
    getEmployees(id, { status: "active" }),
  );
  const listed = list.data?.items;
  const isMissing = openedId !== "" && listed?.every(({ employeeId }) => employeeId !== openedId);
  const card = useLinkQuery(isMissing ? linkId : null, `er:${linkId}:emp:${openedId}`, (id) =>
    getEmployee(id, openedId),
  );
  const people = [...(isMissing && card.data ? [card.data] : []), ...(listed ?? [])];
  return {
    options: people.map(({ employeeId, name }) => ({ value: employeeId, label: name })),
    isLoaded: listed !== undefined,
    error: list.error,
    refetch: list.refetch,
  };
}
