/*
 * Checks that `isAsSent` recognises a request in the form it is stored in, and tells it from one
 * that was corrected. Each payload goes through `validate`, and its value plays the stored
 * request. That is compared with three sends: the same one, one with another payload, and one with
 * an extra attachment.
 */
import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import { validate } from "@quorvex/rules/phone/mobileRequestSchemas";
import { expect, test } from "vitest";
import {
  changePayload,
  EMPTY_CHANGE,
  EMPTY_STARTER,
  starterPayload,
} from "../staffChanges/staffDrafts";
import { isAsSent } from "./isAsSent";

/**
 * The stray spaces and lower case are deliberate: the typed texts may differ from the validated
 * ones only in ways that `plain` levels out.
 */
const starter = starterPayload(
  {
    ...EMPTY_STARTER,
    firstName: " Noah ",
    lastName: "Reed",
    dateOfBirth: "1999-02-03",
    gender: "male",
    line1: "4 Mill Lane",
    postcode: "ls14ap",
    nino: "ab 10 01 02 b",
    startDate: "2026-11-02",
    firstPayDate: "2026-11-30",
    jobTitle: "Joiner",
    annual: "32000",
    payFrequency: "M1",
    starterDeclaration: "A",
  },
  undefined,
);
const change = changePayload({
  ...EMPTY_CHANGE,
  ticked: ["jobTitle", "address"],
  jobTitle: "Foreman",
  line1: "4 Mill Lane",
  postcode: "ls14ap",
  effectiveDate: "2026-11-01",
});

test.each([
  ["starter", starter, { ...starter, jobTitle: "Foreman" }],
  ["starter", starter, { ...starter, middleName: "James" }],
  ["change", change, { ...change, note: "From Monday" }],
  ["question", { message: "Yes " }, { message: "Yes, please" }],
] as const)("a stored %s is told from a corrected one", (kind, payload, corrected) => {
  const checked = validate(kind, payload);
  if (!checked.ok) throw new Error(JSON.stringify(checked.fields));
  const none = { publicationId: null, batchId: null, employeeId: null };
  const stored = { payload: checked.value, subject: "Noah Reed", attachments: [], ...none };
  // The subject's trailing space must not count as a difference. No record ids are sent, so the
  // nulls of `none` are never compared.
  const sent = { linkId: "1", kind, subject: "Noah Reed ", payload } as NewRequest;
  const same = [sent, { ...sent, payload: corrected }, { ...sent, attachmentIds: ["1"] }];
  expect(same.map((request) => isAsSent(stored, request))).toEqual([true, false, false]);
});
