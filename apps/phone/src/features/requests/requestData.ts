/** The cached data of the request screens. */
import type { PubSummary } from "@quorvex/contracts/api/mobile/payslips";
import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { getPayslips } from "../../api/employee";
import { getEmployee, getEmployees } from "../../api/employer";
import { listRequests } from "../../api/requests";
import { useLinkQuery } from "../../hooks/useQuery";
import { invalidatePrefix, peekCached, store } from "../../lib/queryCache";

export type RequestTab = "open" | "closed";

export const useRequestList = (linkId: string | null, tab: RequestTab) =>
  useLinkQuery(linkId, `requests:${linkId}:${tab}`, (id) => listRequests(id, tab));

/** The open request that reports this employee's leaving, by whichever of the company's Owners or Viewers. */
export const useReportedLeaving = (linkId: string | null, employeeId: string) =>
  useRequestList(linkId, "open").data?.items.find(
    (request) => request.kind === "leaver" && request.employeeId === employeeId,
  );

export const requestKey = (linkId: string | null, id: string): string => `request:${linkId}:${id}`;

/**
 * Shows the request as a write has left it. The lists, the homes' counts and a payslip's "Query open" are read again.
 */
export function showWritten(linkId: string, request: ClientRequestDetail): void {
  for (const family of ["requests", "er", "emp"]) invalidatePrefix(`${family}:${linkId}`);
  const key = requestKey(linkId, request.id);
  // The answer to a write lacks the names of what the request is about.
  store(key, { ...(peekCached(key)?.data as ClientRequestDetail | undefined), ...request });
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
