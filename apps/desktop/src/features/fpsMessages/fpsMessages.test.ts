/*
 * Checks how entries of an FPS check become sentences: which source of wording wins, what is shown
 * when a check stops early, and which warnings and repeats are dropped. The last test reads the
 * server's stylesheets from disk, so it ties the message table to the rules that the server
 * applies.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { expect, test } from "vitest";
import {
  type FpsEntry,
  fpsProblems,
  isAboutCompany,
  omittedWarnings,
  resolveFpsMessage,
} from "./fpsMessages.ts";
import { SCHEMATRON_MSG } from "./messageTables.ts";

/**
 * Has everything that `cleanRaw` strips: the prefix, a namespace, a facet and a double space. What
 * remains is "Element 'TaxCode': The value is wrong."
 */
const RAW =
  "Schemas validity error : Element '{http://www.govtalk.gov.uk/x}TaxCode': [facet 'pattern'] The value  is wrong.";

// The cases follow the order in which wording is sought: the server's sentence, a final-submission
// text, the rule number, the field, then the raw message. The value 0 must still be quoted, and 41
// characters are cut to 40 and an ellipsis. `test.for` passes a row as one array, hence the
// destructured parameter.
test.for<[string, FpsEntry | undefined, RegExp, string]>([
  [
    "the server's own sentence, in its other language if need be",
    { code: "FPS_REF_MISSING", tr: "Eksik" },
    /^Eksik$/u,
    "data",
  ],
  [
    "a final-submission code before a rule number",
    { code: "FPS_FINAL_UNSENT", number: "7954" },
    /^Other pay runs/u,
    "data",
  ],
  [
    "the employees of a stop",
    { code: "FPS_CEASED_LEAVER_MISSING", employees: [{ name: "A B" }, { name: "C D" }] },
    /Missing for: A B, C D$/u,
    "data",
  ],
  ["a rule number", { code: "FPS_REF_INVALID", number: 7956 }, /miscarriage indicator/u, "data"],
  [
    "a rejected value of 0",
    { field: "EmployeeWorkplacePostcode", value: 0 },
    /\(currently: “0”\)$/u,
    "data",
  ],
  ["a long value", { field: "NINO", value: "x".repeat(41) }, /“x{40}…”\)$/u, "data"],
  [
    "an unknown element",
    { field: "TaxCode", fieldLabel: "Tax code", message: RAW },
    /^Tax code: Element 'TaxCode': The value is wrong\.$/u,
    "system",
  ],
  ["no entry", undefined, /^$/u, "system"],
])("%s", ([, entry, text, category]) => {
  const resolved = resolveFpsMessage(entry, "en");
  expect(resolved.text).toMatch(text);
  expect(resolved.category).toBe(category);
});

test("a check that stopped without entries shows its reason, and never the other language", () => {
  const stopped = { validated: false, error: true, reason: "Çalışan bulunamadı" };
  expect(fpsProblems({ ...stopped, reasonEn: "Employee not found" }, "en")[0]?.text).toBe(
    "Employee not found",
  );
  expect(fpsProblems(stopped, "tr")[0]?.text).toBe("Çalışan bulunamadı");
  // Without an English reason the general sentence appears, rather than the Turkish one.
  expect(fpsProblems(stopped, "en")[0]?.text).toMatch(/couldn't be checked/u);
  expect(fpsProblems({ validated: true, valid: true }, "en")).toEqual([]);
});

test("the notice shows only omitted values and rehires", () => {
  const codes = ["FPS_EMAIL_OMITTED", "FPS_CEASED_NOT_MARKED", "REHIRE_LEAVER_PENDING"];
  // The UTR code is of a kind that is shown, but the entry has no sentence, so it is dropped too.
  const warnings = [...codes.map((code) => ({ code, en: "Text" })), { code: "FPS_UTR_OMITTED" }];
  expect(omittedWarnings(warnings).map(({ code }) => code)).toEqual([codes[0], codes[2]]);
});

test("a rejection is about the company if one of its errors names no employee", () => {
  const ofReference = { number: "7900" };
  const ofAda = { number: "7829", employeeId: "a1" };
  // This number only points to other errors, so beside Ada's error it doesn't make the rejection
  // the company's.
  const seeOthers = { number: "3001" };
  expect(isAboutCompany([])).toBe(true);
  expect(isAboutCompany([ofReference, seeOthers])).toBe(true);
  expect(isAboutCompany([ofAda, seeOthers])).toBe(false);
  expect(isAboutCompany([ofReference, ofAda, seeOthers])).toBe(true);
});

test("a value that is refused twice is one problem of its employee", () => {
  const nino = { field: "NINO", employeeName: "Ada Byron" };
  const refused = { validated: true, valid: false, xsdErrors: [nino, { ...nino, value: "AB1" }] };
  const other = { field: "NINO", employeeName: "Joan Baker" };
  // Ada's plain sentence is the start of the one quoting "AB1", so the longer one stays. Joan's
  // two are identical, so the first stays. Names are compared too, or Ada's longer sentence would
  // swallow Joan's.
  const check = { ...refused, xsdErrors: [...refused.xsdErrors, other, other] } as FpsValidation;
  expect(fpsProblems(check, "en").map(({ employeeName, text }) => [employeeName, text])).toEqual([
    ["Ada Byron", expect.stringMatching(/^“NI number” must be .* \(currently: “AB1”\)$/u)],
    ["Joan Baker", expect.stringMatching(/^“NI number” must be .*D\.$/u)],
  ]);
});

test("every rule of the server's FPS validation has a sentence", () => {
  // The path is relative to this test's folder and must change if either side moves.
  const folder = join(import.meta.dirname, "../../../../server/schemas/rti");
  const rules = readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((file) => /(?:FullPaymentSubmission|rules)\.xslt?$/u.test(file))
    .flatMap((file) => [
      ...readFileSync(join(folder, file), "utf8").matchAll(/<broken rule="(\w+)"/gu),
    ])
    .map(([, number = ""]) => number);
  // If the pattern or path found no rules, the next check would pass on an empty list; these known
  // numbers prevent that.
  expect(rules).toEqual(expect.arrayContaining(["5004", "7828", "7876", "7957"]));
  expect(rules.filter((number) => !(number in SCHEMATRON_MSG))).toEqual([]);
});
