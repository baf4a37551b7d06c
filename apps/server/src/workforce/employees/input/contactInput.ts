/** Validates an employee's address, workplace postcode and e-mail with the same rules as the FPS. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { addressMessage, needsTwoLines, validateEmployeeAddress } from "@quorvex/rules/rti/address";
import { emailProblem } from "@quorvex/rules/rti/email";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { needsWorkplacePostcode, normaliseUkPostcode } from "@quorvex/rules/rti/postcode";
import { refError } from "@quorvex/rules/rti/refMessages";
import { type Refused, refused, refusedByCode } from "../../../platform/requests/refused.ts";
import { type EmployeeInput, has, isBlank, type RecordBefore, saved } from "./employeeInput.ts";

/**
 * Whatever the problem is, the client gets the same code. Only the input is read, so a stored
 * address isn't checked again.
 */
export function emailInput(input: EmployeeInput): Refused | null {
  return emailProblem(input.email) ? refused(400, refError("EMAIL_INVALID", "email")) : null;
}

const ADDRESS_FIELDS = [
  "fullAddress",
  "city",
  "postcode",
  "addressAbroad",
  "foreignCountry",
] as const satisfies readonly (keyof Employee)[];

/** An edit without address fields skips validation, even if the stored address is invalid today. */
export function addressInput(input: EmployeeInput, before: RecordBefore): Refused | null {
  // A create has no `before` and is always checked. On an edit, one sent field is enough to have
  // the whole address validated, so a new city is checked together with the stored postcode.
  if (before && !ADDRESS_FIELDS.some((field) => has(input, field))) return null;
  const address = Object.fromEntries(
    ADDRESS_FIELDS.map((field) => [field, saved(input, before, field)]),
  );
  // Import files have a country but no `addressAbroad` flag.
  const isOnlyNamed = !before && isBlank(input.addressAbroad) && !isBlank(input.foreignCountry);
  // Spreading `false` adds nothing, so the flag is overridden only in a create that names a
  // country and leaves `addressAbroad` blank. An edit with the same input keeps its flag as it is.
  const record = {
    ...address,
    ...(isOnlyNamed && { addressAbroad: true }),
    nicNumber: saved(input, before, "nicNumber"),
  };
  const { source } = answersIn(input.starter ?? before?.starterType);
  const checked = validateEmployeeAddress(record, { requireTwo: needsTwoLines(record, source) });
  if (!checked.ok) {
    const { code, field, params } = checked;
    const message = addressMessage(code, params);
    return refusedByCode(400, code, { message, field });
  }
  const { postcode, addressAbroad, foreignCountry } = checked.value;
  // The checked values replace the raw ones, including fields that the request omitted: an edit
  // that sends only the city also carries these three from here on.
  Object.assign(input, { postcode, addressAbroad, foreignCountry });
  for (const field of ["fullAddress", "city"] as const) {
    // Only fields that were sent are trimmed, so an omitted one isn't added to the update.
    if (has(input, field)) input[field] = textOf(input[field]).trim();
  }
  return null;
}

const WORKPLACE_POSTCODE_INVALID: Refusal = {
  code: "WORKPLACE_POSTCODE_INVALID",
  field: "workplacePostcode",
  tr: "İşyeri posta kodu geçerli bir UK posta kodu olmalı (ör. DN31 3SW)",
  en: "The workplace postcode must be a valid UK postcode (e.g. DN31 3SW)",
};

function workplacePostcodeRequired(letter: string): Refusal {
  return {
    code: "WORKPLACE_POSTCODE_REQUIRED",
    field: "workplacePostcode",
    tr: `NI kategori harfi ${letter} (Freeport/Investment Zone) için işyerinin özel vergi alanındaki posta kodu gerekli — ev posta kodu değil`,
    en: `NI category letter ${letter} (Freeport/Investment Zone) needs the postcode of the workplace in the special tax site — not the home postcode`,
  };
}

/**
 * Required for the NI letters of special tax sites (DIG 218, FPS rule 7954), but only in requests that touch
 * it.
 */
export function workplacePostcodeInput(input: EmployeeInput, before: RecordBefore): Refused | null {
  if (has(input, "workplacePostcode")) {
    // A blank value becomes an empty string, which clears the postcode. Whether it may be empty is
    // decided below, once the letter is known.
    const postcode = isBlank(input.workplacePostcode)
      ? ""
      : normaliseUkPostcode(input.workplacePostcode);
    if (postcode === null) return refused(400, WORKPLACE_POSTCODE_INVALID);
    input.workplacePostcode = postcode;
  }
  const storedLetter = (before?.nicCategory ?? "").toUpperCase();
  // A blank letter falls back to the stored one. Trimming and upper case make " f " equal to a
  // stored "F", so that it doesn't count as a change.
  const letter = textOf(input.nicCategory).trim().toUpperCase() || storedLetter;
  const storedPostcode = before?.workplacePostcode ?? "";
  // `??` passes over null and undefined but keeps an empty string, so a postcode cleared above
  // isn't replaced by the stored one.
  const postcode = textOf(input.workplacePostcode ?? storedPostcode);
  // For example, a record with letter F and no postcode can still have its e-mail edited, since
  // neither value changes. Changing the letter from A to F makes this true, and the empty postcode
  // is then refused.
  const isAbout = !before || letter !== storedLetter || postcode !== storedPostcode;
  return isAbout && postcode === "" && needsWorkplacePostcode([letter])
    ? refused(400, workplacePostcodeRequired(letter))
    : null;
}
