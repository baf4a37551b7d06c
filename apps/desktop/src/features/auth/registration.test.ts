/*
 * Checks the rules behind registration, password changes and the sign-in lockout without rendering
 * anything. Registration cases start from one valid employer and alter a few fields, so a reported
 * problem can be traced to that change. Messages are built with the English texts, but the tests
 * compare field names and not wording.
 */
import { expect, test } from "vitest";
import { isRateLimit, LOCKOUT_MS, secondsLeft } from "./lockout.ts";
import { checkPasswordChange } from "./passwordChange.ts";
import {
  EMPTY_REGISTRATION,
  type Registration,
  registrationBody,
  type Step,
  stepProblems,
} from "./registration.ts";
import { texts } from "./texts.ts";

const t = texts.en;
/**
 * Must pass each step unchanged, since rows with an empty change expect no problems; the password
 * has exactly 12 characters.
 */
const VALID: Registration = {
  ...EMPTY_REGISTRATION,
  userType: "employer",
  title: "Mrs",
  firstName: "Ayla",
  lastName: "Demir",
  password: "twelve chars",
  confirmPassword: "twelve chars",
  companyEmail: "ayla@demir.example",
  companyName: "Demir Ltd",
};
const both = (password: string) => ({ password, confirmPassword: password });

// A row holds its title, the step to check, the change to `VALID`, and the fields expected to have
// problems, in the order in which `stepProblems` adds them.
test.for<[string, Step, Partial<Registration>, string[]]>([
  ["no account type", 1, { userType: "" }, ["userType"]],
  ["a valid person", 2, {}, []],
  ["a name of spaces", 2, { firstName: "  " }, ["firstName"]],
  ["a plus in the address", 2, { companyEmail: "a+b@demir.example" }, ["companyEmail"]],
  ["11 code points in 12 units", 2, both("0123456789😀"), ["password"]],
  ["12 code points", 2, both("0123456789a😀"), []],
  ["a differing repeat", 2, { confirmPassword: "another one" }, ["confirmPassword"]],
  ["an employer without references", 3, {}, []],
  ["a wrong UTR check digit", 3, { utrNumber: "1234567890" }, ["utrNumber"]],
  [
    "an agent with a bad ID and no Gateway login",
    3,
    { userType: "agent", agentName: "Demir", payeAgentIdCode: "A#1" },
    ["payeAgentIdCode", "agentGatewayIdentifier", "agentGatewayPassword"],
  ],
])("registration: %s", ([, step, change, fields]) => {
  const problems = stepProblems({ ...VALID, ...change }, step, t);
  expect(Object.keys(problems)).toEqual(fields);
  // Catches a rule code without a text: `detailProblems` uses `t.find`, which can come back with
  // nothing.
  expect(Object.values(problems).every(Boolean)).toBe(true);
});

test("an employer's references are sent in HMRC's form", () => {
  // The office number is typed before the slash in the second field, and `payeReference1` stays
  // empty, so the expected "123" has to come from splitting "123/a 246".
  const typed = { payeReference2: "123/a 246", accountOfficeReference: "123 pa 00012345" };
  expect(registrationBody({ ...VALID, ...typed })).toMatchObject({
    type: "employer",
    payeReference1: "123",
    payeReference2: "A246",
    accountOfficeReference: "123PA00012345",
  });
});

// The first row breaks all three rules at once and each later row mends one more, which proves the
// order of the checks.
test.for([
  ["", "short", "other", "currentPassword"],
  ["old", "short", "other", "newPassword"],
  ["old", "twelve chars", "other", "repeated"],
] as const)("a password change reports its first problem: %s, %s", (row) => {
  const [currentPassword, newPassword, repeated, field] = row;
  const problems = checkPasswordChange({ currentPassword, newPassword, repeated }, t);
  expect(Object.keys(problems)).toEqual([field]);
});

test("only the server's rate limit starts a lockout", () => {
  const refusal = { statusCode: 200, code: "LOGIN_FAILED", message: "auth.login_failed" };
  expect(isRateLimit({ ...refusal, code: "RATE_LIMITED" })).toBe(true);
  expect(isRateLimit("Çok fazla istek")).toBe(true);
  // This fallback contains the mark "deneme", but `isRateLimit` blanks the field before it
  // searches.
  expect(isRateLimit({ ...refusal, fallback: "Giriş denemesi başarısız" })).toBe(false);
  // With the clock at 0, a full lockout gives 900 seconds, 1 ms rounds up to 1, an end already
  // reached gives 0, and 30 minutes is beyond a whole lockout, so it gives 0 too.
  expect([LOCKOUT_MS, 1, 0, 2 * LOCKOUT_MS].map((end) => secondsLeft(end, 0))).toEqual([
    900, 1, 0, 0,
  ]);
});
