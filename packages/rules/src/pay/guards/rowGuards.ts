/** Checks that refuse a pay-run row before calculation: missing employee data and invalid paydays. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { Refusal } from "@quorvex/contracts/refusal";
import { requiredDay } from "../../calendar/days.ts";
import { normaliseFreq } from "../../calendar/payPeriods.ts";
import { taxYearOf } from "../../calendar/taxCalendar.ts";
import { leaverError } from "../../employment/leaverErrors.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { missingForPay, missingForPayRefusal } from "../../employment/missingForPay.ts";
import { isTooFarAhead } from "../../rti/daysAhead.ts";
import { openingBlocksPayday, openingPaydayRefusal } from "../../employment/openingYtd.ts";
import { firstPeriodBlock, firstPeriodRefusal } from "../../employment/payFrequencyChange.ts";
import { palCheck } from "../../employment/paymentAfterLeaving.ts";
import { effectiveLetter, letterAllowed } from "../../ni/niLetters.ts";
import { idText, inBothLanguages, naming, quotable } from "../../rti/fieldText.ts";
import { normaliseGender } from "../../rti/identity.ts";
import { P11_MSG } from "../../rti/recordMessages.ts";
import { earlierInSamePeriod } from "../samePeriod.ts";
import { unknownAdditionalField } from "../salaryInputs.ts";

export interface RowRefusal {
  status: number;
  body: { success: false; code: string; message: string; [extra: string]: unknown };
}

interface GuardedRow {
  facts: PayrollCreateRow;
  entry: PayRunEntry;
  payDay: Day;
  today: Day;
  name: string;
}

function answered(
  status: number,
  { code, field, ...texts }: Refusal,
  extra: object = {},
): RowRefusal {
  const message = inBothLanguages(texts);
  return { status, body: { success: false, code, ...(field && { field }), message, ...extra } };
}

/** For the refusals whose Turkish and English messages are sent in separate fields. */
function answeredApart(status: number, { code, tr, en }: Refusal): RowRefusal {
  return { status, body: { success: false, code, message: tr, messageEn: en } };
}

function unknownItem({ entry }: GuardedRow): RowRefusal | null {
  const key = unknownAdditionalField(entry.additionalFields);
  if (key === null) return null;
  const shown = quotable(key);
  return answered(400, {
    code: "ADDITIONAL_FIELD_UNKNOWN",
    field: key,
    tr: `Bilinmeyen ek kalem: ${shown}.`,
    en: `Unknown extra pay item: ${shown}.`,
  });
}

function missingValue({ facts, entry, name }: GuardedRow): RowRefusal | null {
  const code = missingForPay(facts, entry);
  if (code === null) return null;
  const refusal = missingForPayRefusal(code, name);
  return code === "TAX_CODE_REQUIRED" ? answeredApart(409, refusal) : answered(409, refusal);
}

function barredLetter({ facts, entry, payDay }: GuardedRow): RowRefusal | null {
  const { nicCategory, dateOfBirth, gender } = facts;
  const letter = effectiveLetter({ letter: nicCategory, dateOfBirth, payDate: payDay });
  if (entry.paymentAfterLeaving || letterAllowed({ letter, gender, dateOfBirth })) return null;
  const { message: tr, messageEn: en } = P11_MSG.NI_LETTER_NOT_ALLOWED(letter);
  return answeredApart(400, { code: "NI_LETTER_NOT_ALLOWED", tr, en });
}

function missingGender({ facts, name }: GuardedRow): RowRefusal | null {
  if (normaliseGender(facts.gender) !== null) return null;
  const refusal = naming(name, {
    code: "GENDER_REQUIRED",
    tr: "cinsiyet yok; HMRC için çalışan kaydında seçin.",
    en: "there is no gender; HMRC needs it, so choose it on the employee record.",
  });
  return answered(409, refusal);
}

/** Somebody may have changed the frequency back, to add an extra payment to a period that was paid at it. */
function isExtraInPaidPeriod({ facts, entry, payDay }: GuardedRow): boolean {
  const { recentPayrolls, payrollType } = facts;
  const earlier = earlierInSamePeriod(recentPayrolls, payDay, payrollType);
  const isSameFrequency = earlier.some(({ period }) => period?.freq === normaliseFreq(payrollType));
  return entry.supplementary === true && isSameFrequency;
}

