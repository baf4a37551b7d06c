/*
 * Checks how the placeholders of a mail are listed and filled in from a context of uncertain
 * shape. A fixed local time is passed in, so the date values don't depend on when or in which time
 * zone the tests run.
 */
import type { MailContext } from "@quorvex/contracts/mail";
import { expect, test } from "vitest";
import { AVAILABLE_VARIABLES } from "./variableCatalogue.ts";
import { buildValueMap, extractVariables, resolveVariables } from "./variables.ts";

/**
 * Months count from 0, so this is 5 March at 09:07; the single digits show the padding.
 */
const now = new Date(2026, 2, 5, 9, 7);

test("without a context only the date variables have a value", () => {
  const values = buildValueMap({}, "en", now);
  // Also ties the catalogue to the value map: the same keys in the same order.
  expect(Object.keys(values)).toEqual(AVAILABLE_VARIABLES.map(({ key }) => key));
  expect(Object.values(values).filter(Boolean)).toEqual([
    "05 March 2026",
    "09:07",
    "March",
    "2026",
  ]);
  expect(buildValueMap({}, "tr", new Date(2026, 1, 1)).currentDate).toBe("01 Şubat 2026");
});

// A list of websites wins even when it is empty, but an empty email falls through to the next
// field. Names with spaces or other capitals stay as typed, and so do inherited names such as
// "constructor". The "$&" row shows that a value is inserted literally and its own placeholder
// isn't resolved.
test.each<[text: string, context: object, resolved: string]>([
  ["{{companyWebsite}}", { company: { companyWebsites: "a.example" } }, "a.example"],
  ["{{companyWebsite}}", { company: { companyWebsites: ["a.example", "b"] } }, "a.example"],
  ["{{companyWebsite}}", { company: { companyWebsites: [], website: "b.example" } }, ""],
  ["{{companyEmail}}", { company: { companyEmail: "", email: "a@b.example" } }, "a@b.example"],
  ["{{companyDirectorName}}", { company: { owner: true } }, ""],
  ["{{employeeRole}}", { employee: { role: "standard", jobTitle: "Chef" } }, "Chef"],
  ["{{employeeRole}}", { employee: { role: "standard" } }, ""],
  ["{{employeeName}}", { employee: { fullName: "A B C", firstName: "A" } }, "A B C"],
  ["{{employeeName}}", { employee: { lastName: "Kaya" } }, "Kaya"],
  ["{{ companyName }} {{companyname}}", {}, "{{ companyName }} {{companyname}}"],
  ["{{constructor}} {{__proto__}}", {}, "{{constructor}} {{__proto__}}"],
  ["{{companyName}}", { company: { companyName: "$& {{currentYear}}" } }, "$& {{currentYear}}"],
  ["{{companyName}}{{senderName}}", { company: { companyName: { a: 1 } }, sender: "x" }, ""],
])("%s with %j is %j", (text, context, resolved) => {
  expect(resolveVariables(text, context, "en", { now })).toBe(resolved);
});

test("values are escaped for HTML on request, and the text around them is not", () => {
  const context: MailContext = { company: { companyName: `A & "B" <C's>` } };
  expect(resolveVariables("<b>{{companyName}}</b>", context, "en", { now, html: true })).toBe(
    "<b>A &amp; &quot;B&quot; &lt;C&#39;s&gt;</b>",
  );
});

// "{{ c }}" is missing because the pattern allows no spaces inside the braces.
test("finds each variable once, in order of first appearance", () => {
  expect(extractVariables("{{b}} {{a}} {{b}} {{ c }}")).toEqual(["b", "a"]);
});
