/** The reads and writes of an employee's record. After a write, a page reads the list or the profile again. */
import type {
  employeePensionsApi,
  FlexiblePaymentInput,
  LumpSumInput,
} from "@quorvex/contracts/api/employeePensions";
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type {
  LeaveFields,
  SickPayInput,
  StatutoryPayName,
} from "@quorvex/contracts/api/statutoryPay";
import type { vehiclesApi } from "@quorvex/contracts/api/vehicles";
import type { InputOf } from "../../api/service.ts";
import { employeesAPI } from "../../api/services/employees.ts";
import type { SharedKey } from "../../i18n/translate.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { dataOf } from "../lists.ts";

/**
 * Without a type argument this is just `{ id }`, since `unknown & X` is `X`. The rejection of a
 * delete request uses it so.
 */
type WithId<Fields = unknown> = Fields & { id: string };

/** An action of the form `{ id, data }` that gives the answer's body. */
function saveAction<Data, Answer>(
  name: string,
  fallback: SharedKey,
  save: (id: string, data: Data) => Promise<Answer>,
) {
  // `name` is given without the prefix: "updateEmployee" becomes the action type
  // "employees/updateEmployee". It must differ from the other names here, as reducers tell actions
  // apart by type.
  return asyncAction(`employees/${name}`, fallback, ({ id, data }: WithId<{ data: Data }>) =>
    save(id, data),
  );
}

/**
 * The company is the subject, so the slice can empty the list when another company is asked for.
 */
export const getEmployeesByCompany = readAction(
  "employees/getEmployeesByCompany",
  "slices.employees.listFailed",
  (companyId: string) => dataOf(employeesAPI.getByCompany(companyId)),
  (companyId) => ({ subject: companyId }),
);
export const getPayrollCreateEmployees = readAction(
  "employees/getPayrollCreateEmployees",
  "slices.employees.listFailed",
  (companyId: string) => dataOf(employeesAPI.getForPayRun(companyId)),
  (companyId) => ({ subject: companyId }),
);
/** Gives the whole profile: the employee, the company, the payrolls and the log. */
export const getEmployeeById = readAction(
  "employees/getEmployeeById",
  "slices.employees.fetchFailed",
  (id: string) => dataOf(employeesAPI.getById(id)),
  (id) => ({ subject: id }),
);

export const createEmployee = asyncAction(
  "employees/createEmployee",
  "slices.employees.saveFailed",
  (form: InputOf<typeof employeesApi.create>) => employeesAPI.create(form),
);
/**
 * The API function is handed over bare and called as `save(id, data)`, without `employeesAPI` as
 * its `this`. It must not depend on `this`, and the same holds for the other functions passed in
 * this way.
 */
export const updateEmployee = saveAction(
  "updateEmployee",
  "slices.employees.saveFailed",
  employeesAPI.update,
);

/** `requested` is true if the removal only became a request to the account owner. */
export const deleteEmployee = asyncAction(
  "employees/deleteEmployee",
  "slices.employees.deactivateFailed",
  async ({ id, ...body }: WithId<InputOf<typeof employeesApi.remove>>) => {
    // `id` is taken out of the argument, so the body holds only the remaining fields.
    const answer = await employeesAPI.delete(id, body);
    // The answer is spread first, so `id` and `requested` win over fields of the same name in it.
    // Code "EMPLOYEE_DELETE_REQUESTED" gives true; another code, or none, gives false.
    return { ...answer, id, requested: answer.code === "EMPLOYEE_DELETE_REQUESTED" };
  },
);
/**
 * The confirmation is sent even if the caller leaves it out, and is then false. The id goes into
 * the result so that a caller can tell which employee was decided on.
 */
export const approveEmployeeDeleteRequest = asyncAction(
  "employees/approveDeleteRequest",
  "slices.employees.decisionFailed",
  async ({ id, confirmHmrcKnown = false }: WithId<{ confirmHmrcKnown?: boolean }>) => ({
    id,
    ...(await employeesAPI.approveDeleteRequest(id, { confirmHmrcKnown })),
  }),
);
export const rejectEmployeeDeleteRequest = asyncAction(
  "employees/rejectDeleteRequest",
  "slices.employees.decisionFailed",
  ({ id }: WithId) => employeesAPI.rejectDeleteRequest(id),
);

/**
 * The id is added to the answer because the slice's handler needs it: it splits `id` off and
 * patches the remaining fields into the open employee. Fields added to this result end up in that
 * employee too.
 */
export const markAsLeaver = asyncAction(
  "employees/markAsLeaver",
  "slices.employees.markLeaverFailed",
  async ({ id, ...leaving }: WithId<InputOf<typeof employeesApi.markLeaver>>) => ({
    id,
    ...(await dataOf(employeesAPI.markAsLeaver(id, leaving))),
  }),
);
/**
 * Has the same result shape as `markAsLeaver`, so the slice treats both alike. `reason` is
 * optional.
 */
export const cancelLeaver = asyncAction(
  "employees/cancelLeaver",
  "slices.employees.unmarkLeaverFailed",
  async ({ id, reason }: WithId<{ reason?: string }>) => ({
    id,
    ...(await dataOf(employeesAPI.cancelLeaver(id, { reason }))),
  }),
);

