/*
 * Gathers what can excuse a payday: an EPS covering its tax month, or a scheme that had ceased.
 * Everything is read up front, EPS records first, because they help decide whose paid days are
 * needed. The returned function then builds each company's two tests from those shared maps
 * without further queries.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { hasCeasedBefore } from "@quorvex/rules/notifications/companyFacts";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { ceasedDayOf } from "@quorvex/rules/rti/schemeCeased";
import { groupBy } from "../../platform/groupBy.ts";
import { EpsSubmissions, REPORTED } from "../../records/hmrc/epsSubmissions.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { readPaidDays } from "../../workforce/payrollHistory/paydays.ts";
import { coveredMonths } from "../inbox/scanner/companyFacts.ts";

/** What excuses a payday. The inbox asks the same records. */
export interface Excuses {
  /** An EPS has told HMRC that nobody is paid in the payday's month. */
  isDeclared: (payday: Day) => boolean;
  /** The PAYE scheme had ceased by then. */
  hasCeasedBefore: (payday: Day) => boolean;
}

export async function readExcuses(
  companies: readonly Pick<Company, "_id" | "schemeCeased">[],
  today: Day,
): Promise<(company: Pick<Company, "_id" | "schemeCeased">) => Excuses> {
  // One start year bounds both reads, so the EPS records and the paid days reach equally far back.
  const lastYear = taxYearStartOf(today) - 1;
  const epss = await EpsSubmissions.find({
    company: { $in: companies.map(({ _id }) => _id) },
    taxYearStart: { $gte: lastYear },
    submissionStatus: { $in: REPORTED },
    $or: [{ "content.noPayment": { $ne: null } }, { "resolved.inactivity": { $ne: null } }],
  })
    .select("company taxYearStart content.noPayment resolved.inactivity")
    .lean();
  const epssOf = groupBy(epss, ({ company }) => String(company));
  // Paid days are read only for companies with a scheme-ceased status or an EPS with resolved
  // inactivity. A company whose EPSs hold only noPayment is left out.
  const resting = companies.filter(
    ({ _id, schemeCeased }) =>
      schemeCeased?.status || epssOf.get(String(_id))?.some(({ resolved }) => resolved?.inactivity),
  );
  const paidDays = await readPaidDays(
    resting.map(({ _id }) => _id),
    taxYearFromStart(lastYear).start,
  );
  return ({ _id, schemeCeased }) => {
    const own = epssOf.get(String(_id)) ?? [];
    // Empty for a company left out above as well as for one without paid days.
    const paidOn = paidDays.get(String(_id)) ?? [];
    const ceasing = { company: { ceasedDate: ceasedDayOf(schemeCeased) }, paidOn };
    return {
      isDeclared: (payday) =>
        coveredMonths(own, taxYearStartOf(payday), paidOn).includes(taxMonth(payday)),
      hasCeasedBefore: (payday) => hasCeasedBefore(ceasing, payday),
    };
  };
}
