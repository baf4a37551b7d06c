import { expect, test } from "vitest";
import { attachmentPassword, deliveryNote, PW_LABEL } from "./attachmentPassword.ts";
import type { Protectable } from "./shareTargets.ts";

const company = { companyNo: "sc 123456", utrNumber: "unknown" };
const ofCompany = { company, employee: null };
const ofShortNumber = { company: { companyNo: "123 4567" }, employee: null };
const ofEmployee = {
  company,
  employee: { nicNumber: "ab 12 34 56 c", dateOfBirth: new Date("1990-03-14") },
};
const ofBlankEmployee = { company, employee: { nicNumber: "Unknown" } };

test.each<[Protectable, object, object]>([
  [ofEmployee, { method: "dob" }, { password: "14031990", label: PW_LABEL.dob }],
  [ofEmployee, { method: "ni" }, { password: "AB123456C" }],
  [
    ofEmployee,
    { protection: { type: "companyNumber" } },
    { body: { code: "PASSWORD_METHOD_REQUIRED" } },
  ],
  [ofBlankEmployee, { method: "dob" }, { status: 422, body: { code: "NO_DOB" } }],
  [ofBlankEmployee, { method: "ni" }, { status: 422, body: { code: "NO_NI" } }],
  [
    { company, employee: { nicNumber: "AB123456" } },
    { method: "ni" },
    { status: 422, body: { code: "NO_NI" } },
  ],
  [ofCompany, { protection: { type: "companyNumber" } }, { password: "SC123456" }],
  [ofShortNumber, { protection: { type: "companyNumber" } }, { password: "01234567" }],
  [
    ofCompany,
    { protection: { type: "utr" } },
    { status: 422, body: { code: "FACTOR_UNAVAILABLE" } },
  ],
  [
    ofCompany,
    { protection: { type: "code", code: "blue 2026" } },
    {
      password: "BLUE2026",
      label: { en: expect.stringContaining("(capital letters, no spaces)") },
    },
  ],
  [ofCompany, { protection: { type: "code", code: "abc" } }, { body: { code: "CODE_INVALID" } }],
  [ofCompany, { method: "dob" }, { status: 400, body: { code: "FACTOR_REQUIRED" } }],
])("case %#: %j with %j", (target, choice, expected) => {
  expect(attachmentPassword(target, choice)).toMatchObject(expected);
});

test("the note under a mail names the detail in English", () => {
  expect(deliveryNote({ delivery: "attachment", label: PW_LABEL.dob })).toContain("DDMMYYYY");
  expect(deliveryNote({ delivery: "link", factorType: "code" })).toContain(PW_LABEL.code.en);
});
