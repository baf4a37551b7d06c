/*
 * Reads the companies' EPS records in one query and answers from memory whether a payday's tax
 * month was declared as unpaid. The lookup works in two steps, first by company id and then by
 * payday, so testing many paydays costs no further query.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import type { Types } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import { EpsSubmissions, REPORTED } from "../../records/hmrc/epsSubmissions.ts";
import { coveredMonths } from "../inbox/scanner/companyFacts.ts";

export type IsDeclared = (payday: Day) => boolean;

/** By company id: whether an EPS has told HMRC that nobody is paid in a payday's month. The inbox asks the same EPSs. */
export async function readDeclared(
  companyIds: readonly Types.ObjectId[],
  today: Day,
): Promise<(companyId: string) => IsDeclared> {
  // If today's tax year started in 2025, records from 2024 on are read, which covers paydays of
  // last year still being looked at.
  const epss = await EpsSubmissions.find({
    company: { $in: companyIds },
    taxYearStart: { $gte: taxYearStartOf(today) - 1 },
    submissionStatus: { $in: REPORTED },
    $or: [{ "content.noPayment": { $ne: null } }, { "resolved.inactivity": { $ne: null } }],
  })
    .select("company taxYearStart content.noPayment resolved.inactivity")
    .lean();
  const ofCompany = groupBy(epss, ({ company }) => String(company));
  return (companyId) => {
    const own = ofCompany.get(companyId) ?? [];
    return (payday) => coveredMonths(own, taxYearStartOf(payday)).includes(taxMonth(payday));
  };
}
