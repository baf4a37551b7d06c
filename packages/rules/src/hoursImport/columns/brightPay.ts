/** The hours export of BrightPay: one row an employee, with up to ten payments side by side. */
import type { ImportMultiplier, MappedColumn } from "@quorvex/contracts/hoursImport";
import { multiplierFraction } from "../../hours/hourLinesPence.ts";
import type { TemplateColumn } from "../cells/template.ts";

const PAYMENTS = 10;
const HOURS_OF_PAYMENT = /^Payment (\d{1,2}) - (.*\bhours\b.*)$/iu;
const WRITTEN_NUMBER = /\d+\s*\/\s*\d+|\d+(?:\.\d+)?/u;
const WRITTEN_WORD: readonly (readonly [RegExp, ImportMultiplier])[] = [
  [/\bquarter\b/iu, 1.25],
  [/\bthird\b/iu, "4/3"],
  [/\bhalf\b/iu, 1.5],
  [/\bdouble\b/iu, 2],
  [/\b(?:triple|treble)\b/iu, 3],
];

function columnsOfPayment(number: number): TemplateColumn[] {
  const slot = `p${number}`;
  const columns: TemplateColumn[] = [
    { header: "Rate per hour (if different from standard rate)", target: "rate", slot },
    { header: "Description", target: "payCode", slot },
    { header: "Department", target: "ignore" },
    { header: "Is tax deductible", target: "flag", flag: "taxable", slot },
    { header: "Is NIC deductible", target: "flag", flag: "nicable", slot },
    { header: "Is employee pension deductible", target: "ignore" },
    { header: "Is employer pension deductible", target: "ignore" },
    { header: "Contributes to gross for minimum wage", target: "flag", flag: "nmw", slot },
    { header: "Accrues annual leave", target: "ignore" },
  ];
  return columns.map((column) => ({ ...column, header: `Payment ${number} - ${column.header}` }));
}

export function brightPayColumns(): TemplateColumn[] {
  return [
    { header: "Employee first name", target: "displayName" },
    { header: "Employee surname", target: "displayName" },
    { header: "Employee NINO", target: "nino" },
    { header: "Employee works number", target: "payrollId" },
    {
      header: "Number of hours at an hourly rate set up within the Employer utility",
      target: "hours",
      kind: "normal",
      slot: "std",
    },
    ...Array.from({ length: PAYMENTS }, (_, index) => columnsOfPayment(index + 1)).flat(),
  ];
}

function multiplierIn(text: string): ImportMultiplier {
  const written = WRITTEN_NUMBER.exec(text)?.[0].replaceAll(" ", "");
  if (written !== undefined) return written.includes("/") ? written : Number(written);
  return WRITTEN_WORD.find(([word]) => word.test(text))?.[1] ?? 1;
}

/** The hours of a payment have a column for each rate, whose header says by how much it is multiplied. */
export function brightPayHours(header: string): Omit<MappedColumn, "source"> | null {
  const [, number = "", text = ""] = HOURS_OF_PAYMENT.exec(header.trim()) ?? [];
  if (!(Number(number) >= 1 && Number(number) <= PAYMENTS)) return null;
  const multiplier = multiplierIn(text);
  const times = multiplierFraction(multiplier);
  const kind = times?.n === times?.d ? "normal" : "overtime";
  return { target: "hours", kind, multiplier, slot: `p${Number(number)}` };
}
