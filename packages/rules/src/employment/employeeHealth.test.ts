import { expect, test } from "vitest";
import { config, nmwBlocks } from "../taxYear/taxYearConfig.ts";
import { checkEmployeeHealth, type HealthSubject, sortBySeverity } from "./employeeHealth.ts";

const today = "2026-10-26";
const minimumWages = nmwBlocks(config);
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
  workplacePension: "opt-out",
};
const MEMBER = { workplacePension: "opt-in", pensionReliefMethod: "net_pay" };
const UNDECIDED = { workplacePension: "" };
const HOURLY = { salaryType: "hourly", hourlyPrice: 12.8, fixedSalary: 0 };
const STARTER = { source: "checklist", letter: "A" };
const NEW_DIRECTOR = { director: { code: "AN" }, starterType: STARTER };

const codesOf = (changes: object) =>
  checkEmployeeHealth({ ...SOUND, ...changes }, { today, minimumWages }).map(({ code }) => code);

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
  [{ taxCode: "NT" }, ["tax-code-no-tax"]],
  [{ taxCode: "S12570L", recentPayrolls: [{ taxCode: "S1257L" }] }, ["tax-code-no-tax"]],
  [{ taxCode: "BR", recentPayrolls: [{ taxCode: "1257L" }] }, ["tax-code-non-standard"]],
  [{ taxCode: "BR", recentPayrolls: [{ taxCode: "1257L" }, { taxCode: "BR" }] }, []],
  [{ taxCode: "SBR", starterType: { ...STARTER, letter: "C" } }, []],
  [{ payrollType: undefined }, ["pay-frequency-missing"]],
  [{ payrollType: undefined, taxCode: "" }, ["pay-frequency-missing", "tax-code-missing"]],
  [{ taxRegime: { country: "Scotland", regime: "S" } }, ["tax-region-mismatch"]],
  [{ taxRegime: { country: "Scotland", regime: "S" }, taxCode: "S" }, []],
  [{ hoursBand: "" }, ["hours-band-missing"]],
  [{ hoursBand: "", salaryType: "hourly", hourlyPrice: 12.71, hoursTotal: 160 }, []],
  [{ fixedSalary: 0 }, ["pay-missing"]],
  [{ fixedSalary: undefined, salaryType: undefined, hourlyPrice: 12.5 }, ["pay-missing"]],
  [{ salaryType: "hourly" }, ["pay-missing"]],
  [{ fixedSalary: "", status: "inactive" }, []],
  [{ fixedSalary: 0, payrollType: "IR" }, []],
  [{ salaryType: "hourly", payrollType: "IR" }, ["pay-missing"]],
  [{ ...HOURLY, hourlyPrice: 12.7 }, ["below-minimum-wage"]],
  [{ ...HOURLY, hourlyPrice: 12.7, status: "inactive" }, []],
  [{ ...HOURLY, hourlyPrice: 12.7, dateOfBirth: null }, ["dob-missing"]],
  [{ ...HOURLY, hourlyPrice: 8, apprenticeStart: "2026-01-05" }, []],
  [{ ...HOURLY, hourlyPrice: 8, offPayrollWorker: true }, []],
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
  [{ nicCategory: "V", dateStarted: "2025-10-26" }, ["ni-letter-over"]],
  [{ nicCategory: "V", dateStarted: "2025-10-27" }, []],
  [{ nicCategory: "V", dateStarted: null }, []],
  [{ nicCategory: "V", dateStarted: "2025-10-26", niLiable: false }, []],
  [{ jobTitle: "Director" }, ["director-method-missing"]],
  [{ jobTitle: "Director", director: { ceasedOn: "2026-03-31" } }, []],
  [NEW_DIRECTOR, ["director-appointment-missing"]],
  [{ ...NEW_DIRECTOR, dateStarted: "2026-04-05" }, []],
  [{ ...NEW_DIRECTOR, director: { code: "AL", appointedOn: "2019-03-01" } }, []],
  [{ ...NEW_DIRECTOR, starterType: { source: "existing" } }, ["director-appointment-missing"]],
  [{ ...NEW_DIRECTOR, status: "inactive" }, []],
  [{ ...MEMBER, employeeRate: "0", employerRate: 0 }, ["pension-rate-zero"]],
  [{ ...MEMBER, employeeRate: 0, employerRate: "" }, []],
  [{ workplacePension: "opt-out", employeeRate: 0, employerRate: 0 }, []],
  [{ workplacePension: "opt-in" }, ["pension-relief-missing"]],
  [{ workplacePension: "opt-in", pensionReliefEffective: "net_pay" }, []],
  [{ workplacePension: "opt-in", company: { pensionScheme: { reliefMethod: "net_pay" } } }, []],
  [UNDECIDED, ["pension-undecided"]],
  [{ ...UNDECIDED, fixedSalary: 10_000 }, []],
  [{ ...UNDECIDED, dateOfBirth: "2004-10-27", nicCategory: "A" }, []],
  [{ ...UNDECIDED, dateOfBirth: "1955-01-01", nicCategory: "C" }, []],
  [{ ...UNDECIDED, occupationalPension: { status: true } }, []],
  [{ ...UNDECIDED, leavingDetails: { status: true, dateOfLeaving: "2026-10-23" } }, []],
  [{ ...UNDECIDED, status: "inactive" }, []],
  [{ ...UNDECIDED, pensionPayee: true }, []],
  // 16 hours a week are £10,649.60 a year, whether the record has the hours of a month or only the band.
  [{ ...UNDECIDED, ...HOURLY, hoursTotal: 69.34 }, ["pension-undecided"]],
  [{ ...UNDECIDED, ...HOURLY, hoursTotal: 60 }, []],
  // £833.33 a month.
  [{ ...UNDECIDED, ...HOURLY, hoursTotal: 69.34, grossNow: 539.7 }, []],
  [{ ...UNDECIDED, ...HOURLY, hoursTotal: 69.34, grossNow: 840 }, ["pension-undecided"]],
  [{ ...UNDECIDED, ...HOURLY, hoursBand: "B" }, ["pension-undecided"]],
  [{ ...UNDECIDED, ...HOURLY, hoursBand: "E" }, []],
  [{ studentLoan: "yes" }, ["loan-plan-missing"]],
  [{ starterType: undefined }, ["starter-source-missing"]],
  [{ starterType: { letter: "A" } }, ["starter-source-open"]],
])("%j gives %j", (changes, codes) => {
  expect(codesOf(changes)).toEqual(codes);
});

