/*
 * Pins the phone rules through their exported functions: which permissions a link has, what the
 * filters cut from an answer, how payloads are validated and turned into an employee draft, and
 * when a reminder is due. The fixtures `OWNER`, `viewer` and `STARTER` are shared, and tests
 * spread `STARTER` into new objects instead of changing it, so no test depends on another. Payload
 * rules are tables of input and expected result, with errors keyed by the field's dotted path.
 * `toStrictEqual` and `toBe` are used where an absent member or an unchanged reference is part of
 * the rule.
 */
import { describe, expect, test } from "vitest";
import { toEmployeeDraft } from "./employeeDraft.ts";
import {
  assertKnownKeys,
  DEFAULT_PERMISSIONS,
  effectivePermissions,
  hasPermission,
  NEVER_FOR_VIEWER,
} from "./mobilePermissions.ts";
import { reminderTime } from "./mobilePolicy.ts";
import { validate } from "./mobileRequestSchemas.ts";
import {
  employeeDetail,
  employeesList,
  home,
  paymentMonth,
  payrunDetail,
  requestPayload,
} from "./permissionFilter.ts";

const OWNER = { kind: "employer", role: "owner" };
const viewer = (...permissions: string[]) => ({ kind: "employer", role: "viewer", permissions });

/**
 * Untidy but acceptable input: padded name, a time after the birth date, lower-case codes, pay as
 * text. Rows of the error table spread it and expect errors for the overridden fields only, so
 * making a field here invalid breaks those rows too.
 */
const STARTER = {
  firstName: " Nia ",
  lastName: "Cole",
  dateOfBirth: "1990-02-03T23:30:00Z",
  gender: "Female",
  address: { line1: "9 Mill Lane", line3: "Leeds", postcode: "ls11aa" },
  nino: "ab 12 34 56 c",
  startDate: "2026-11-02",
  firstPayDate: "2026-11-30",
  jobTitle: "Baker",
  pay: { type: "hourly", hourly: "12.505", hoursPerWeek: 30 },
  payFrequency: "M1",
  starterDeclaration: "a",
  studentLoan: { has: true, plan: "4" },
};

describe("permissions", () => {
  test("an Owner holds every key, a Viewer the stored ones, and nobody an Owner-only capability", () => {
    expect(effectivePermissions(OWNER)).toHaveLength(10);
    // The unknown "x" is dropped, the repeated key counts once, and the result has the catalogue's
    // order, not the stored one.
    expect(effectivePermissions(viewer("act.chat", "x", "view.payments", "act.chat"))).toEqual([
      "view.payments",
      "act.chat",
    ]);
    // The kind of link is decisive: an employee link gets nothing, even with a stored key.
    expect(effectivePermissions({ kind: "employee", permissions: ["act.chat"] })).toEqual([]);
    // Each name is stored on the Viewer itself, so this shows that storing such a capability
    // doesn't grant it. Filtering makes a failure print the names that got through.
    expect(
      NEVER_FOR_VIEWER.filter(
        (name) => hasPermission(viewer(name), name) || hasPermission(OWNER, name),
      ),
    ).toEqual([]);
    expect(DEFAULT_PERMISSIONS.filter((key) => key.startsWith("act."))).toEqual(["act.upload"]);
  });

  test("a submitted list is put in catalogue order, and its first unknown key is named", () => {
    expect(assertKnownKeys(["act.chat", "view.payments", "act.chat"])).toEqual([
      "view.payments",
      "act.chat",
    ]);
    expect(() => assertKnownKeys(["view.payments", "contact_invite", "x"])).toThrow(
      "MOBILE_PERMISSION_UNKNOWN: contact_invite",
    );
    // Input that isn't a list has no key to name. The anchored pattern matters because a plain
    // string would also match a message with a key appended.
    expect(() => assertKnownKeys("act.chat")).toThrow(/^MOBILE_PERMISSION_UNKNOWN$/u);
  });

  test("the filters remove what a Viewer may not see, and leave their input alone", () => {
    // Frozen, so a filter that wrote to its input would throw here.
    const card = Object.freeze({ name: "Nia", recentPayslips: [1], address: "x", ninoMasked: "y" });
    // Strict equality tells an absent member from one set to undefined, so `address: undefined`
    // would fail.
    expect(employeeDetail(viewer("view.personPay"), card)).toStrictEqual({
      name: "Nia",
      recentPayslips: [1],
    });
    // With nothing to hide the list of members is empty, and `omit` hands back the same object
    // instead of a copy.
    expect(employeeDetail(OWNER, card)).toBe(card);
    expect(home(viewer(), { thisMonth: 1, dueNext: 1, open: 2 })).toStrictEqual({ open: 2 });
    expect(payrunDetail(viewer(), { rows: [], totals: 1 })).toStrictEqual({ totals: 1 });
    expect(employeesList(viewer(), [{ id: 1, lastNet: 2 }])).toStrictEqual([{ id: 1 }]);
    expect(paymentMonth(viewer(), { due: 1 })).toBeUndefined();
    const change = { fields: { pay: { type: "hourly", hourly: 12, hours: 30 } } };
    // A change keeps its pay under `fields`, while the starter below keeps it at the top level;
    // `requestPayload` has to cover both. The amount goes, but the pay type and hours stay.
    expect(requestPayload(viewer(), change)).toStrictEqual({
      fields: { pay: { type: "hourly", hours: 30 } },
    });
    const starter = {
      firstName: "Nia",
      pay: { type: "salary", annual: 1 },
      previousPay: 2,
      previousTax: 3,
    };
    expect(requestPayload(viewer(), starter)).toStrictEqual({
      firstName: "Nia",
      pay: { type: "salary" },
    });
    expect(requestPayload(viewer("view.requestAmounts"), starter)).toBe(starter);
  });
});

