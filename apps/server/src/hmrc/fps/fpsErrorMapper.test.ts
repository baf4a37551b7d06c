/*
 * Checks that validation errors reach the right employee and field. Most cases go the whole way:
 * test payments become FPS data, then XML, which the validator judges, and the mapper places the
 * errors. The last two tests pass handwritten results instead, for cases without a matching
 * employee or without a verdict. Employee numbers count from 1 in the order of the run, which can
 * differ from the order in the message.
 */
import type { ErrorSubject, MessageCheck } from "@quorvex/contracts/rtiCheck";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { beforeAll, describe, expect, test } from "vitest";
import { summarize, validateFps } from "../govtalk/gate.ts";
import { fpsSources, niBlock, type TestPayment } from "../../../test/fpsRun.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { enrichFpsValidation } from "./fpsErrorMapper.ts";
import { createFPSJSON } from "./fpsJson.ts";
import { buildFPSXML } from "./fpsXml.ts";

// `void` drops the result, because Vitest calls a function returned from beforeAll as its
// teardown.
beforeAll(() => void loadTestSettings({ QUORVEX_TODAY: "2026-10-30" }));

const jsonOf = (payments: readonly TestPayment[]) =>
  createFPSJSON(fpsSources("2026-10-30", payments));

/** Validates a run with the installed XML tools and maps the errors to its employees. */
async function errorsOf(payments: readonly TestPayment[]): Promise<ErrorSubject[]> {
  // The same data goes into the XML and into the mapper. Positions in the message have a meaning
  // only against the entries it was built from.
  const json = jsonOf(payments);
  const result = summarize(await validateFps(buildFPSXML(json, config)));
  // The IDs carry the 1-based position, so "id 2" belongs to the second payment and can be
  // compared with employeeIndex.
  const ids = payments.map((_payment, index) => `id ${index + 1}`);
  const check = enrichFpsValidation(result, json.employeeData, ids);
  return check.validated ? [...check.xsdErrors, ...check.schematronErrors] : [];
}

/** Two employments of one person: the pension stands first in the run, the job first in the message. */
function twice(changes: { job?: TestPayment; pension?: TestPayment }): TestPayment[] {
  // The shared NINO makes one person of the first and third payments. The empty payment between
  // them is somebody else, so positions in the run and in the message differ: this person's
  // Employment[1] is entry 3 and Employment[2] is entry 1.
  const nicNumber = "AB123456C";
  const { job = {}, pension = {} } = changes;
  return [
    {
      ...pension,
      employee: { nicNumber, payrollId: "P-1", ...pension.employee },
      payment: { occPenInd: true },
    },
    {},
    { ...job, employee: { nicNumber, payrollId: "J-1", ...job.employee } },
  ];
}

describe("an error is mapped to its employment and field", () => {
  // Each row gives the payments and the expected places, in the order in which the errors are
  // listed.
  test.each<[string, TestPayment[], [index: number, field: string][]]>([
    [
      "tax codes missing, which the schema reports by the next element",
      [{}, { payment: { taxCode: "" } }, { payment: { taxCode: "" } }],
      [
        [2, "TaxCode"],
        [3, "TaxCode"],
      ],
    ],
    ["a long address line", [{}, { employee: { fullAddress: "n".repeat(40) } }], [[2, "Line"]]],
    ["a surname with no letter", [{}, { employee: { lastName: "漢" } }], [[2, "Sur"]]],
    [
      "a character that no XML can hold",
      [{}, { employee: { passportNo: "P1\u0001" } }],
      [[2, "PassportNumber"]],
    ],
    [
      "a long payroll ID of a pension beside a job",
      twice({ pension: { employee: { payrollId: "n".repeat(36) } } }),
      [[1, "PayId"]],
    ],
    [
      "a rule about a job beside a pension",
      twice({ job: { payroll: { niLetterBlocks: [niBlock("F")] } } }),
      [[3, "NIletter"]],
    ],
    [
      "a rule about the person, whom the job stands for",
      twice({ job: { employee: { dateOfBirth: new Date("2026-11-01") } } }),
      [[3, "BirthDate"]],
    ],
  ])("%s", async (_what, payments, expected) => {
    const errors = await errorsOf(payments);
    // The schema may refuse one value for its length and for its characters.
    const places = errors.map(({ employeeIndex, field }) => `${employeeIndex} ${field}`);
    // Repeated places are merged, but their order still counts.
    expect([...new Set(places)]).toEqual(expected.map((place) => place.join(" ")));
    expect(errors.every(({ scope }) => scope === "employee")).toBe(true);
    expect(errors.every((error) => error.employeeId === `id ${error.employeeIndex}`)).toBe(true);
  });
});

test("an error is formatted as one line", async () => {
  const errors = await errorsOf([{}, { payment: { taxCode: "" } }]);
  // The validator complains about the element after the gap. The mapper sees that entry 2 has no
  // tax code and reports that instead, so there is no refused value to show.
  expect(errors[0]).toMatchObject({
    kind: "missing",
    value: null,
    employeeName: "Joan Baker C",
    summary:
      "Employee 2 — Joan Baker C (NINO AB000002C, Payroll EMP-2) · 'Tax code': TaxCode is required but missing",
  });
});

test("an error without an employee keeps its field, or the unmatched number", () => {
  // The first error lies outside any Employee element, so it has no number. The second names
  // Employee 5 in a message with one entry: the number is kept, but with no entry behind it the
  // scope is general.
  const location = "/hd:GovTalkMessage[1]/hd:Body[1]/r:IRenvelope[1]/r:FullPaymentSubmission[1]";
  const check = {
    validated: true,
    taxYear: "26-27",
    valid: false,
    wellFormed: true,
    xsdErrors: [],
    schematronErrors: [
      { number: "7882", message: "Wrong", location: `${location}/r:EmpRefs[1]/r:COTAXRef[1]` },
      { number: "1", message: "Text", location: `${location}/r:Employee[5]/r:Employment[1]` },
    ],
  } as const satisfies MessageCheck;
  expect(enrichFpsValidation(check, jsonOf([{}]).employeeData)).toMatchObject({
    schematronErrors: [
      {
        scope: "general",
        employeeIndex: null,
        summary: "'Corporation Tax UTR (company)': Wrong (rule 7882)",
      },
      { scope: "general", employeeIndex: 5, field: null, summary: "Employee 5: Text (rule 1)" },
    ],
  });
});

test("a validation without a verdict is returned unchanged", () => {
  const skipped = { validated: false, reason: "empty FPS" } as const;
  // toBe compares identity: the same object has to come back, not a copy.
  expect(enrichFpsValidation(skipped, [])).toBe(skipped);
});
