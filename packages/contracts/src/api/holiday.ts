/** Holiday in pay runs and on profiles, the company's holiday year, and the pay before its first run. */
import type {
  HistoryImport,
  HolidayFacts,
  HolidaySummary,
  PlannedHoliday,
  YearStart,
} from "../holiday.ts";
import type { Day } from "../payPeriod.ts";
import { route, type Success } from "./route.ts";

export interface HolidaySettings {
  /** Null if each employee's holiday year starts with their employment. */
  yearStart: YearStart | null;
  canEdit: boolean;
}

const COMPANY = "/holiday/company/:companyId";

export const holidayApi = {
  employeeInfo: route("GET", `${COMPANY}/employees/:employeeId`).typed<{
    query: { payDate: Day };
    /** Null for an employee without a pay frequency. */
    response: Success<(HolidayFacts & { planned: PlannedHoliday | null }) | null>;
  }>(),
  employeeSummary: route("GET", `${COMPANY}/employees/:employeeId/summary`).typed<{
    query: { onDay?: Day };
    response: Success<HolidaySummary>;
  }>(),
  getSettings: route("GET", `${COMPANY}/settings`).typed<{ response: Success<HolidaySettings> }>(),
  putSettings: route("PUT", `${COMPANY}/settings`).typed<{
    body: Pick<HolidaySettings, "yearStart">;
    response: Success<HolidaySettings>;
  }>(),
  importHistory: route("POST", `${COMPANY}/history`, { maxMb: 8, longTexts: ["csv"] }).typed<{
    /** Without `apply` the file is only checked. */
    body: { csv: string; apply?: boolean };
    response: Success<HistoryImport>;
  }>(),
  planned: route("POST", `${COMPANY}/planned`, {
    maxValues: 6_000,
    longLists: ["employeeIds"],
  }).reading<{
    body: { payDate: Day; employeeIds: string[] };
    /** By employee id; only employees who have planned days left. */
    response: Success<Record<string, PlannedHoliday>>;
  }>(),
  putPlan: route("PUT", `${COMPANY}/plans/:recordId`).typed<{
    body: { plannedTo: Day | null };
    response: Success<{ recordId: string; plannedTo: Day | null }>;
  }>(),
};
