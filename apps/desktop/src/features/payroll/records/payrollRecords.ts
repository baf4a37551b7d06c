import type {
  ListedPayroll,
  PayrollSubmission,
  PayslipEmployee,
} from "@quorvex/contracts/payRunViews";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { fullName } from "../../../shared/formats/names.ts";

export type PayrollRecord = Omit<ListedPayroll, "createdBy"> &
  PayrollSubmission & { _employee?: PayslipEmployee | null };

export function employeeName(
  employee: Pick<PayslipEmployee, "firstName" | "lastName" | "email"> | null | undefined,
): string {
  return fullName(employee) || employee?.email || NO_VALUE;
}

/** One record a payroll, newest first. */
export function flatRecords(
  groups: readonly {
    employee: PayslipEmployee | null;
    payrolls: Omit<PayrollRecord, "_employee">[];
  }[],
): PayrollRecord[] {
  const sortKey = ({ createdAt, payment }: PayrollRecord) =>
    `${String(createdAt)} ${payment.paymentDate}`;
  return groups
    .flatMap(({ employee, payrolls }) =>
      payrolls.map((payroll) => ({ ...payroll, _employee: employee })),
    )
    .toSorted((a, b) => sortKey(b).localeCompare(sortKey(a)));
}
