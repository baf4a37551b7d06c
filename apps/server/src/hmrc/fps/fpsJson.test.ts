/*
 * Runs createFPSJSON on fixture payrolls and checks the JSON that would be stored, where an amount
 * such as 3000 has become the text "3000.00". The header tests build a whole FPS, while later
 * groups go through entryOf, which builds an FPS for one payment and returns its employee entry.
 * Tests change the employee record, the payroll snapshot and the payment separately, because many
 * expectations are about which of these sources wins. An omitted value is checked by the absence
 * of its key, since JSON drops undefined.
 */
import type { FpsEntry } from "@quorvex/contracts/fps";
import { describe, expect, test } from "vitest";
import { fpsSources, niBlock, type TestPayment } from "../../../test/fpsRun.ts";
import { createFPSJSON, type FpsSources } from "./fpsJson.ts";
import { fpsHeaderCheck } from "./fpsHeader.ts";
import { formatCurrencyJSON, formatCurrencyJSONCompact } from "./jsonFormatter.ts";

/**
 * Lies in the tax year that ends on 2027-04-05 and in tax month 7, 6 October to 5 November; the
 * period end, month number and leaving date tests depend on this.
 */
const PAYDAY = "2026-10-30";

/**
 * The entry has been through the formatter and JSON.parse, so tests compare text amounts and not
 * numbers. Errors from createFPSJSON pass through, which the toThrow tests need. `changes`
 * replaces whole sources, such as the employee list.
 */
function entryOf(payment: TestPayment, changes?: Partial<FpsSources>): Partial<FpsEntry> {
  return createFPSJSON(fpsSources(PAYDAY, [payment], changes)).employeeData[0] ?? {};
}

test("amounts are stored as text with two decimals, counters as numbers", () => {
  // The key decides what stays a number: 3000 and 7 are both whole, but only weekNo and payeRef
  // keep their type. 0.125 is exact in binary, a true tie, and rounds up to 0.13. 1.005 is held as
  // slightly less than that, so it gives 1.00. Negative zero loses its sign.
  const stored = { taxablePay: 3000, weekNo: 7, payeRef: 123, tie: 0.125, below: 1.005, none: -0 };
  expect(JSON.parse(formatCurrencyJSON(stored))).toEqual({
    taxablePay: "3000.00",
    weekNo: 7,
    payeRef: 123,
    tie: "0.13",
    below: "1.00",
    none: "0.00",
  });
  // A tie below zero rounds away from zero, and NaN becomes null as in JSON.stringify. Text and
  // booleans pass through unchanged, so "1" doesn't turn into "1.00".
  expect(formatCurrencyJSONCompact([Number.NaN, -0.125, "1", true])).toBe(
    '[null,"-0.13","1",true]',
  );
});

