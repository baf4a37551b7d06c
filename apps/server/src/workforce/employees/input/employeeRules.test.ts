/*
 * Runs the full chain of employee rules on small inputs and compares either the first refusal or
 * the normalised fields. Cases for a create lay their changes over a valid new employee, and cases
 * for an edit lay them over a stored record; `judge` turns both outcomes into one comparable
 * value. The rules write to the input they get, so every run starts from a fresh object. All dates
 * are judged against one fixed day, so the results don't depend on the clock. The rule for partner
 * details is called directly, in the last table.
 */
import { describe, expect, test } from "vitest";
import type { EmployeeInput, RecordBefore } from "./employeeInput.ts";
import { employeeRules } from "./employeeRules.ts";
import { partnerInput } from "./partnerInput.ts";

/**
 * The day is fixed because some cases depend on it: a birth date of 2027-01-01 is refused only
 * while it lies in the future.
 */
const FACTS = { today: "2026-10-26", paidTaxYears: [], personalAllowance: 12_570 };

/**
 * Passes every rule as it stands, so a refusal in a case comes from that case's changes. It has no
 * NI number, and its dates are text, as a form sends them.
 */
const NEW: EmployeeInput = {
  firstName: "Ada",
  lastName: "Low",
  gender: "F",
  dateOfBirth: "1970-04-12",
  fullAddress: "1 High Street",
  city: "London",
  payrollType: "M1",
  dateStarted: "2026-10-01",
};
/**
 * The same person in stored form: a Date instead of text, and "female" instead of "F". There is no
 * `dateStarted`; the edits below that send starter answers send one along.
 */
const STORED: RecordBefore = {
  firstName: "Ada",
  lastName: "Low",
  gender: "female",
  dateOfBirth: new Date("1970-04-12"),
  fullAddress: "1 High Street",
  city: "London",
  payrollType: "M1",
};

/**
 * An employee taken over from other software, with an NI number. The two together let an edit
 * blank the address; without the number the same edit is refused.
 */
const MOVED: RecordBefore = { nicNumber: "AB123456C", starterType: { source: "existing" } };

/** The code and field of the refusal, or what is stored of the named fields. */
function judge(changes: EmployeeInput, before: RecordBefore = null): unknown {
  // An edit passes only its changes, so the rules must take the other fields from `before`. The
  // spread copies the top level only, which keeps the shared constants unchanged when a rule
  // assigns a field.
  const input = { ...(before ? {} : NEW), ...changes };
  const refusal = employeeRules(input, before, FACTS);
  // Some refusals name their place in `detail` instead of `field`. With neither, the second
  // element is undefined, as in the expected `["HOURS_BAND_INVALID", undefined]`.
  if (refusal) return [refusal.body.code, refusal.body["field"] ?? refusal.body["detail"]];
  // Only the fields that the case sent are reported. A field that a rule derives and adds to the
  // input stays unseen here, so tests of such fields inspect the input themselves.
  const names = Object.keys(changes) as (keyof EmployeeInput)[];
  return Object.fromEntries(names.map((name) => [name, input[name]]));
}

