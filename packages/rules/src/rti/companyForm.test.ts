/*
 * Checks that the company form gets one reason for each field at fault and an empty object when
 * nothing is wrong.
 */
import { expect, test } from "vitest";
import { companyFormProblems } from "./companyForm.ts";

const SOUND = { companyType: "partnership", companyName: "Marsh & Co", taxYear: "2026-27" };

test.each([
  [{ payeReference1: "123/ab456", accountOfficeReference: "123pa00012345" }, {}],
  [{ utrNumber: "Unknown" }, {}],
  [
    { companyType: "", companyName: " ", taxYear: undefined },
    {
      companyType: "companyTypeRequired",
      companyName: "companyNameRequired",
      taxYear: "taxYearRequired",
    },
  ],
  [
    { accountOfficeReference: "123A00012345", utrNumber: "1234567890", companyEmail: "a@b@c" },
    {
      accountOfficeReference: "aoRefInvalid",
      utrNumber: "utrInvalid",
      companyEmail: "email.manyAt",
    },
  ],
])("%j", (values, problems) => {
  // `values` is spread last, so a row can also blank a required field of `SOUND`.
  expect(companyFormProblems({ ...SOUND, ...values })).toEqual(problems);
});

test("a list of fields drops the problems of the others", () => {
  // Company type, name and tax year are missing here too, and would be reported without the list.
  expect(companyFormProblems({ utrNumber: "1" }, ["utrNumber"])).toEqual({
    utrNumber: "utrInvalid",
  });
});
