/** Creates and removes the holiday records of pay runs. */
import { holidayRecordsOf } from "@quorvex/rules/holiday/holidayRecords";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { AnyId } from "../../platform/database/recordId.ts";
import { withEndedSickness } from "../payrollHistory/endedSickness.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { HolidayRecords } from "../../records/workforce/holidayRecords.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";

/** For a whole pay run at once: the records of each of its payrolls that pays a holiday. */
export async function recordHolidays(
  companyId: AnyId,
  payrollIds: readonly AnyId[],
  userId: AnyId,
): Promise<void> {
  if (payrollIds.length === 0) return;
  const payrolls = await Payrolls.find({
    company: companyId,
    _id: { $in: payrollIds },
    "payment.holiday": { $ne: null },
  })
    .select("employee payment.holiday payment.period payment.paymentDate")
    .lean();
  if (payrolls.length === 0) return;
  const [company, employees] = await Promise.all([
    Companies.findById(companyId).select("holidayYearStart").lean(),
    Employees.find({ _id: { $in: payrolls.map(({ employee }) => employee) } })
      .select("dateStarted statutorySickPay")
      .lean(),
  ]);
  const current = await withEndedSickness(companyId, employees);
  const recordOf = new Map(current.map((record) => [idText(record._id), record]));
  await HolidayRecords.insertMany(
    payrolls.flatMap(({ _id, employee, payment }) => {
      const { holiday, paymentDate, period = { start: paymentDate, end: paymentDate } } = payment;
      const { dateStarted, statutorySickPay } = recordOf.get(idText(employee)) ?? {};
      if (!holiday) return [];
      const paid = {
        companyId,
        employeeId: employee,
        payrollId: _id,
        createdBy: userId,
        holiday,
        period,
        holidayYearStart: company?.holidayYearStart,
        dateStarted,
      };
      return holidayRecordsOf(paid, { statutorySickPay });
    }),
  );
}

/** Call when payrolls are discarded: their holidays were never paid. */
export async function removeHolidays(
  companyId: AnyId,
  payrollIds: readonly AnyId[],
): Promise<void> {
  await HolidayRecords.deleteMany({ companyId, payrollId: { $in: payrollIds } });
}