describe("a new employee", () => {
  // A birth date is refused if the day doesn't exist (1990-02-30) or is after the fixed day. The
  // non-individual flag lifts the need for a birth date, even when sent as the text "true", but
  // not the need for a name. An NI number may lack its suffix letter, while "unknown" is stored as
  // empty.
  test.each<[EmployeeInput, unknown]>([
    [{ nicNumber: "AB 12 34 56 C" }, { nicNumber: "AB123456C" }],
    [{ nicNumber: "AB123456" }, { nicNumber: "AB123456" }],
    [{ nicNumber: "unknown" }, { nicNumber: "" }],
    [{ nicNumber: "QQ123456C" }, ["NINO_INVALID", "nicNumber"]],
    [{ nicNumber: "AB123456E" }, ["NINO_INVALID", "nicNumber"]],
    [{ dateOfBirth: "1990-02-30" }, ["DOB_INVALID", "dateOfBirth"]],
    [{ dateOfBirth: "2027-01-01" }, ["DOB_INVALID", "dateOfBirth"]],
    [{ dateOfBirth: "" }, ["DOB_REQUIRED", "dateOfBirth"]],
    [
      { dateOfBirth: "", paymentToANonIndividual: "true" },
      { dateOfBirth: null, paymentToANonIndividual: true },
    ],
    [{ paymentToANonIndividual: "yes" }, ["NON_INDIVIDUAL_INVALID", "paymentToANonIndividual"]],
    [{ firstName: " ", paymentToANonIndividual: true }, ["NAME_REQUIRED", "firstName"]],
    [{ gender: "Kadın" }, { gender: "female" }],
    [{ gender: "other" }, ["GENDER_INVALID", "gender"]],
    [{ title: "rev" }, { title: "Rev" }],
    [{ title: "#1" }, { title: undefined }],
    [{ passportNo: "A_1" }, ["PASSPORT_INVALID", "passportNo"]],
    [{ email: "a@b@c" }, ["EMAIL_INVALID", "email"]],
  ])("identity: %o gives %o", (changes, expected) => {
    // `toEqual` treats an undefined property like a missing one, so the title case "#1" passes
    // although the rule deletes the key.
    expect(judge(changes)).toEqual(expected);
  });

  // A foreign address loses its postcode: "28001" is stored as empty text. Jersey is refused both
  // by its postcode and as a foreign country. Category F needs a workplace postcode, and both are
  // stored in capitals.
  test.each<[EmployeeInput, unknown]>([
    [{ postcode: " SW1A  1AA " }, { postcode: "SW1A 1AA" }],
    [{ postcode: "JE2 3AB" }, ["POSTCODE_CROWN_DEPENDENCY", "postcode"]],
    [{ fullAddress: "", city: "London" }, ["ADDRESS_LINES_MIN", "fullAddress"]],
    [
      { foreignCountry: "Spain", postcode: "28001" },
      { foreignCountry: "Spain", postcode: "" },
    ],
    [{ foreignCountry: "Jersey" }, ["FOREIGN_COUNTRY_IS_UK", "foreignCountry"]],
    [
      { workplacePostcode: "dn31 3sw", nicCategory: "f" },
      { workplacePostcode: "DN31 3SW", nicCategory: "F" },
    ],
    [{ nicCategory: "F" }, ["WORKPLACE_POSTCODE_REQUIRED", "workplacePostcode"]],
  ])("address: %o gives %o", (changes, expected) => {
    expect(judge(changes)).toEqual(expected);
  });

  // The address may be missing only while the NI number and the "existing" source are both there,
  // so each case that takes one away is refused. What is sent is still checked: the postcode
  // "nowhere" fails. The number QQ123456C gives NINO_INVALID rather than an address refusal
  // because the identity rules run before the address rule.
  test.each<[EmployeeInput, string | null]>([
    [{}, null],
    [{ city: "Leeds" }, null],
    [{ postcode: "nowhere" }, "POSTCODE_INVALID"],
    [{ city: "x".repeat(36) }, "CITY_TOO_LONG"],
    [{ nicNumber: "" }, "ADDRESS_LINES_MIN"],
    [{ nicNumber: "QQ123456C" }, "NINO_INVALID"],
    [{ foreignCountry: "Spain" }, "ADDRESS_LINES_MIN"],
    [{ starter: { source: "checklist", declaration: "A" } }, "ADDRESS_LINES_MIN"],
    [{ starter: undefined }, "ADDRESS_LINES_MIN"],
    [{ starter: undefined, starterType: "B" }, "ADDRESS_LINES_MIN"],
  ])(
    "without an address, but from other software with an NI number, then %o: %s",
    (changes, code) => {
      const moved = { nicNumber: "AB123456C", starter: { source: "existing" } };
      // `changes` must be spread last, so that a case can override the NI number or the starter. A
      // spread copies undefined values too, which is how `starter: undefined` takes the answers
      // away.
      const input = { ...NEW, fullAddress: "", city: undefined, ...moved, ...changes };
      // Null stands for an accepted input, as in the table.
      expect(employeeRules(input, null, FACTS)?.body.code ?? null).toBe(code);
    },
  );

  // The two birth dates around category B sit on either side of a limit: 1961-04-05 is accepted
  // and one day later is refused. A letter inside the opening figures is judged as well, and its
  // refusal names `nicCategory`. In the last case the sent week 50 is replaced: 1 August is day
  // 118 of a tax year that starts on 6 April, and 118 / 7 = 16.9, so it falls in week 17.
  test.each<[EmployeeInput, unknown]>([
    [{ taxCode: "1257l w1" }, { taxCode: "1257L" }],
    [{ taxCode: "S" }, { taxCode: "S1257L" }],
    [{ taxCode: "1257Q" }, ["INVALID_TAX_CODE", "taxCode"]],
    [{ taxCode: "D5" }, ["INVALID_TAX_CODE", "taxCode"]],
    [
      { nicCategory: "B", dateOfBirth: "1961-04-05" },
      { nicCategory: "B", dateOfBirth: new Date("1961-04-05") },
    ],
    [{ nicCategory: "B", dateOfBirth: "1961-04-06" }, ["NI_LETTER_NOT_ALLOWED", "nicCategory"]],
    [
      { starter: { source: "existing", opening: { nic: {}, nicEarlier: [{ letter: "t" }] } } },
      ["NI_LETTER_NOT_ALLOWED", "nicCategory"],
    ],
    [{ payrollType: "" }, ["PAY_FREQUENCY_REQUIRED", "payrollType"]],
    [{ payrollType: "Four-weekly" }, { payrollType: "W4" }],
    [{ payrollType: "daily" }, ["PAY_FREQUENCY_INVALID", "payrollType"]],
    [{ hoursBand: "d" }, { hoursBand: "D" }],
    [{ hoursBand: 5 }, ["HOURS_BAND_INVALID", undefined]],
    [{ fixedSalary: "-5" }, ["PAY_NEGATIVE", "fixedSalary"]],
    [{ hourlyPrice: -0.5 }, ["PAY_NEGATIVE", "hourlyPrice"]],
    [{ niLiable: "false" }, { niLiable: false }],
    [{ niLiable: "no" }, ["EMPLOYEE_FIELD_INVALID", "niLiable"]],
    [{ director: { code: "XX" } }, ["DIRECTOR_BAD_CODE", "director.code"]],
    [{ director: { appointedOn: "2026-02-30" } }, ["DIRECTOR_BAD_DATE", "director.appointedOn"]],
    [
      { director: { appointedOn: "2026-08-01", ceasedOn: "2026-07-01" } },
      ["DIRECTOR_DATES_INVALID", "director.ceasedOn"],
    ],
    [
      { director: { code: "AL", appointedOn: "2026-08-01", taxWkOfApptOfDirector: 50 } },
      { director: { code: "AL", appointedOn: new Date("2026-08-01"), taxWkOfApptOfDirector: 17 } },
    ],
  ])("pay: %o gives %o", (changes, expected) => {
    expect(judge(changes)).toEqual(expected);
  });

  // Blank rates on an opt-in are filled with 5 and 3, but typed zeros are refused rather than
  // replaced. Being paid a pension conflicts with an opt-in, with a director's job title and with
  // off-payroll work, and the refusal names the conflicting field.
  test.each<[EmployeeInput, unknown]>([
    [{ pensionReliefMethod: null }, { pensionReliefMethod: "" }],
    [{ pensionReliefMethod: "gross" }, ["PENSION_RELIEF_METHOD_INVALID", undefined]],
    [
      { workplacePension: "opt-in", employeeRate: "", employerRate: null },
      { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 },
    ],
    [{ employeeRate: 150 }, ["PENSION_RATE_INVALID", undefined]],
    [
      { workplacePension: "opt-in", employeeRate: 0, employerRate: 0 },
      ["PENSION_RATES_REQUIRED", undefined],
    ],
    [
      { pensionPayee: "true", workplacePension: "opt-in" },
      ["PENSION_PAYEE_CONFLICT", "workplacePension"],
    ],
    [{ pensionPayee: true, jobTitle: "director" }, ["PENSION_PAYEE_CONFLICT", "director"]],
    [
      { pensionPayee: true, offPayrollWorker: true },
      ["PENSION_PAYEE_CONFLICT", "offPayrollWorker"],
    ],
    [{ offPayrollWorker: "yes" }, ["OFF_PAYROLL_INVALID", "offPayrollWorker"]],
    // The flag comes before the pension rules, because it takes the worker out of the pension.
    [
      { offPayrollWorker: true, workplacePension: "opt-in", studentLoan: "yes" },
      { offPayrollWorker: true, workplacePension: "opt-out", studentLoan: "no" },
    ],
  ])("pension and off-payroll: %o gives %o", (changes, expected) => {
    expect(judge(changes)).toEqual(expected);
  });

  // The amount must be given and have at most two decimals: 1.234 is refused, while 0.01 passes
  // and fails only because the person isn't marked as paid a pension.
  test.each([
    [{ amount: "" }, true, "OCC_PENSION_AMOUNT_INVALID"],
    [{ amount: 1.234 }, true, "OCC_PENSION_AMOUNT_INVALID"],
    [undefined, true, "OCC_PENSION_AMOUNT_INVALID"],
    [{ amount: "0.01" }, false, "PENSION_PAYEE_REQUIRED"],
  ])(
    "a new pensioner with %o, paid a pension: %o, is refused",
    (occPension, pensionPayee, code) => {
      const starter = { source: "pension", pensionBasis: "employedHere" };
      expect(judge({ starter, occPension, pensionPayee })).toEqual([code, undefined]);
    },
  );

  test("a new pensioner's tax code follows from the basis, whatever was typed", () => {
    const starter = { source: "pension", pensionBasis: "employedHere" };
    const occPension = { amount: "0.01" };
    // The typed code 1000L passes the tax code rule first; the starter rule runs later and
    // overwrites it with the derived 0T.
    const answer = judge({ starter, occPension, pensionPayee: true, taxCode: "1000L" });
    expect(answer).toMatchObject({ occPension: { amount: 0.01, bereaved: false }, taxCode: "0T" });
  });

  test("an older client's value marks an off-payroll worker, without a starter letter", () => {
    // The input is kept in a variable because the test looks at `offPayrollWorker` and `pgLoan`,
    // which `judge` would not report.
    const input: EmployeeInput = { ...NEW, starterType: "OFFPAYROLL" };
    expect(employeeRules(input, null, FACTS)).toBeNull();
    expect(input).toMatchObject({ offPayrollWorker: true, pgLoan: false });
    // The starter rule deletes the old value before it assigns the derived fields, so the key
    // itself must be gone.
    expect(input).not.toHaveProperty("starterType");
  });

  test("of several refusals the first is returned, in the order of the form", () => {
    const wrong = { gender: "x", email: "x", taxCode: "x", hoursBand: "x", employeeRate: "x" };
    const fields = Object.entries(wrong);
    // Run n leaves out the first n wrong fields, so its first refusal belongs to the next one: all
    // five give the gender, the last four give the email. The entries of `wrong` must therefore
    // stay in the order of the rules.
    const told = fields.map((_, from) => judge(Object.fromEntries(fields.slice(from))));
    expect(told.map((refusal) => (refusal as string[])[0])).toEqual([
      "GENDER_INVALID",
      "EMAIL_INVALID",
      "INVALID_TAX_CODE",
      "HOURS_BAND_INVALID",
      "PENSION_RATE_INVALID",
    ]);
  });
});