describe("the header", () => {
  test("an agent's company names its references, its director and the agent", () => {
    // Employees are taken out so that toEqual can compare the entire header; an unexpected block,
    // such as finalSubmission, would fail the test.
    const { employeeData: _employees, ...header } = createFPSJSON(fpsSources(PAYDAY, [{}]));
    const preferred = { type: "work", preferred: true };
    expect(header).toEqual({
      sender: "Agent",
      employerData: {
        taxOfficeNumber: "123",
        taxOfficeReference: "A246",
        accountsOfficeReference: "123PA00012345",
        COTAXRef: "2234567890",
      },
      principal: {
        contact: {
          name: { title: "Dr", forename: "Mary", surname: "Low" },
          email: { address: "office@example.com", ...preferred },
          telephone: { number: "0113 496 0000", ...preferred },
        },
      },
      agent: {
        agentId: "AG-1",
        company: "Owner & Co",
        address: { lines: ["9 New Street, Floor 3"], postCode: "LS1 4AP" },
        contact: {
          name: { title: "Mr", forename: "Ada", surname: "Owner" },
          email: { address: "agent@example.com", ...preferred },
        },
      },
      paymentData: { periodEnd: "2027-04-05" },
    });
  });

  test("an employer without a director and contacts has neither block", () => {
    // For this company type the same kind of reference is reported as SAUTR, where the agent's
    // company above has COTAXRef.
    const company = { companyType: "solo_trader", utrNumber: "2234567890" };
    const sources = fpsSources(PAYDAY, [{}], { company, companyDirector: null });
    const { sender, employerData, principal, agent } = createFPSJSON(sources);
    expect([sender, principal, agent]).toEqual(["Employer", undefined, undefined]);
    expect(employerData.SAUTR).toBe("2234567890");
    // Calls the header check directly. The three absent references are problems, but a UTR of one
    // digit only gives a warning that it is left out.
    const { problems, warnings } = fpsHeaderCheck(null, { ...company, utrNumber: "1" }, null);
    expect(problems.map(({ code }) => code)).toEqual(Array(3).fill("FPS_REF_MISSING"));
    expect(warnings.map(({ code }) => code)).toEqual(["FPS_UTR_OMITTED"]);
  });

  // An unlisted title is dropped and the name kept, but a name part that is empty or longer than
  // 35 characters removes the whole name. It is never cut to fit: 35 passes and 36 doesn't.
  test.each([
    [
      { title: "Professor", firstName: "Ada", lastName: "Low" },
      { forename: "Ada", surname: "Low" },
    ],
    [{ title: "Mr", firstName: "Ada", lastName: "" }, undefined],
    [
      { firstName: "Ada", lastName: "x".repeat(35) },
      { forename: "Ada", surname: "x".repeat(35) },
    ],
    [{ firstName: "Ada", lastName: "x".repeat(36) }, undefined],
    [{ firstName: "x".repeat(36), lastName: "Low" }, undefined],
  ])("the director %o is the contact %o", (companyDirector, name) => {
    const { principal } = createFPSJSON(fpsSources(PAYDAY, [{}], { companyDirector }));
    expect(principal?.contact.name).toEqual(name);
  });

  test("a ceased scheme's FPS is the year's final one too", () => {
    // finalFlags chooses its branch by the presence of becauseSchemeCeased and then writes both
    // flags as "yes"; a plain final submission would get forYear alone.
    const ceased = { becauseSchemeCeased: true, dateSchemeCeased: PAYDAY, forYear: true } as const;
    const sources = fpsSources(PAYDAY, [{}], { finalSubmission: ceased });
    expect(createFPSJSON(sources).finalSubmission).toEqual({
      becauseSchemeCeased: "yes",
      dateSchemeCeased: PAYDAY,
      forYear: "yes",
    });
  });
});

describe("the person", () => {
  test("names are adapted to HMRC's format and unknown values are omitted", () => {
    // Each value needs a different repair: the title loses its capitals and full stop, accented
    // letters become plain ones, and the acute accent becomes an apostrophe. The NINO has no
    // suffix letter, so a space fills the ninth place.
    const employee = {
      title: "MRS.",
      firstName: "Zoë",
      middleName: "",
      lastName: "Şahin-O´Neill",
      nicNumber: "ab 12 34 56",
      passportNo: "Unknown",
      dateOfBirth: new Date("1990-07-01T00:00:00Z"),
    };
    expect(entryOf({ employee })).toMatchObject({
      nino: "AB123456 ",
      title: "Mrs",
      forename: "Zoe",
      surname: "Sahin-O'Neill",
      birthDate: "1990-07-01",
      gender: "F",
    });
    // toMatchObject ignores extra keys, so omitted ones need their own check. Here the empty
    // middle name must not become forename2, nor "Unknown" a passport number.
    const absent = ["forename2", "passportNumber", "partnerDetails", "starter", "leavingDate"];
    for (const key of absent) expect(entryOf({ employee })).not.toHaveProperty(key);
  });

  test.each([
    [
      { addressAbroad: true, foreignCountry: " Côte  d'Ivoire" },
      { foreignCountry: "Cote d'Ivoire" },
    ],
    [{ postcode: "JE2 3AB" }, {}],
    [{ postcode: "ls6 2ab" }, { postCode: "LS6 2AB" }],
    [{ postcode: "12345" }, {}],
  ])("of the address %o the FPS has %o", (employee, place) => {
    // Empty address lines stay in the stored JSON as empty text, unlike a postcode that can't be
    // used, whose key is missing. The Jersey postcode and the five digits are both left out,
    // without an error.
    const lines = { line1: "12 High Street", line2: "Leeds", line3: "", line4: "" };
    expect(entryOf({ employee }).address).toEqual({ ...lines, ...place });
  });

  test("a non-individual has no date of birth", () => {
    const entry = entryOf({ payment: { paymentToANonIndividual: true } });
    // The flag is expected twice, on the entry and inside its payment.
    expect(entry).toMatchObject({
      paymentToANonIndividual: "yes",
      payment: { paymentToANonIndividual: "yes" },
    });
    expect(entry).not.toHaveProperty("birthDate");
  });

  test("a record that can't be reported stops the FPS", () => {
    // 30 February has the right shape but is no real date. In the next case the payroll's employee
    // isn't in the list, and createFPSJSON throws instead of leaving the payroll out.
    expect(() => entryOf({ employee: { dateOfBirth: "1990-02-30" } })).toThrow("date of birth");
    expect(() => entryOf({}, { employees: [] })).toThrow("no such employee");
  });
});