test.each([
  ["1992-03-08", {}, "£12.71 an hour, for pay periods that begin from 1 April 2026."],
  ["2005-10-20", {}, "£12.71 an hour, for pay periods that begin from 20 October 2026."],
  ["1992-03-08", { apprenticeStart: "2025-09-01" }, "from 1 September 2026."],
])("the minimum wage of somebody born %s, with %j: %s", (dateOfBirth, changes, text) => {
  const employee = { ...SOUND, ...HOURLY, hourlyPrice: 7.5, dateOfBirth, ...changes };
  const issues = checkEmployeeHealth(employee as HealthSubject, { today, minimumWages });
  const { en, tr } = issues.find(({ code }) => code === "below-minimum-wage") ?? {};
  expect(en).toContain(text);
  expect(tr).toMatch(/^\d+ (Nisan|Eylül|Ekim) 2026 ve sonrasında .* saatlik £12\.71 /u);
});

test("missing pay is asked for by the pay type", () => {
  const textFor = (changes: HealthSubject) =>
    checkEmployeeHealth({ ...SOUND, fixedSalary: 0, ...changes }, { today }).map(({ en }) => en);
  expect(textFor({})).toEqual([expect.stringContaining("or choose hourly pay")]);
  expect(textFor({ salaryType: "hourly" })).toEqual([
    expect.stringMatching(/Enter the hourly rate\.$/u),
  ]);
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

test.each([
  ["A", "M"],
  ["J", "Z"],
])("somebody under 21 on %s is to have %s", (nicCategory, letter) => {
  const employee = { ...SOUND, dateOfBirth: "2007-05-03", nicCategory };
  const [issue] = checkEmployeeHealth(employee, { today });
  expect(issue?.en).toContain(`Change the NI category to ${letter}.`);
});