describe("payloads", () => {
  // "constructor" is a name that plain objects inherit, so it must not be found as a kind. 30
  // February is refused although it looks like a date, and 5,001 characters is over the message
  // limit. In the last row a P45 id is given, so the missing declaration is no error and only the
  // malformed id is reported.
  test.each([
    ["constructor", {}, { kind: "unknown_kind" }],
    ["leaver", [], { lastWorkingDay: "required" }],
    [
      "leaver",
      { lastWorkingDay: "2026-02-30", reason: "bored", employeeId: "1" },
      { lastWorkingDay: "required", reason: "invalid", employeeId: "invalid" },
    ],
    ["payslip_query", { message: "x".repeat(5_001) }, { category: "invalid", message: "too_long" }],
    ["details_change", { fields: {} }, { fields: "required" }],
    ["details_change", { phone: "((((((" }, { phone: "invalid" }],
    [
      "details_change",
      { phone: "1234", email: "a@b", name: null, address: { postcode: "nope" } },
      {
        phone: "invalid",
        email: "invalid",
        name: "required",
        "address.line1": "required",
        "address.postcode": "invalid",
      },
    ],
    [
      "change",
      { fields: { pay: { type: "salary", annual: 10_000_000 }, payFrequency: "M3", jobTitle: "" } },
      {
        "pay.annual": "invalid",
        payFrequency: "invalid",
        jobTitle: "invalid",
        effectiveDate: "required",
      },
    ],
    [
      "change",
      {
        fields: { pay: { type: "hourly", hourly: "" } },
        effectiveDate: "2026-11-01",
        note: "x".repeat(5_001),
      },
      { "pay.hourly": "invalid", note: "too_long" },
    ],
    [
      "starter",
      {
        ...STARTER,
        nino: "QQ1",
        pay: 1,
        starterDeclaration: "D",
        studentLoan: { has: true, plan: 3 },
        address: { addressAbroad: true },
      },
      {
        nino: "invalid",
        "pay.type": "invalid",
        starterDeclaration: "required",
        "studentLoan.plan": "invalid",
        "address.foreignCountry": "required",
        "address.line1": "required",
      },
    ],
    [
      "starter",
      { ...STARTER, p45FileId: "x", starterDeclaration: undefined },
      { p45FileId: "invalid" },
    ],
  ])("%s names every wrong field (%#)", (kind, payload, fields) => {
    // The whole `fields` object is compared, so a missing error and a surplus one both fail.
    expect(validate(kind, payload)).toEqual({ ok: false, fields });
  });

  // Unknown members and blank optional text disappear, and unusable hours ("many") are left out
  // without an error. An hourly rate of 0 is a real value and stays.
  test.each([
    [
      "details_change",
      { email: "NIA@Example.com", other: 1 },
      { fields: { email: "nia@example.com" } },
    ],
    ["document_request", { docType: "p60_copy", message: " " }, { docType: "p60_copy" }],
    [
      "change",
      {
        fields: { pay: { type: "hourly", hourly: 0, hours: "many" } },
        effectiveDate: "2026-11-01",
        note: " Agreed ",
      },
      {
        fields: { pay: { type: "hourly", hourly: 0 } },
        effectiveDate: "2026-11-01",
        note: "Agreed",
      },
    ],
  ])("%s is stored cleaned", (kind, payload, value) => {
    expect(validate(kind, payload)).toStrictEqual({ ok: true, value });
  });

  test("a starter becomes the new-employee form's values, and a P45 wins over a declaration", () => {
    // "12.505" is rounded to 12.51, the missing second address line leaves no blank line, and the
    // loan and director flags that weren't sent become false.
    expect(toEmployeeDraft(STARTER)).toStrictEqual({
      firstName: "Nia",
      lastName: "Cole",
      gender: "female",
      dateOfBirth: "1990-02-03",
      jobTitle: "Baker",
      firstPayDate: "2026-11-30",
      dateStarted: "2026-11-02",
      payrollType: "M1",
      salaryType: "hourly",
      hourlyPrice: 12.51,
      hoursTotal: 30,
      nicNumber: "AB123456C",
      address: "9 Mill Lane\nLeeds",
      postcode: "LS1 1AA",
      studentLoan: true,
      studentLoanPlan: "4",
      pgLoan: false,
      director: false,
      starterDeclaration: "A",
    });
    const p45 = {
      p45FileId: "a".repeat(24),
      taxCode: "1257l",
      leavingDate: "2026-10-01",
      previousPay: -1,
    };
    // `STARTER` still brings its declaration "a", so both sources are present and the P45 has to
    // win. The new address replaces the old one whole, which is why no postcode remains.
    const draft = toEmployeeDraft({
      ...STARTER,
      ...p45,
      address: { line1: "Rue 1", foreignCountry: "France" },
    });
    expect(draft).toMatchObject({
      taxCode: "1257L",
      previousLeavingDate: "2026-10-01",
      addressAbroad: true,
      foreignCountry: "France",
    });
    // `toMatchObject` ignores extra members, so absence needs its own check. The negative previous
    // pay is dropped without failing the draft.
    expect(
      ["starterDeclaration", "previousPay", "postcode"].filter((field) => field in draft),
    ).toEqual([]);
    expect(() => toEmployeeDraft({})).toThrow("MOBILE_BAD_DRAFT");
  });
});

// The Friday row is 97 hours long, not 96: 10:00 in London is 09:00 UTC before the change and
// 10:00 UTC after it. From Saturday, Monday and Tuesday are the two days counted. The last row
// opens at 00:30 on Thursday in London, so Friday and Monday count, and 00:30 on Monday is 23:30
// UTC on Sunday.
test.each([
  ["Monday", "2026-11-02T10:00:00Z", "2026-11-04T10:00:00Z"],
  ["Friday, over the end of summer time", "2026-10-23T09:00:00Z", "2026-10-27T10:00:00Z"],
  ["Saturday", "2026-11-07T10:00:00Z", "2026-11-10T10:00:00Z"],
  ["Thursday in London, still Wednesday in UTC", "2026-07-01T23:30:00Z", "2026-07-05T23:30:00Z"],
])("a request opened on %s is due two working days later", (_day, openedAt, due) => {
  expect(reminderTime(new Date(openedAt))).toEqual(new Date(due));
});