describe("the employment", () => {
  // 20 April is the first day of tax week 3, as week 1 starts on 6 April. The record stays the
  // same in all three cases, so an empty method in the payroll's copy must override it, and only a
  // missing copy lets AL through.
  const director = { code: "AL", appointedOn: "2026-04-20" } as const;

  test.each([
    ["the payroll's copy", { method: "AN", apptWeek: 3 }, ["AN", 3]],
    ["a copy that says no director", { method: "" }, [undefined, undefined]],
    ["the record of a payroll without a copy", undefined, ["AL", 3]],
  ] as const)("a director by %s", (_, directorYtd, expected) => {
    const entry = entryOf({
      employee: { jobTitle: "Director", director },
      payment: { directorYtd },
    });
    expect([entry.directorsNIC, entry.taxWkOfApptOfDirector]).toEqual(expected);
  });

  test("the workplace's postcode goes with the letter of a Freeport only, from the payroll first", () => {
    // The record has Freeport letter F throughout, yet a payroll whose only letter is A reports no
    // postcode. One Freeport letter among several is enough, as with A and S. Without any blocks,
    // the record's letter counts only when niLiable is undefined too.
    const employee = { workplacePostcode: "ts1 1aa", nicCategory: "F" };
    const letters = (...names: string[]) => ({ niLetterBlocks: names.map(niBlock) });
    const postcodes = [
      entryOf({ employee, payroll: { ...letters("F"), workplacePostcode: "TS2 2BB" } }),
      entryOf({ employee, payroll: letters("A", "S") }),
      entryOf({ employee, payroll: letters("A") }),
      entryOf({ employee, payroll: letters() }),
      entryOf({ employee, payroll: letters(), payment: { niLiable: undefined } }),
    ].map(({ workplacePostcode }) => workplacePostcode);
    expect(postcodes).toEqual(["TS2 2BB", "TS1 1AA", undefined, undefined, "TS1 1AA"]);
  });

  test("a starter is reported only by the chosen payrolls, from their snapshot", () => {
    // The zero pension is dropped from the reported details, and a starter without any details
    // gives no block at all.
    const starter = { startDate: "2026-10-01", startDec: "A", occPension: { amount: 0 } } as const;
    const chosen = entryOf({ payroll: { starter } });
    expect(chosen.starter).toEqual({ startDate: "2026-10-01", startDec: "A" });
    expect(entryOf({ payroll: { starter: {} } })).not.toHaveProperty("starter");
    // Same payroll and snapshot, but its ID isn't in the set, so the snapshot alone doesn't cause
    // a report.
    const silent = entryOf({ payroll: { starter } }, { starterPayrollIds: new Set() });
    expect(silent).not.toHaveProperty("starter");
  });

  // The flag matters for a regular frequency such as M1. IR is irregular even without it, and IO
  // isn't even with it.
  test.each([
    ["M1", true, "yes"],
    ["M1", false, undefined],
    ["IR", false, "yes"],
    ["IO", true, undefined],
  ] as const)("paid %s with the irregular flag %s: %s", (payFreq, irregularPayment, irrEmp) => {
    expect(entryOf({ employee: { irregularPayment }, payment: { payFreq } }).irrEmp).toBe(irrEmp);
  });

  test("a leaving date isn't reported by a one-off payment, or before its tax year", () => {
    // The date falls five days after the tax year of PAYDAY ends. That alone doesn't hold it back,
    // as the first case shows; leavingDateDeferred does.
    const leavingDetails = { dateOfLeaving: "2027-04-10" };
    const deferred = { ...leavingDetails, leavingDateDeferred: true };
    const dates = [
      entryOf({ payroll: { leavingDetails } }),
      entryOf({ payroll: { leavingDetails: deferred } }),
      entryOf({ payroll: { leavingDetails }, payment: { payFreq: "IO" } }),
    ].map(({ leavingDate }) => leavingDate);
    expect(dates).toEqual(["2027-04-10", undefined, undefined]);
  });

  test("a changed payroll ID, with and without the old one", () => {
    // The reference matches the fixture company's, 123 and A246. With the old ID unknown,
    // payIdChgd is still present but empty, so the change itself is reported.
    const held = { source: "previous-software", payeRef: "123/A246", at: PAYDAY } as const;
    const withOld = { ...held, id: "CA1" };
    const withoutOld = { ...held, id: "", unknownOld: true };
    expect(entryOf({ employee: { payrollIdHmrc: withOld } }).payIdChgd).toEqual({
      oldPayrollId: "CA1",
    });
    expect(entryOf({ employee: { payrollIdHmrc: withoutOld } }).payIdChgd).toEqual({});
    expect(entryOf({ employee: { payrollId: "UNKNOWN" } })).not.toHaveProperty("payId");
  });
});