describe("an edit is validated on the record as it will be saved", () => {
  // A fault that is already stored doesn't block an edit: a salary of -5 is refused over a stored
  // 5 but accepted over a stored -5, and a phone number can be saved on a record without a gender.
  // A change that clashes with a stored field is refused, even if the refusal names a field that
  // wasn't sent, such as `nicCategory` when only the gender changes.
  test.each<[EmployeeInput, NonNullable<RecordBefore>, unknown]>([
    [{ fixedSalary: "-5" }, { fixedSalary: 5 }, ["PAY_NEGATIVE", "fixedSalary"]],
    [{ fixedSalary: "-5" }, { fixedSalary: -5 }, { fixedSalary: "-5" }],
    [{ phone: "1" }, { gender: undefined, fullAddress: "x", nicCategory: "F" }, { phone: "1" }],
    [{ city: "" }, {}, ["ADDRESS_LINES_MIN", "fullAddress"]],
    [{ fullAddress: "", city: "" }, MOVED, { fullAddress: "", city: "" }],
    [{ fullAddress: "", city: "", nicNumber: "" }, MOVED, ["ADDRESS_LINES_MIN", "fullAddress"]],
    [
      { starter: { source: "none" }, dateStarted: "2026-10-01" },
      { ...MOVED, fullAddress: "", city: "" },
      ["STARTER_ADDRESS", "fullAddress"],
    ],
    [
      { addressAbroad: true, foreignCountry: "Spain" },
      { postcode: "SW1A 1AA" },
      { addressAbroad: true, foreignCountry: "Spain" },
    ],
    [
      { paymentToANonIndividual: false },
      { paymentToANonIndividual: true, dateOfBirth: null },
      ["DOB_REQUIRED", "dateOfBirth"],
    ],
    [
      { gender: "male" },
      { nicCategory: "E", workplacePostcode: "DN31 3SW" },
      ["NI_LETTER_NOT_ALLOWED", "nicCategory"],
    ],
    [
      { jobTitle: "Clerk" },
      { jobTitle: "Director" },
      ["DIRECTOR_CEASED_ON_REQUIRED", "director.ceasedOn"],
    ],
    [
      { jobTitle: "Clerk" },
      { jobTitle: "Director", director: { ceasedOn: new Date("2026-09-01") } },
      { jobTitle: "Clerk" },
    ],
    [
      { pensionPayee: true },
      { offPayrollWorker: true },
      ["PENSION_PAYEE_CONFLICT", "pensionPayee"],
    ],
    [
      { pensionPayee: false, workplacePension: "opt-in" },
      { pensionPayee: true },
      { pensionPayee: false, workplacePension: "opt-in" },
    ],
    [
      { offPayrollWorker: true },
      { statutoryPaternityPay: { status: true }, statutorySickPay: { status: true } },
      ["OFF_PAYROLL_STATUTORY_OPEN", "statutorySickPay, statutoryPaternityPay"],
    ],
    [
      { pensionPayee: true },
      { starterType: { source: "seconded" } },
      ["SECONDED_PENSIONER", "pensionPayee"],
    ],
  ])("%o on %o gives %o", (changes, before, expected) => {
    // `before` is spread over the valid record, so `gender: undefined` in a case makes a stored
    // field missing.
    expect(judge(changes, { ...STORED, ...before })).toEqual(expected);
  });

  test("the starter-reported flag is kept when the answers change", () => {
    const before = {
      ...STORED,
      starterType: { source: "checklist", letter: "A", isSended: true },
    } as const;
    const input: EmployeeInput = { starter: { source: "none" }, dateStarted: "2026-10-01" };
    expect(employeeRules(input, before, FACTS)).toBeNull();
    // The new answers replace the source and the letter (A becomes C), while `isSended` survives
    // because the rule merges them over the stored `starterType`.
    expect(input.starterType).toMatchObject({ source: "none", letter: "C", isSended: true });
    expect(input).not.toHaveProperty("starter");
  });
});

// A blank surname is refused only when the partner details are being switched on; with all fields
// blank and no switch, nothing is refused. Initials can stand in for a forename, so "J." is
// enough, but "1." is not.
test.each([
  [{ surname: "" }, true, "surname"],
  [{ surname: "Ö", forename: " ", initials: "1." }, false, "forename"],
  [{ surname: "Low", forename: "Ada", nino: "zz" }, false, "nino"],
  [{ surname: "Low", initials: "J." }, false, null],
  [{ surname: "", forename: "", nino: "" }, false, null],
])("a partner %o, switched on: %o, lacks %s", (partner, switchesOn, wrong) => {
  const refusal = partnerInput({ ...partner }, null, switchesOn);
  // `wrong &&` leaves null as null for an accepted partner; otherwise "surname" becomes
  // "partnerDetails.surname".
  expect(refusal?.body["field"] ?? null).toBe(wrong && `partnerDetails.${wrong}`);
});
