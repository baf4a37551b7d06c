/** The payroll IDs of a run, by which HMRC tells employments apart (RTI data item 38 and appendix 1.6). */
import type { Employee } from "@quorvex/contracts/employee";
import type { FpsJson } from "@quorvex/contracts/fps";
import type { FpsValidation, SharedPayId } from "@quorvex/contracts/fpsValidation";
import { toYmd } from "@quorvex/rules/calendar/days";
import { companyPayeRef, isFirstMonthDay } from "@quorvex/rules/employment/payrollIdAtHmrc";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { idText, refText } from "@quorvex/rules/rti/fieldText";
import { fpsPayIdFields, hmrcKnownId } from "@quorvex/rules/rti/payId";
import type { Types } from "mongoose";
import { employeeName } from "../../../workforce/employees/employeeName.ts";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import type { PayIdToSend } from "../../../workforce/employees/payrollIds/sending.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { pick } from "../../../platform/database/pick.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { stop, stopNaming } from "./gateCodes.ts";
import { namesOn, paidEmployees, type RunFacts } from "./runFacts.ts";

/** What the FPS has to carry for each payroll. */
export function payIdPlan(facts: RunFacts): PayIdToSend[] {
  const payeRef = companyPayeRef(facts.company);
  return paidEmployees(facts).map(({ payroll, employee }) => ({
    payrollId: payroll._id,
    employeeId: employee._id,
    ...fpsPayIdFields(employee, payroll, payeRef),
    hmrcSeen: employee.payrollIdHmrc?.id || null,
  }));
}

/** Without the old ID, HMRC can't match a changed ID in month 1 and creates a duplicate record. */
function unknownInFirstMonth(facts: RunFacts): FpsValidation | null {
  const payeRef = companyPayeRef(facts.company);
  const unknown = paidEmployees(facts).filter(({ payroll, employee }) => {
    const payday = toYmd(payroll.payment.paymentDate);
    const { indicator, oldPayId } = fpsPayIdFields(employee, payroll, payeRef);
    const isConfirmed = employee.payrollIdHmrc?.firstMonthAck === true;
    const isUnknown = indicator && oldPayId === null && !isConfirmed;
    return isUnknown && payday !== null && isFirstMonthDay(payday);
  });
  const payrolls = unknown.map(({ payroll }) => payroll);
  return stopNaming("PAY_ID_UNKNOWN_OLD_MONTH1", namesOn(payrolls, facts));
}

const HOLDER_FIELDS = [
  "firstName",
  "lastName",
  "payrollId",
  "payrollIdHmrc",
  "deletedAt",
  "leavingDetails",
] as const satisfies readonly (keyof Employee)[];

type Holder = Pick<Employee, (typeof HOLDER_FIELDS)[number]> & { _id: Types.ObjectId };

interface SharedId {
  holder: Holder;
  payrollId: string;
  /** The names of the other employees with this ID. */
  others: string;
  /** HMRC already knows all these employees, so it won't confuse them. */
  isSettled: boolean;
}

/** Ignores employees who were removed before they were reported to HMRC. */
async function sharedIds({ company, employees }: RunFacts): Promise<SharedId[]> {
  const payeRef = companyPayeRef(company);
  const isKnown = (holder: Holder) => hmrcKnownId(holder, payeRef) !== null;
  const all = await pick(Employees, HOLDER_FIELDS).find({
    companyId: company._id,
    payrollId: { $gt: "" },
  });
  const holders = all.filter((holder) => refText(holder.payrollId) !== "");
  const byKey = groupBy(holders, ({ payrollId = "" }) => payrollIdKey(payrollId));
  const paid = new Set(employees.map(({ _id }) => idText(_id)));
  return holders.flatMap((holder) => {
    const { payrollId = "" } = holder;
    const others = (byKey.get(payrollIdKey(payrollId)) ?? []).filter(
      (other) => other !== holder && (!isRemoved(other) || isKnown(other)),
    );
    if (others.length === 0 || !paid.has(idText(holder._id))) return [];
    const isSettled = [holder, ...others].every(isKnown);
    return [{ holder, payrollId, others: others.map(employeeName).join(", "), isSettled }];
  });
}

/**
 * Blocks the run on a payroll ID problem. An ID that two employees already share at HMRC is only a warning.
 */
export async function checkPayIds(
  facts: RunFacts,
): Promise<{ stopped: FpsValidation } | { stopped: null; warnings: SharedPayId[] }> {
  const unknown = unknownInFirstMonth(facts);
  if (unknown) return { stopped: unknown };
  const shared = await sharedIds(facts);
  const unsettled = shared.filter(({ isSettled }) => !isSettled);
  const clashing = stopNaming(
    "PAY_ID_SHARED",
    unsettled.map(
      ({ holder, payrollId, others }) => `${employeeName(holder)} (${payrollId} = ${others})`,
    ),
  );
  if (clashing) return { stopped: clashing };
  const warnings = shared.map(({ holder, payrollId, others }): SharedPayId => ({
    code: "PAY_ID_SHARED",
    employee: idText(holder._id),
    payrollId,
    with: others,
  }));
  return { stopped: null, warnings };
}

function inOrder(items: readonly (readonly unknown[])[]): string {
  return items
    .map((item) => JSON.stringify(item))
    .toSorted()
    .join("\n");
}

/** The employees' records will say that HMRC holds the planned IDs, so the FPS must carry exactly these. */
export function payIdMismatch(fps: FpsJson, plan: readonly PayIdToSend[]): FpsValidation | null {
  const carried = fps.employeeData.map(({ payId = "", payIdChgd }) => [
    payId,
    payIdChgd !== undefined,
    payIdChgd?.oldPayrollId ?? "",
  ]);
  const planned = plan.map(({ payId, indicator, oldPayId }) => [payId, indicator, oldPayId ?? ""]);
  return inOrder(carried) === inOrder(planned) ? null : stop("PAY_ID_PLAN_MISMATCH");
}
