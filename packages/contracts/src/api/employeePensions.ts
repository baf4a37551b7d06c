/** An employee's pension settings, a pension payee's one-off payments, and director settings. */
import type {
  DirectorRecord,
  Employee,
  FlexiblePensionPayment,
  PensionLumpSum,
} from "../employee.ts";
import type { FormFields, TypedNumber } from "../employeeInput.ts";
import type { CompanyHeading, EmployeeView } from "./employees.ts";
import { route, type Success, type SuccessMessage } from "./route.ts";

/** Rates are in percent. */
export interface PensionSettings<Rate = number> {
  /**
   * With the default `Rate`, both rates are numbers, as `setSettings` answers them. Its body puts
   * `TypedNumber` in the same places, so one shape serves both directions.
   */
  workplacePension: {
    status?: Employee["workplacePension"];
    reliefMethod?: Employee["pensionReliefMethod"];
    employeeRate?: Rate;
    employerRate?: Rate;
  };
  /**
   * Has no employee rate and no relief method, unlike the workplace pension.
   */
  occupationalPension: { status?: "active" | "passive"; employerRate?: Rate };
}

/**
 * `director` is required here, while `DirectorSaved` leaves it optional: code that reads the
 * answer to a save must cope without it.
 */
export interface DirectorRow extends Pick<
  EmployeeView,
  "_id" | "firstName" | "lastName" | "email" | "jobTitle"
> {
  director: DirectorRecord;
}

export interface DirectorSaved {
  employee: Pick<EmployeeView, "_id" | "firstName" | "lastName">;
  director?: DirectorRecord;
}

/**
 * Only the picked fields can be sent. Anything else that a stored `PensionLumpSum` holds is not
 * part of the form.
 */
export type LumpSumInput = FormFields<
  Pick<PensionLumpSum, "type" | "amount" | "pensionStatus" | "uncrystallisedAmount" | "schemeName">
>;

export type FlexiblePaymentInput = FormFields<
  Pick<FlexiblePensionPayment, "type" | "taxablePayment" | "nontaxablePayment">
>;

/** `itemId` deletes a payment and `record` adds one. The response holds the whole list. */
export interface PayeePaymentTypes<
  List extends "trivialCommutationPayments" | "flexiblePensionPayments",
  Input,
> {
  body: { itemId?: string; record?: Input };
  /**
   * `List` names the one property of `Employee` that comes back. For `changeLumpSums` that is
   * `trivialCommutationPayments`, found beside `_id` at the top level and not under `data`.
   */
  response: SuccessMessage & { messageEn: string; _id: string } & Pick<Employee, List>;
}

export const employeePensionsApi = {
  setSettings: route("PUT", "/employees/:id/pension-settings").typed<{
    /**
     * `Partial` makes each of the two pensions optional, so a body may carry just one.
     */
    body: Partial<PensionSettings<TypedNumber>>;
    response: Success<PensionSettings> & SuccessMessage;
  }>(),
  /** Whether contributions count as paid to the provider at once. */
  setAutoPaid: route("PUT", "/employees/:id/auto-pension-paid").typed<{
    body: { autoPensionPaid: boolean };
    response: Success<Pick<Employee, "autoPensionPaid">> & SuccessMessage;
  }>(),
  changeLumpSums: route("PUT", "/employees/:id/trivial-commutation-payments").typed<
    PayeePaymentTypes<"trivialCommutationPayments", LumpSumInput>
  >(),
  changeFlexiblePayments: route("PUT", "/employees/:id/flexible-pension-payments").typed<
    PayeePaymentTypes<"flexiblePensionPayments", FlexiblePaymentInput>
  >(),
  /** One director, or all active directors of a company. */
  directors: route("GET", "/employees/director-settings").typed<{
    /**
     * `type` decides whose id `id` is: the employee's or the company's.
     */
    query: { type: "employee" | "company"; id: string };
    /**
     * The answer has the same shape for both types, so a single director also comes in an array.
     */
    response: Success<{ company: CompanyHeading; directors: DirectorRow[] }>;
  }>(),
  setDirector: route("PUT", "/employees/director-settings").typed<{
    /**
     * `status` is left out of the body's type, so a form can't set it through this route.
     */
    body: { employeeId: string; director: FormFields<Omit<DirectorRecord, "status">> };
    response: Success<DirectorSaved> & SuccessMessage;
  }>(),
};
