import type { Topic } from "../../topic.ts";
import { details, payFrequency, payrollId, studentLoan, taxCode } from "./changes.ts";
import { leaver, payAfterLeaving, removeEmployee } from "./leavers.ts";
import { phoneApp } from "./phoneApp.ts";
import { director, offPayroll, twoJobs } from "./specialCases.ts";
import { importEmployees, starterWithoutP45, starterWithP45 } from "./starters.ts";

export const EMPLOYEE_TOPICS: Topic[] = [
  starterWithP45,
  starterWithoutP45,
  importEmployees,
  details,
  taxCode,
  studentLoan,
  payFrequency,
  payrollId,
  director,
  offPayroll,
  twoJobs,
  leaver,
  payAfterLeaving,
  removeEmployee,
  phoneApp,
];