function beforeNewFrequency(row: GuardedRow): RowRefusal | null {
  const { facts, payDay, name } = row;
  const effectiveFrom = isExtraInPaidPeriod(row) ? null : firstPeriodBlock(facts, payDay);
  if (effectiveFrom === null) return null;
  const data = { employeeId: idText(facts._id), effectiveFrom };
  return answered(409, firstPeriodRefusal(name, effectiveFrom), { data });
}

function paidByEarlierSoftware({ facts, payDay, name }: GuardedRow): RowRefusal | null {
  const lastPaid = openingBlocksPayday(facts, payDay);
  return lastPaid === null ? null : answered(409, openingPaydayRefusal(name, lastPaid));
}

/** The latest payday after `payDay` in the same tax year, if any. Year-to-date figures need date order. */
export function laterPaymentDate(
  { recentPayrolls }: Pick<PayrollCreateRow, "recentPayrolls">,
  payDay: Day,
): Day | null {
  const yearEnd = taxYearOf(payDay).end;
  const later = recentPayrolls
    .map(({ paymentDate }) => paymentDate)
    .filter((paidOn) => paidOn > payDay && paidOn <= yearEnd);
  return later.toSorted().at(-1) ?? null;
}

function beforeLaterPayroll({ facts, payDay, name }: GuardedRow): RowRefusal | null {
  const later = laterPaymentDate(facts, payDay);
  if (later === null) return null;
  const refusal = naming(name, {
    code: "LATER_PAYROLL_EXISTS",
    field: "paymentDate",
    tr: `bu vergi yılında daha sonraki bir tarihte (${later}) bordrosu var; yıl toplamları tarih sırasıyla ilerler.`,
    en: `there is a payroll of a later date (${later}) in this tax year; year-to-date figures run in date order.`,
  });
  return answered(409, refusal);
}

function afterLeaving({ facts, entry, payDay }: GuardedRow): RowRefusal | null {
  const { palInfo } = facts;
  const finalPayroll = palInfo?.leavingDateReported
    ? {
        paymentDate: palInfo.finalPayDate,
        submissionStatus: palInfo.finalAccepted ? ("accepted" as const) : null,
      }
    : null;
  const earlier = earlierInSamePeriod(facts.recentPayrolls, payDay, facts.payrollType);
  const { error } = palCheck({
    employee: facts,
    payDay,
    requested: entry.paymentAfterLeaving,
    finalPayroll,
    samePeriodEarlier: earlier.length > 0,
  });
  if (error === "") return null;
  const refusal = leaverError(error);
  return answeredApart(refusal.status, refusal);
}

function leavingTooFar({ facts, entry, today }: GuardedRow): RowRefusal | null {
  const leavingDay = leavingDayOf(facts);
  const isFinal = entry.finalPayment === true && leavingDay !== null;
  if (!isFinal || !isTooFarAhead(leavingDay, today)) return null;
  const refusal = leaverError("FINAL_PAYMENT_LEAVING_TOO_FAR");
  return answeredApart(refusal.status, refusal);
}

function firstRefusal(row: GuardedRow): RowRefusal | null {
  return (
    unknownItem(row) ??
    missingValue(row) ??
    barredLetter(row) ??
    missingGender(row) ??
    beforeNewFrequency(row) ??
    paidByEarlierSoftware(row) ??
    beforeLaterPayroll(row) ??
    afterLeaving(row) ??
    leavingTooFar(row)
  );
}

/**
 * The row's first refusal, as a response; null if the row can be calculated. The details identify the
 * employee, because not every message does and a run can have a thousand rows.
 */
export function rowRefusal(
  facts: PayrollCreateRow,
  entry: PayRunEntry,
  today: Day,
): RowRefusal | null {
  const employee = [facts.firstName, facts.lastName].filter(Boolean).join(" ");
  const payDay = requiredDay(entry.paymentDate);
  const refusal = firstRefusal({ facts, entry, payDay, today, name: employee });
  if (refusal === null) return null;
  const details = { employee, employeeId: idText(facts._id) };
  return { ...refusal, body: { ...refusal.body, details } };
}
