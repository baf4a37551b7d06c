/** The same three people, written down as different offices would: however they do it, the records are the same. */
import { hoursBandFor } from "@quorvex/rules/rti/hoursBand";
import { expect, test } from "vitest";
import { readCsv } from "../readFile.ts";
import { firstMatches } from "./columnMemory.ts";
import { buildImportRows } from "./importRows.ts";

interface Person {
  /** What is paid in a year, and what a full-time job would pay. */
  salary?: number;
  fullTime?: number;
  rate?: number;
  /** In a week. */
  hours: number;
}

const PEOPLE: readonly Person[] = [
  { salary: 31_200, fullTime: 31_200, hours: 37.5 },
  { salary: 14_976, fullTime: 31_200, hours: 18 },
  { rate: 14, hours: 18 },
];

const part = ({ salary = 0 }: Person, amounts: number) => (salary ? salary / amounts : "");

const PAY: Readonly<Record<string, (person: Person) => unknown[]>> = {
  "Annual salary,Hourly rate": (one) => [one.salary, one.rate],
  "Monthly salary,Rate per hour": (one) => [part(one, 12), one.rate],
  "Weekly wage,Hourly rate": (one) => [part(one, 52), one.rate],
  "Pay per fortnight,Hourly rate": (one) => [part(one, 26), one.rate],
  "Gross per month,Annual salary,Pay rate": (one) => [part(one, 12), one.salary, one.rate],
  "FTE salary,Actual salary,Hourly rate": (one) => [one.fullTime, one.salary, one.rate],
  "FTE salary,FTE,Hourly rate": (one) => [one.fullTime, one.hours / 37.5, one.rate],
  "Pay type,Rate of pay": (one) => (one.rate ? ["Hourly", one.rate] : ["Salary", one.salary]),
  "Rate,Per": (one) => (one.rate ? [one.rate, "Hour"] : [one.salary, "Year"]),
  "Pay,Per": (one) => (one.rate ? [one.rate, "hour"] : [part(one, 13), "4 weeks"]),
  Salary: (one) => [one.rate ? `£${one.rate}/hr` : `£${one.salary} p.a.`],
  Wage: (one) => [one.rate ? `${one.rate} ph` : `${part(one, 12)} pcm`],
  "Basic pay": (one) => [one.rate ? `${one.rate} per hour` : `${part(one, 13)} 4-weekly`],
};

const HOURS: Readonly<Record<string, (hours: number, periods: number) => unknown>> = {
  "Weekly hours": (hours) => hours,
  "Contracted hrs/wk": (hours) => `${hours} hrs`,
  "Hours pw": (hours) => `${Math.floor(hours)}:${hours % 1 ? "30" : "00"}`,
  "Monthly hours": (hours) => (hours * 52) / 12,
  "Hrs pm": (hours) => (hours * 52) / 12,
  "Annual hours": (hours) => hours * 52,
  "Hours per pay period": (hours, periods) => (hours * 52) / periods,
};

const FREQUENCIES = { Weekly: 52, Fortnightly: 26, "4-weekly": 13, Monthly: 12 };

const HEADINGS: readonly ((heading: string) => string)[] = [
  (heading) => heading,
  (heading) => heading.toUpperCase(),
  (heading) => heading.replaceAll(" ", "_"),
  (heading) => heading.replaceAll(/(?=,)|$/gu, "*"),
];

const COMBINATIONS = Object.keys(PAY).flatMap((pay, at) =>
  Object.keys(HOURS).map((hours, index) => [pay, hours, at + index] as const),
);

test.each(COMBINATIONS)("%s beside %s", (pay, hours, first) => {
  for (const [index, [frequency, periods]] of Object.entries(FREQUENCIES).entries()) {
    const people = PEOPLE.map((one) => [
      "Low,1/2/1990",
      frequency,
      ...(PAY[pay]?.(one) ?? []),
      HOURS[hours]?.(one.hours, periods),
    ]);
    const written = HEADINGS[(first + index) % HEADINGS.length];
    const headings = written?.(`Surname,DOB,Pay frequency,${pay},${hours}`);
    const table = readCsv(Buffer.from([headings, ...people].join("\n")));
    const matches = firstMatches(table, String, new Map());
    // The answer to the question about part-timers, where there is one.
    const rows = buildImportRows({ ...table, matches, areFullTime: pay.startsWith("FTE") });
    const read = rows.map(({ payload }) => ({
      pay: payload.fixedSalary ?? payload.hourlyPrice,
      hours: payload.fixedSalary ? undefined : payload.hoursTotal,
      band: hoursBandFor({ ...payload, ...(payload.hourlyPrice && { salaryType: "hourly" }) })
        ?.band,
    }));
    expect(read, `${headings}, ${frequency}`).toEqual([
      { pay: 31_200, hours: undefined, band: "D" },
      { pay: 14_976, hours: undefined, band: "B" },
      { pay: 14, hours: (18 * 52) / periods, band: "B" },
    ]);
  }
});
