import { expect, test } from "vitest";
import { checkEmployeeHealth, type HealthSubject, sortBySeverity } from "./employeeHealth.ts";

const today = "2026-10-26";
const SOUND: HealthSubject = {
  firstName: "Ada",
  lastName: "Marsh",
  gender: "female",
  dateOfBirth: "1990-05-14T00:00:00.000Z",
  nicNumber: "AB123456 ",
  fullAddress: "8 Moor Road",
  city: "Leeds",
  payrollType: "M1",
  hoursBand: "D",
  salaryType: "fixed",
  fixedSalary: 26_000,
  taxCode: "1257L",
  dateStarted: "2026-10-01",
  starterType: { source: "existing" },
};
const MEMBER = { workplacePension: "opt-in", pensionReliefMethod: "net_pay" };
const STARTER = { source: "checklist", letter: "A" };

const codesOf = (changes: object) =>
  checkEmployeeHealth({ ...SOUND, ...changes }, { today }).map(({ code }) => code);

test.each<[object, string[]]>([
  [{}, []],
  [{ firstName: "", lastName: "  " }, ["first-name-missing", "last-name-missing"]],
  [{ middleName: `${"Ann-".repeat(8)}Zoë` }, []],
  [{ middleName: `${"Ann-".repeat(8)}Zoës` }, ["name-too-long"]],
  [{ firstName: "Эмма" }, ["name-not-latin"]],
  [{ firstName: "Şule", middleName: "张", lastName: "李 Li" }, []],
  [{ dateOfBirth: null }, ["dob-missing"]],
  [{ dateOfBirth: null, paymentToANonIndividual: true }, []],
  [{ gender: "other" }, ["gender-invalid"]],
  [{ nicNumber: "QQ123456C" }, ["nino-invalid"]],
  [{ nicNumber: "" }, []],
  [{ city: "" }, ["address-one-line"]],
  [{ city: "", starterType: STARTER }, ["address-invalid"]],
  [{ city: "", starterType: { ...STARTER, isSended: true } }, ["address-one-line"]],
  [{ taxCode: "" }, ["tax-code-missing"]],
  [{ taxCode: "", status: "inactive" }, []],
  [{ taxCode: "BR" }, ["tax-code-non-standard"]],
  [{ taxCode: "SBR", starterType: { ...STARTER, letter: "C" } }, []],
  [{ payrollType: undefined }, ["pay-frequency-missing"]],
  [{ taxRegime: { country: "Scotland", regime: "S" } }, ["tax-region-mismatch"]],
  [{ taxRegime: { country: "Scotland", regime: "S" }, taxCode: "S" }, []],
  [{ hoursBand: "" }, ["hours-band-missing"]],
  [{ hoursBand: "", salaryType: "hourly", hourlyPrice: 12.5, hoursTotal: 160 }, []],
  [{ fixedSalary: 0 }, ["pay-missing"]],
  [{ fixedSalary: undefined, salaryType: undefined, hourlyPrice: 12.5 }, ["pay-missing"]],
  [{ salaryType: "hourly" }, ["pay-missing"]],
  [{ fixedSalary: "", status: "inactive" }, []],
  [{ hoursBandEffective: null }, ["hours-band-missing"]],
  [{ nicCategory: "F" }, ["workplace-postcode-missing"]],
  [{ dateOfBirth: "1955-01-01" }, ["ni-letter-state-pension"]],
  [{ dateOfBirth: "1955-01-01", nicCategory: "C" }, []],
  [{ nicCategory: "C" }, ["ni-letter-too-early"]],
  [{ nicCategory: "C", niLiable: false }, []],
  [{ dateOfBirth: "2007-05-03" }, ["ni-letter-under-21"]],
  [{ dateOfBirth: "2007-05-03", nicCategory: "J" }, ["ni-letter-under-21"]],
  [{ dateOfBirth: "2007-05-03", nicCategory: "M" }, []],
  [{ dateOfBirth: "2007-05-03", nicCategory: "H" }, []],
  [{ dateOfBirth: "2007-05-03", niLiable: false }, []],
  // No NICs are due under 16.
  [{ dateOfBirth: "2010-10-27" }, []],
  [{ dateOfBirth: "2005-10-26" }, []],
  [{ dateOfBirth: "2005-10-26", apprenticeStart: "2026-09-01" }, ["ni-letter-apprentice"]],
  [{ dateOfBirth: "2001-10-26", apprenticeStart: "2026-09-01" }, []],
  [{ jobTitle: "Director" }, ["director-method-missing"]],
  [{ jobTitle: "Director", director: { ceasedOn: "2026-03-31" } }, []],
  [{ ...MEMBER, employeeRate: "0", employerRate: 0 }, ["pension-rate-zero"]],
  [{ ...MEMBER, employeeRate: 0, employerRate: "" }, []],
  [{ workplacePension: "opt-out", employeeRate: 0, employerRate: 0 }, []],
  [{ workplacePension: "opt-in" }, ["pension-relief-missing"]],
  [{ workplacePension: "opt-in", pensionReliefEffective: "net_pay" }, []],
  [{ workplacePension: "opt-in", company: { pensionScheme: { reliefMethod: "net_pay" } } }, []],
  [{ studentLoan: "yes" }, ["loan-plan-missing"]],
  [{ starterType: undefined }, ["starter-source-missing"]],
  [{ starterType: { letter: "A" } }, ["starter-source-open"]],
])("%j gives %j", (changes, codes) => {
  expect(codesOf(changes)).toEqual(codes);
});

test("no value in any field makes the check throw", () => {
  const more = "director leavingDetails taxRegime occPension nicCategory postcode company jobTitle";
  for (const field of [...Object.keys(SOUND), ...more.split(" ")]) {
    for (const value of [null, undefined, 7, "x", true, [], {}, new Date(Number.NaN)]) {
      const record = { jobTitle: "Director", starterType: STARTER, ...MEMBER, [field]: value };
      expect(() => codesOf(record)).not.toThrow();
    }
  }
});

test("sorting by severity is stable and puts unknown severities last", () => {
  const issues = ["odd", "info", "error", "warning", "error"].map((severity, at) => ({
    severity,
    at,
  }));
  expect(sortBySeverity(issues).map(({ at }) => at)).toEqual([2, 4, 3, 1, 0]);
});
