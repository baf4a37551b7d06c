/**
 * What HMRC is told once: the partner in shared parental leave (data items 74 to 78) and the passport number
 * (item 12). The key tells whether a value has changed since an FPS carried it.
 */
import type { Employee, PartnerDetails } from "@quorvex/contracts/employee";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { isoDateInput } from "./dateInput.ts";
import { refText, textOf } from "./fieldText.ts";
import { normaliseNino } from "./nino.ts";
import { rtiName, toAscii } from "./rtiText.ts";

const MAX_INITIALS = 5;

type PartnerFields = Pick<Employee, "partnerDetails" | "partnerDetailsSent" | "sharedParentalPay">;

/** The partner as the FPS carries them; what isn't known is left out. */
export type PartnerOnFps = Pick<PartnerDetails, "nino" | "forename" | "initials" | "surname">;

export function partnerKeyOf(
  employee: Pick<PartnerFields, "partnerDetails" | "sharedParentalPay">,
): string {
  const { nino, forename, initials, surname } = employee.partnerDetails ?? {};
  const startDate = isoDateInput(employee.sharedParentalPay?.startDate);
  return JSON.stringify([...[nino, forename, initials, surname].map(textOf), startDate ?? ""]);
}

function partnerOnFps(partner: PartnerDetails): PartnerOnFps {
  const nino = normaliseNino(partner.nino);
  const forename = rtiName(partner.forename);
  const surname = rtiName(partner.surname);
  const letters = rtiName(toAscii(partner.initials).replace(/[^A-Za-z ]/gu, ""));
  const initials = forename === "" ? letters.slice(0, MAX_INITIALS).trim() : "";
  return Object.fromEntries(
    Object.entries({ nino, forename, initials, surname }).filter(([, value]) => value !== ""),
  );
}

/** The partner details of one payroll's FPS, or null when it carries none. */
export function partnerDetailsFor(
  employee: PartnerFields,
  payroll: { payment?: Pick<PayrollPayment, "shPPYTD" | "ytdCorrection"> | null },
): PartnerOnFps | null {
  const partner = employee.partnerDetails;
  const paid = (payroll.payment?.shPPYTD ?? 0) > 0;
  const correction = Boolean(payroll.payment?.ytdCorrection?.reason);
  if (!partner || !paid || correction || employee.partnerDetailsSent === true) return null;
  const { nino, forename, initials, surname } = partner;
  return nino || forename || initials || surname ? partnerOnFps(partner) : null;
}

export function passportKeyOf(employee: Pick<Employee, "passportNo">): string {
  return refText(employee.passportNo);
}

/** The passport number that the next FPS carries, until HMRC has accepted one with it. */
export function passportFor(
  employee: Pick<Employee, "passportNo" | "passportSent">,
): string | null {
  return employee.passportSent === true ? null : passportKeyOf(employee) || null;
}
