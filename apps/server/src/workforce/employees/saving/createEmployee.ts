/*
 * Turns a request body into a stored employee, or into a refusal. The input is read and checked
 * first, and the rest runs inside the NI number check, where a restore suggestion can end the
 * request before anything is stored. Otherwise a payroll ID is obtained before the record is
 * saved, and released again if saving fails. An email address held by another record may be taken
 * over during the save. Database errors caused by the input become refusals, and others are thrown
 * on.
 */
import type { AssignedPayrollId } from "@quorvex/contracts/api/employees";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import { clock } from "../../../platform/clock.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import type { EmployeeInput } from "../input/employeeInput.ts";
import { employeeRules, type RuleFacts } from "../input/employeeRules.ts";
import { saveWithNino } from "../input/ninoClash.ts";
import { emailTaken, fieldInvalid } from "../input/storeErrors.ts";
import type { Refused } from "../../../platform/requests/refused.ts";
import { takeEmailOver } from "./emailHolders.ts";
import {
  idFromPreviousSoftware,
  isAutomatic,
  type NewIdRequest,
  payrollIdForNew,
} from "./newPayrollId.ts";
import { restoreSuggestion } from "./restoreSuggestion.ts";
import { misplacedBlock, readInput } from "./writableFields.ts";

export type CreateRequest = Omit<NewIdRequest, "employeeId" | "isExisting">;

export interface Created {
  employee: EmployeeRecord;
  payrollIdAssigned?: AssignedPayrollId;
}

/**
 * The allowance is undefined when there are no rates for today's tax year.
 */
export function factsFor(paidTaxYears: readonly number[]): RuleFacts {
  const today = clock.today();
  const rates = currentRates()[taxYearOf(today).label];
  return { today, paidTaxYears, personalAllowance: rates?.taxBands.england.personalAllowance };
}

/** The refusal for a database error caused by the input. Rethrows any other error. */
export function storeRefusal(error: unknown): Refused {
  const refusal = fieldInvalid(error) ?? emailTaken(error);
  if (refusal) return refusal;
  throw error;
}

/**
 * Tells the client whether an automatic ID differs from the one it previewed: preview "12" but
 * stored "13" gives `changed: true`. Undefined if the ID was not automatic.
 */
function assignedId(body: Answers, id: string): AssignedPayrollId | undefined {
  const previewed = textOf(body["payrollIdPreview"]);
  return isAutomatic(body) ? { id, previewed, changed: id !== previewed } : undefined;
}

async function saveNew(employee: EmployeeRecord, company: CompanyRecord): Promise<void> {
  try {
    await employee.save();
  } catch (error) {
    // Stays falsy if the error isn't about the email, or if a holder still needs the address; the
    // first error is then thrown unchanged.
    const giveBack = emailTaken(error) && (await takeEmailOver(company, employee));
    if (!giveBack) throw error;
    // The save is retried once. If it fails again, the address goes back to its former holders
    // before the error is passed on.
    await employee.save().catch(async (failure: unknown) => {
      await giveBack();
      throw failure;
    });
  }
}

async function store(input: EmployeeInput, request: CreateRequest): Promise<Created | Refused> {
  const { company, body } = request;
  // Created before the record, because the payroll ID is requested for this employee ahead of the
  // save.
  const _id = new Types.ObjectId();
  const isExisting = answersIn(input.starterType)["source"] === "existing";
  const given = await payrollIdForNew({ ...request, employeeId: _id, isExisting });
  if (!("ok" in given)) return given;
  const { id, release } = given;
  try {
    const employee = new Employees({ _id, companyId: company._id, status: "active" });
    employee.set(input);
    // Set after the input, so that the assigned ID replaces one that the input may contain.
    if (id) employee.payrollId = id;
    if (isExisting) employee.payrollIdHmrc = idFromPreviousSoftware(id, company);
    await saveNew(employee, company);
    const payrollIdAssigned = assignedId(body, id);
    return { employee, ...(payrollIdAssigned && { payrollIdAssigned }) };
  } catch (error) {
    // Must come before `storeRefusal`, which rethrows unknown errors and would leave the ID
    // unreleased.
    await release();
    return storeRefusal(error);
  }
}

/** Creates an employee with a payroll ID, or returns a refusal and stores nothing. */
export async function createEmployee(
  request: CreateRequest,
  { suggestRestore = false } = {},
): Promise<Created | Refused> {
  const { input } = readInput(request.body);
  const refusal = misplacedBlock(input) ?? employeeRules(input, null, factsFor([]));
  if (refusal) return refusal;
  const { nicNumber: nino, pensionPayee, dateStarted: startDate } = input;
  const { company } = request;
  return saveWithNino({ company, nino, pensionPayee, startDate }, async () => {
    const suggestion = suggestRestore ? await restoreSuggestion(company._id, nino) : null;
    // A suggestion is returned in place of storing, so no payroll ID is requested for it.
    return suggestion ?? store(input, request);
  });
}
