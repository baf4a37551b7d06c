import type { Employee } from "@quorvex/contracts/employee";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

type Pay = Pick<Employee, "salaryType" | "fixedSalary" | "hourlyPrice">;

/** "£32,000.00 a year" or "£14.50 an hour". */
export function payText({ salaryType, fixedSalary, hourlyPrice }: Pay, language: Language): string {
  const isHourly = salaryType === "hourly";
  const pounds = isHourly ? hourlyPrice : fixedSalary;
  if (!pounds) return NO_VALUE;
  const amount = formatMoney(pounds);
  return texts[language](isHourly ? "employees.perHour" : "employees.perYear", { amount });
}

export function frequencyText(frequency: Employee["payrollType"], language: Language): string {
  return frequency ? texts[language](`frequency.${frequency}`) : "";
}
