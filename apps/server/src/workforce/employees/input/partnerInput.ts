/** The partner in shared parental leave, whom the FPS names once (DIG 74 to 78, FPS rule 7846). */
import type { PartnerDetails } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { normaliseTitle } from "@quorvex/rules/rti/identity";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { partnerProblems } from "@quorvex/rules/statutory/partnerProblems";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import { isBlank } from "./employeeInput.ts";

/**
 * Values are `unknown` because they come unchecked from the request. `partnerInput` overwrites
 * them in place.
 */
type PartnerInput = { [Field in keyof PartnerDetails]?: unknown };

/**
 * Keyed by the field that `partnerProblems` names. The same key ends the refusal's `field`, as in
 * `partnerDetails.nino`.
 */
const REFUSALS = {
  surname: { tr: "Partnerin soyadı zorunlu", en: "The partner's surname is required" },
  forename: {
    tr: "Partnerin adı ya da (ad bilinmiyorsa) baş harfleri zorunlu",
    en: "The partner's forename or, if it is not known, their initials are required",
  },
  nino: {
    tr: "Partnerin Ulusal Sigorta numarası geçersiz (ör. AB123456C); bilinmiyorsa boş bırakın",
    en: "The partner's National Insurance number is not valid (e.g. AB123456C); leave it empty if it is not known",
  },
} as const satisfies Partial<Record<keyof PartnerDetails, Omit<Refusal, "code">>>;

/**
 * Never refuses: an unrecognised title is dropped from the submission, so the merge in
 * `partnerInput` keeps the stored one. A blank title becomes "" instead, which clears the stored
 * one.
 */
function readTitle(partner: PartnerInput): void {
  if (partner.title === undefined) return;
  const title = normaliseTitle(partner.title);
  if (title !== null) partner.title = title;
  else if (isBlank(partner.title)) partner.title = "";
  else delete partner.title;
}

/** Normalises the submitted details and validates them together with the stored ones. */
export function partnerInput(
  partner: PartnerInput,
  stored: PartnerDetails | null | undefined,
  switchesOn: boolean,
): Refused | null {
  // Fields that weren't sent are skipped, because text written to them here would replace the
  // stored value in the merge below.
  for (const field of ["forename", "initials", "surname"] as const) {
    if (partner[field] !== undefined) partner[field] = textOf(partner[field]).trim();
  }
  if (partner.nino !== undefined) partner.nino = normaliseNino(partner.nino).trim();
  readTitle(partner);
  // Submitted details win. A new forename sent alone is thus validated with the stored surname.
  const saved = { ...stored, ...(partner as PartnerDetails) };
  const { nino, forename, initials, surname } = saved;
  // The title doesn't count as content, so a title alone passes while `switchesOn` is false.
  const hasContent = [nino, forename, initials, surname].some((value) => !isBlank(value));
  // Empty details are a problem only when `switchesOn` is true. Only the first problem is
  // reported.
  const wrong = hasContent || switchesOn ? partnerProblems(saved)[0] : undefined;
  if (wrong === undefined) return null;
  const texts = REFUSALS[wrong];
  return refused(400, {
    code: "PARTNER_DETAILS_INVALID",
    field: `partnerDetails.${wrong}`,
    ...texts,
  });
}
