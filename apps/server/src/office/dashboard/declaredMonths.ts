import type { Day } from "@quorvex/contracts/payPeriod";
import { type CurrentPeriod, dueDateOf, withDeclared } from "@quorvex/rules/calendar/payPeriodDue";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import type { Types } from "mongoose";
import { isSameId } from "../../platform/database/recordId.ts";
import { EpsSubmissions, REPORTED } from "../../records/hmrc/epsSubmissions.ts";
import { coveredMonths } from "../inbox/scanner/companyFacts.ts";

interface Due {
  company: { _id: Types.ObjectId };
  period: CurrentPeriod;
  paydays: readonly Day[];
  dueDate: Day;
}

/** A payday that was missed is due no more once an EPS has told HMRC that nobody was paid in its month: the next one is. */
export async function withoutDeclared<One extends Due>(
  due: readonly One[],
  today: Day,
): Promise<One[]> {
  const missed = due.filter(({ dueDate, period }) => dueDate < period.start);
  if (missed.length === 0) return [...due];
  const epss = await EpsSubmissions.find({
    company: { $in: missed.map(({ company }) => company._id) },
    taxYearStart: { $gte: Math.min(...missed.map(({ dueDate }) => taxYearStartOf(dueDate))) - 1 },
    submissionStatus: { $in: REPORTED },
  })
    .select("company taxYearStart content resolved")
    .lean();
  return due.map((one) => {
    if (!missed.includes(one)) return one;
    const own = epss.filter(({ company }) => isSameId(company, one.company._id));
    const paydays = withDeclared(one.paydays, one.period.freq, (payday) =>
      coveredMonths(own, taxYearStartOf(payday)).includes(taxMonth(payday)),
    );
    return { ...one, paydays, dueDate: dueDateOf(one.period, paydays, today) };
  });
}
