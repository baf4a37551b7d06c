import { expect, test } from "vitest";
import { COMPANY_FIELDS } from "../companyFields.ts";
import { CREATE_STEPS, EDIT_STEPS } from "./companyForm.ts";

test.each([
  ["new", CREATE_STEPS],
  ["edited", EDIT_STEPS],
])("each field of a %s company stands in one step", (_, steps) => {
  expect(steps.flatMap(({ fields }) => fields).toSorted()).toEqual(COMPANY_FIELDS.toSorted());
});
