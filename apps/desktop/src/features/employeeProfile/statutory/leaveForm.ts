/** The form of adoption, paternity, shared parental, bereavement and neonatal care pay. */
import type { FormErrors } from "@quorvex/ui/useForm.ts";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import type { T } from "../texts.ts";
import type { LeaveFields } from "@quorvex/contracts/api/statutoryPay";
import type {
  PartnerDetails,
  StatutoryLeaveRecord,
  StatutoryLeaveType,
} from "@quorvex/contracts/employee";
import { normaliseTitle } from "@quorvex/rules/rti/identity";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";

export type LeaveKind = Exclude<StatutoryLeaveType, "smp">;
export type LeaveForm = ReturnType<typeof leaveFormOf>;

/** Opening a payment that is off means to start it, so the form begins switched on. */
export function leaveFormOf(record: StatutoryLeaveRecord = {}) {
  return {
    status: "active" as "active" | "passive",
    startDate: toYmd(record.startDate) ?? "",
    endDate: toYmd(record.endDate) ?? "",
    totalWeeks: record.totalWeeks || null,
    relevantDate: record.relevantDate ?? "",
    birthDate: record.birthDate ?? "",
    basis: record.basis || "birth",
    sameAs: record.sameAs || ("own" as const),
    manualAwe: record.manualAwe ?? null,
    paidBefore: record.paidBefore ?? "",
    northernIreland: record.northernIreland ?? false,
    miscarriage: record.miscarriage ?? false,
    workplacePostcodeNI: record.workplacePostcodeNI ?? "",
  };
}

export function lastDayOf(startDate: Day, weeks: number): Day {
  return addDays(startDate, Math.round(weeks * 7) - 1);
}

/** Paternity and shared parental leave, which can also be taken in several blocks. */
export function hasBasis(type: LeaveKind): boolean {
  return type === "spp" || type === "shpp";
}

/** Which date HMRC's rules count from. */
export function relevantDateKind(type: LeaveKind, { basis }: LeaveForm) {
  if (type === "sncp" || type === "spbp") return type;
  return type === "sap" ? "adoption" : basis;
}

export function leaveErrors(type: LeaveKind, form: LeaveForm, t: T): FormErrors<LeaveForm> {
  if (form.status !== "active") return {};
  const { startDate, endDate, totalWeeks } = form;
  const max = STAT_TYPES[type].maxWeeks;
  const needsOwnDate = type !== "sncp" || form.sameAs === "own";
  return {
    startDate: !startDate && t("statutoryHmrc.errors.date"),
    endDate: endDate !== "" && endDate < startDate && t("statutoryHmrc.errors.order"),
    totalWeeks: (!totalWeeks || totalWeeks > max) && t("statutoryHmrc.errors.weeks", { max }),
    relevantDate: needsOwnDate && !form.relevantDate && t("statutoryHmrc.errors.date"),
  };
}

/** The server refuses an input that the type doesn't have, so only the type's own are sent. */
export function leaveFieldsOf(type: LeaveKind, form: LeaveForm): LeaveFields {
  const { basis, sameAs, northernIreland, miscarriage, workplacePostcodeNI } = form;
  return {
    status: form.status === "active",
    startDate: form.startDate || null,
    endDate: form.endDate || null,
    totalWeeks: form.totalWeeks ?? 0,
    relevantDate: form.relevantDate || null,
    manualAwe: form.manualAwe,
    paidBefore: form.paidBefore || null,
    ...(hasBasis(type) && { basis, birthDate: (basis === "birth" && form.birthDate) || null }),
    ...(type === "sncp" && { sameAs: sameAs === "own" ? "" : sameAs }),
    ...(type === "spbp" && { northernIreland, miscarriage, workplacePostcodeNI }),
  };
}

export function partnerToSave({
  title = "",
  forename = "",
  initials = "",
  surname = "",
  nino,
}: PartnerDetails): PartnerDetails {
  return {
    title: normaliseTitle(title) ?? title.trim(),
    forename: forename.trim(),
    initials: initials.trim(),
    surname: surname.trim(),
    nino: normaliseNino(nino),
  };
}
