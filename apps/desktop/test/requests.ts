import type { StarterPayload } from "@quorvex/contracts/requestPayloads";

/** An hourly starter who is paid monthly, as the employer's phone reports one. */
export const STARTER = {
  firstName: "Nia",
  lastName: "Frost",
  dateOfBirth: "1994-03-02",
  gender: "female",
  address: { line1: "1 Mill Road", line2: "Leeds", postcode: "LS6 2AB" },
  nino: "AB765432A",
  startDate: "2026-10-19",
  firstPayDate: "2026-10-28",
  jobTitle: "Joiner",
  pay: { type: "hourly", hourly: 14.5, hoursPerWeek: 37.5 },
  payFrequency: "M1",
  starterDeclaration: "A",
  studentLoan: { has: true, plan: 1 },
} satisfies StarterPayload;
