import type { RecordId } from "@quorvex/contracts/employee";
import type {
  ListedPayroll,
  PayrollSubmission,
  PayslipEmployee,
} from "@quorvex/contracts/payRunViews";
import { idText } from "@quorvex/rules/rti/fieldText";
import { listedNames } from "@quorvex/rules/text/listedNames";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { fullName } from "../../../shared/formats/names.ts";

export type PayrollRecord = Omit<ListedPayroll, "createdBy"> &
  PayrollSubmission & {
    _employee?: PayslipEmployee | null;
    /** Set for somebody whose name isn't enough in this list. */
    listedName?: string;
  };

type Named = Pick<PayslipEmployee, "firstName" | "lastName" | "email">;

export function employeeName(employee: Named | null | undefined): string {
  return fullName(employee) || employee?.email || NO_VALUE;
}

type Listed = Named & Pick<PayslipEmployee, "payrollId"> & { _id: RecordId };

/** The names of a list's rows. Without a record, nobody is known to have the same name. */
export function employeeNames(employees: readonly (Listed | null | undefined)[]): string[] {
  return listedNames(
    employees.map((employee) => ({
      id: idText(employee?._id),
      name: employeeName(employee),
      payrollId: employee?.payrollId,
    })),
  );
}

/** One record a payroll, newest first. */
export function flatRecords(
  groups: readonly {
    employee: PayslipEmployee | null;
    listedName?: string;
    payrolls: Omit<PayrollRecord, "_employee">[];
  }[],
): PayrollRecord[] {
  const sortKey = ({ createdAt, payment }: PayrollRecord) =>
    `${String(createdAt)} ${payment.paymentDate}`;
  return groups
    .flatMap(({ employee, listedName, payrolls }) =>
      payrolls.map((payroll) => ({ ...payroll, _employee: employee, listedName })),
    )
    .toSorted((a, b) => sortKey(b).localeCompare(sortKey(a)));
}