export const updatePensionSettings = saveAction(
  "updatePensionSettings",
  "slices.employees.pensionSettingsFailed",
  (id, data: InputOf<typeof employeePensionsApi.setSettings>) =>
    employeesAPI.updatePensionSettings(id, data),
);
export const updateAutoPensionPaid = asyncAction(
  "employees/updateAutoPensionPaid",
  "slices.employees.autoPensionPaidFailed",
  async ({ id, autoPensionPaid }: WithId<{ autoPensionPaid: boolean }>) => {
    const { data } = await employeesAPI.updateAutoPensionPaid(id, { autoPensionPaid });
    // The server's value wins, and the value sent stands in only if the answer has none. After
    // sending true, an answer of false gives false, because `??` passes over null and undefined
    // but not false.
    return { id, autoPensionPaid: data.autoPensionPaid ?? autoPensionPaid };
  },
);

/** A `record` that is only `{ id }` removes that payment; any other is added. */
type PayeePayment<Input> = WithId<{ record: Input | { id: string } }>;

/**
 * Turns a payment into the request's body. The choice rests on whether the key `id` is present,
 * not on its value: `{ id: "a1" }` becomes `{ itemId: "a1" }`, and a record without that key
 * becomes `{ record }`. A payment to be added must therefore not carry an `id`.
 */
function payeeBody<Input extends object>(
  record: Input | { id: string },
): { itemId?: string; record?: Input } {
  return "id" in record ? { itemId: record.id } : { record };
}

export const updateTrivialCommutationPayments = asyncAction(
  "employees/updateTrivialCommutationPayments",
  "slices.employees.trivialCommutationFailed",
  ({ id, record }: PayeePayment<LumpSumInput>) =>
    employeesAPI.updateTrivialCommutationPayments(id, payeeBody(record)),
);
export const updateFlexiblePensionPayments = asyncAction(
  "employees/updateFlexiblePensionPayments",
  "slices.employees.flexiblePensionFailed",
  ({ id, record }: PayeePayment<FlexiblePaymentInput>) =>
    employeesAPI.updateFlexiblePensionPayments(id, payeeBody(record)),
);
/**
 * The employee comes as `employeeId`, unlike in the other actions, and the remaining fields are
 * the car.
 */
export const updateCarBenefits = asyncAction(
  "employees/updateCarBenefits",
  "slices.employees.carBenefitsFailed",
  ({ employeeId, ...car }: { employeeId: string } & InputOf<typeof vehiclesApi.saveCar>) =>
    employeesAPI.updateCarBenefits(employeeId, car),
);

// For these four, `data` is the request's body.
export const updatePartnerDetails = saveAction(
  "updatePartnerDetails",
  "slices.employees.partnerSaveFailed",
  employeesAPI.updatePartnerDetails,
);
export const updateStatutoryMaternityPay = saveAction(
  "updateStatutoryMaternityPay",
  "slices.employees.smpSaveFailed",
  employeesAPI.updateStatutoryMaternityPay,
);
export const updateStatutoryAdoptionPay = saveAction(
  "updateStatutoryAdoptionPay",
  "slices.employees.sapSaveFailed",
  employeesAPI.updateStatutoryAdoptionPay,
);
export const updateStatutoryNeonatalCarePay = saveAction(
  "updateStatutoryNeonatalCarePay",
  "slices.employees.sncpSaveFailed",
  employeesAPI.updateStatutoryNeonatalCarePay,
);

// For these three, `data` is the record itself.
export const updateStatutorySickPay = saveAction(
  "updateStatutorySickPay",
  "slices.employees.sspSaveFailed",
  (id, statutorySickPay: SickPayInput) =>
    employeesAPI.updateStatutorySickPay(id, { statutorySickPay }),
);
/**
 * The parameter's name is also the key in the request's body, through the shorthand `{
 * statutoryParentalBereavementPay }`. Renaming it changes what is sent. The actions for sick pay
 * and paternity pay work the same way.
 */
export const updateStatutoryParentalBereavementPay = saveAction(
  "updateStatutoryParentalBereavementPay",
  "slices.employees.spbpSaveFailed",
  (id, statutoryParentalBereavementPay: LeaveFields) =>
    employeesAPI.updateStatutoryParentalBereavementPay(id, { statutoryParentalBereavementPay }),
);
export const updateStatutoryPaternityPay = saveAction(
  "updateStatutoryPaternityPay",
  "slices.employees.sppSaveFailed",
  (id, statutoryPaternityPay: LeaveFields) =>
    employeesAPI.updateStatutoryPaternityPay(id, { statutoryPaternityPay }),
);

/** Ends a statutory payment. The answer lacks the ended record, so the employee is read again for it. */
export const killProgress = asyncAction(
  "employees/killProgress",
  "slices.employees.endFailed",
  async ({ id, type }: WithId<{ type: StatutoryPayName }>) => {
    // Must finish before the employee is read, or the read could still give the running payment.
    // If it fails, the action fails and nothing is read.
    const answer = await employeesAPI.killProgress(id, { type });
    // By now the payment has ended, so a failed read must not make the action fail. It gives null
    // instead.
    const profile = await dataOf(employeesAPI.getById(id)).catch(() => null);
    // `stored` is undefined if the read failed. The employees slice then patches nothing, and the
    // open profile keeps its old record.
    return { ...answer, stored: profile?.employee };
  },
);