describe("the figures", () => {
  // The older single block, with two keys that an FPS block doesn't have. It is present in all
  // four cases, so the first two also prove that it isn't used when it shouldn't be.
  const single = { ...niBlock("A"), grossNicsInPd: 1, grossNicsYTD: 2 };

  test.each([
    ["no NICs and no earlier letter", false, [], []],
    ["no NICs after an earlier letter", false, [niBlock("M")], ["M"]],
    ["an older payroll's one block", true, [], ["A"]],
    ["every letter of the year", true, [niBlock("M"), niBlock("A")], ["M", "A"]],
  ])("NI blocks with %s", (_, niLiable, niLetterBlocks, letters) => {
    const payroll = { niLetterBlocks, NIlettersAndValues: single };
    const blocks = entryOf({ payroll, payment: { niLiable } }).NIlettersAndValues ?? [];
    expect(blocks.map(({ niLetter }) => niLetter)).toEqual(letters);
    // Comparing key lists checks the order as well as the set, and shows that the two extra keys
    // of `single` were left behind.
    for (const block of blocks) expect(Object.keys(block)).toEqual(Object.keys(niBlock("A")));
  });

  test("the values used for the payment win; the record is the fallback without a snapshot", () => {
    // Both values differ from the snapshot's. The snapshot's false must win over the record's
    // true, which is why taxCodeOf uses ?? and not ||.
    const employee = { taxCode: "k475", basisNonCumulative: true };
    expect(entryOf({ employee }).payment).toMatchObject({
      taxCode: "1257L",
      basisNonCumulative: false,
    });
    const payment = { taxCode: undefined, basisNonCumulative: undefined };
    expect(entryOf({ employee, payment }).payment).toMatchObject({
      taxCode: "K475",
      basisNonCumulative: true,
    });
  });

  test("a pay item of zero is omitted, but pay after deductions never is", () => {
    // smpYTD and nonTaxOrNICPmt must be above zero to be kept, while payAfterStatDedns only has to
    // be given. The hours are stored as a band, not a number.
    const payment = { smpYTD: 0, nonTaxOrNICPmt: 0, payAfterStatDedns: 0, hoursWorked: 37.5 };
    const reported = entryOf({ payment }).payment;
    expect(reported).toMatchObject({ payAfterStatDedns: "0.00", hoursWorked: "D", monthNo: 7 });
    expect(reported).not.toHaveProperty("smpYTD");
    expect(reported).not.toHaveProperty("nonTaxOrNICPmt");
  });

  // Zero for the period is dropped but a negative correction is kept. The year to date is dropped
  // only when it isn't given, so a zero there is reported as "0.00".
  test.each([
    [0, undefined, undefined, undefined],
    [0, 0, undefined, "0.00"],
    [100, 700, "100.00", "700.00"],
    [0, 700, undefined, "700.00"],
    [-50, 0, "-50.00", "0.00"],
  ])("payrolled benefits of %s, %s to date", (period, toDate, reported, reportedToDate) => {
    const figuresToDate = { benefitsTaxedViaPayrollYTD: toDate };
    const payment = { benefitsTaxedViaPayroll: period };
    const entry = entryOf({ payroll: { figuresToDate }, payment });
    expect(entry.payment?.benefitsTaxedViaPayroll).toBe(reported);
    expect(entry.figuresToDate?.benefitsTaxedViaPayrollYTD).toBe(reportedToDate);
  });
});
