/** The layouts that are known by their headers: our own two, and the hours export of another payroll program. */
import { brightPayColumns, brightPayHours } from "./brightPay.ts";
import type { ImportTemplate } from "../cells/template.ts";

export const TEMPLATES: readonly ImportTemplate[] = [
  {
    key: "quorvex-summary",
    layout: "summary",
    dateFormat: "DD/MM/YYYY",
    hoursFormat: "decimal",
    columns: [
      { header: "Payroll ID", target: "payrollId" },
      { header: "NI number", target: "nino" },
      { header: "Name", target: "displayName" },
      { header: "Normal hours", target: "hours", kind: "normal" },
      { header: "Overtime hours x1.5", target: "hours", kind: "overtime", multiplier: 1.5 },
      { header: "Overtime hours x2", target: "hours", kind: "overtime", multiplier: 2 },
      { header: "Holiday hours", target: "hours", kind: "holiday" },
      { header: "Sick hours", target: "hours", kind: "sick" },
      { header: "Hourly rate", target: "rate" },
      { header: "Bonus", target: "amount", kind: "bonus" },
      { header: "Commission", target: "amount", kind: "commission" },
    ],
    detect: ["Payroll ID", "Normal hours", "Overtime hours x1.5", "Holiday hours"],
  },
  {
    key: "quorvex-shift",
    layout: "shift",
    dateFormat: "DD/MM/YYYY",
    hoursFormat: "decimal",
    columns: [
      { header: "Payroll ID", target: "payrollId" },
      { header: "NI number", target: "nino" },
      { header: "Name", target: "displayName" },
      { header: "Date", target: "date" },
      { header: "Start", target: "start" },
      { header: "End", target: "end" },
      { header: "Break minutes", target: "breakMinutes" },
      { header: "Hours", target: "hours" },
      { header: "Pay type", target: "payCode" },
    ],
    detect: ["Payroll ID", "Date", "Start", "End", "Pay type"],
    payCodes: [
      { source: "Normal", kind: "normal" },
      { source: "Overtime x1.5", kind: "overtime", multiplier: 1.5 },
      { source: "Overtime x2", kind: "overtime", multiplier: 2 },
      { source: "Holiday", kind: "holiday" },
      { source: "Sick", kind: "sick" },
    ],
  },
  {
    key: "brightpay",
    layout: "summary",
    dateFormat: "DD/MM/YYYY",
    hoursFormat: "decimal",
    columns: brightPayColumns(),
    readHeader: brightPayHours,
    detect: [
      "Employee surname",
      "Number of hours at an hourly rate set up within the Employer utility",
    ],
    slotRateFallback: { slot: "std" },
    beta: true,
  },
];

export function byKey(key: unknown): ImportTemplate | undefined {
  return TEMPLATES.find((template) => template.key === key);
}
