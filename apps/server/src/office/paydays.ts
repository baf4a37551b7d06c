/** The last paydays of companies. The employees of each pay frequency have their own. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { RECENT_MONTHS } from "@quorvex/rules/calendar/monthlyPaydays";
import { type Paydays, SCHEDULED } from "@quorvex/rules/calendar/payPeriodDue";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import type { Types } from "mongoose";
import { groupBy } from "../platform/groupBy.ts";
import { BY_PAYDAY, Payrolls } from "../records/payRuns/payrolls.ts";

interface Payday {
  _id: { company: Types.ObjectId; freq?: string | null; day: Day };
  people: number;
}

const isPositive = (field: string) => ({ $gt: [`$${field}`, 0] });
const HAS_BASIC_PAY = { $or: ["salary", "workingHours"].map(isPositive) };
/** Extra payments, and bonuses by themselves, come on any day. Leave pay comes on the payday, in place of basic pay. */
const IS_ON_TOP = {
  $or: [
    "$payment.supplementary",
    ...["additions.bonus", "additions.commission", "additions.overtimePay"].map(isPositive),
  ],
};

/** One payday for each pay period, oldest first: the one on which most people were paid. */
function mainPaydays(paydays: readonly Payday[], freq: PayFrequency): Day[] {
  const byPeriod = new Map<Day, Payday>();
  for (const payday of paydays.toSorted((a, b) => a._id.day.localeCompare(b._id.day))) {
    const { start } = periodRange(payday._id.day, freq);
    if (payday.people > (byPeriod.get(start)?.people ?? 0)) byPeriod.set(start, payday);
  }
  return [...byPeriod.values()].map(({ _id }) => _id.day);
}

function byFrequency(paydays: readonly Payday[]): Paydays {
  const found: Partial<Record<PayFrequency, Day[]>> = {};
  for (const freq of SCHEDULED) {
    const own = mainPaydays(
      paydays.filter(({ _id }) => normaliseFreq(_id.freq) === freq),
      freq,
    );
    if (own.length > 0) found[freq] = own;
  }
  return found;
}

/** By company id. */
export async function readPaydays(
  companyIds: readonly Types.ObjectId[],
  today: Day,
): Promise<Map<string, Paydays>> {
  if (companyIds.length === 0) return new Map();
  const since = addYearsMonths(today, 0, -RECENT_MONTHS - 2);
  // An index holds every field that this reads.
  const paydays = await Payrolls.aggregate<Payday>([
    { $match: { company: { $in: companyIds }, "payment.paymentDate": { $gte: since } } },
    { $sort: BY_PAYDAY },
    {
      $group: {
        _id: { company: "$company", freq: "$payment.payFreq", day: "$payment.paymentDate" },
        people: { $sum: { $cond: [HAS_BASIC_PAY, 1, { $cond: [IS_ON_TOP, 0, 1] }] } },
      },
    },
  ]).allowDiskUse(true);
  const byCompany = groupBy(paydays, ({ _id }) => String(_id.company));
  return new Map([...byCompany].map(([id, own]) => [id, byFrequency(own)]));
}
