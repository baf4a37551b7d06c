/** An employee's statutory leave and sick pay records, under `/employees`. */
import type {
  PartnerDetails,
  SicknessAbsence,
  SickPayRecord,
  StatutoryLeaveRecord,
} from "../employee.ts";
import type { FormFields, TypedNumber } from "../employeeInput.ts";
import { type LoadedDigest, route, type Success, type SuccessMessage } from "./route.ts";

/** A field that is left out keeps its value; null or "" clears a date. */
export type LeaveFields = FormFields<
  Omit<StatutoryLeaveRecord, "formStatus" | "fpsStatus" | "finishDate" | "awe" | "awePending">
>;

/** The body and the response of a leave route both hold the record under its field's name. */
export interface LeaveTypes<Field extends string> {
  body: Record<Field, LeaveFields>;
  response: Success<Partial<Record<Field, StatutoryLeaveRecord>>> & SuccessMessage;
}

export interface AbsenceInput extends Omit<SicknessAbsence, "awe"> {
  /** Average weekly earnings in pounds, in place of the calculated ones. */
  manualAwe?: TypedNumber | null;
}

export interface SickPayInput {
  /** Weekdays, 0 for Sunday. */
  qualifyingDays?: number[];
  /** The whole list. Left out, the stored absences stay; an empty list clears them. */
  absences?: AbsenceInput[];
}

export interface SickPayResult extends Success<{ statutorySickPay?: SickPayRecord }> {
  /** Nothing was saved, and there is no `message`. */
  preview?: true;
  message?: string;
}

export type StatutoryPayName = "SMP" | "SAP" | "SPP" | "SNCP" | "ShPP" | "SPBP" | "SSP";

export interface EndedPayment {
  type: StatutoryPayName;
  employee: { _id: string; firstName: string; lastName: string };
}

export const statutoryPayApi = {
  maternity: route("PUT", "/employees/:id/statutory-maternity-pay").typed<
    LeaveTypes<"statutoryMaternityPay">
  >(),
  adoption: route("PUT", "/employees/:id/statutory-adoption-pay").typed<
    LeaveTypes<"statutoryAdoptionPay">
  >(),
  paternity: route("PUT", "/employees/:id/statutory-paternity-pay").typed<
    LeaveTypes<"statutoryPaternityPay">
  >(),
  neonatalCare: route("PUT", "/employees/:id/statutory-neonatal-care-pay").typed<
    LeaveTypes<"statutoryNeonatalCarePay">
  >(),
  bereavement: route("PUT", "/employees/:id/statutory-parental-bereavement-pay").typed<
    LeaveTypes<"statutoryParentalBereavementPay">
  >(),
  sharedParental: route("PUT", "/employees/:id/partner-details").typed<{
    body: { partnerDetails?: PartnerDetails; sharedParentalPay?: LeaveFields };
    response: Success<{
      partnerDetails?: PartnerDetails;
      sharedParentalPay?: StatutoryLeaveRecord;
    }> &
      SuccessMessage;
  }>(),
  sickPay: route("PUT", "/employees/:id/statutory-sick-pay").typed<{
    query: { preview?: "1" | "true" };
    /** `loadedDigest` is that of the absences as they were loaded, without the calculated earnings. */
    body: { statutorySickPay: SickPayInput } & LoadedDigest;
    response: SickPayResult;
  }>(),
  /** Ends a statutory payment for good. What was paid stays on the payrolls. */
  end: route("POST", "/employees/:id/kill-progress").typed<{
    body: { type: StatutoryPayName };
    response: Success<EndedPayment> & SuccessMessage;
  }>(),
};
