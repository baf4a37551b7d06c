/** The data check before a pay run must grow in line with the number of employees. */
import { type HealthSubject, sortBySeverity } from "@quorvex/rules/employment/employeeHealth";
import { compared, type Report } from "@quorvex/server/bench/report";
import { healthOf } from "../src/features/employeeHealth/healthOf.ts";

const RUNS = 25;
/**
 * Employee n gets flaw n % 4, so a quarter have none: number 5 has an empty `hoursBand`, number 6
 * is a director. The flaw is spread last, so that it replaces the good value.
 */
const FLAWS: HealthSubject[] = [{}, { hoursBand: "" }, { jobTitle: "Director" }, { city: "" }];

function fastestMs(count: number): number {
  const employees = Array.from({ length: count }, (_, n): HealthSubject => ({
    firstName: "Ada",
    lastName: `Marsh ${n}`,
    gender: "female",
    dateOfBirth: "1990-05-14",
    nicNumber: `AB${100_000 + n}A`,
    fullAddress: `${n} Moor Road`,
    city: "Leeds",
    postcode: "LS6 4BJ",
    payrollType: "M1",
    hoursBand: "D",
    taxCode: "1257L",
    ...FLAWS[n % FLAWS.length],
  }));
  // The employees are made before the clock starts, so the times hold the check and the sorting
  // alone.
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now();
    for (const employee of employees) sortBySeverity(healthOf(employee));
    return performance.now() - start;
  });
  return Math.min(...times);
}

export default function bench(report: Report): void {
  // The larger count goes first, so the smaller one meets code that is already warmed up. A slow
  // start there would hide growth.
  const [large, small] = [fastestMs(2000), fastestMs(200)];
  report("checking 200 employees, and 2,000", ...compared(small, large, 12));
}
