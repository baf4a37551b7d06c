/** The last paydays of companies. The employees of each pay frequency have their own. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { type Paydays, SCHEDULED } from "@quorvex/rules/calendar/payPeriodDue";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { RECENT_PAYDAYS } from "@quorvex/rules/calendar/usualPaydays";
import { PAID_ON_TOP } from "@quorvex/rules/pay/salaryInputs";
import { isPaidAgain } from "@quorvex/rules/rti/schemeCeased";
import type { Types } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import { BY_PAYDAY, Payrolls } from "../../records/payRuns/payrolls.ts";

interface Payday {
  _id: { company: Types.ObjectId; freq?: string | null; day: Day };
  people: number;
}

const isPositive = (field: string) => ({ $gt: [`$${field}`, 0] });
const HAS_BASIC_PAY = { $or: ["salary", "workingHours"].map(isPositive) };
const poundsIn = (field: string) => ({ $ifNull: [`$${field}`, 0] });
const PAY_ON_TOP = { $add: PAID_ON_TOP.map((extra) => poundsIn(`additions.${extra}`)) };
const OTHER_PAY = { $subtract: [poundsIn("payment.inPeriod.pensionEarnings"), PAY_ON_TOP] };
const HAS_MONEY_ON_TOP = {
  $gt: [{ $add: [PAY_ON_TOP, poundsIn("payment.nonTaxOrNICPmt")] }, 0],
};
/**
 * Extra payments, and bonuses or expenses by themselves, come on any day. Leave pay comes on the payday, in place of basic
 * pay.
 */
const IS_ON_TOP = {
  $or: ["$payment.supplementary", { $and: [HAS_MONEY_ON_TOP, { $lt: [OTHER_PAY, 0.01] }] }],
};

/** Picks one of the paydays of a pay period, oldest first. `most` is the largest number of people who were paid on one of them. */
type Pick = (paydays: readonly Payday[], most: number) => Payday | undefined;

const mainPayday: Pick = (paydays, most) => paydays.find(({ people }) => people === most);
/** The usual payday can follow one that made up for a missed payday, and was dated a little too late. */
const lastPayday: Pick = (paydays, most) => paydays.findLast(({ people }) => people >= most / 2);

function onePerPeriod(paydays: readonly Payday[], freq: PayFrequency, pick: Pick): Day[] {
  const ordered = paydays
    .filter(({ people }) => people > 0)
    .toSorted((a, b) => a._id.day.localeCompare(b._id.day));
  const periods = groupBy(ordered, ({ _id }) => periodRange(_id.day, freq).start);
  return [...periods.values()].flatMap(
    (own) => pick(own, Math.max(...own.map(({ people }) => people)))?._id.day ?? [],
  );
}

function byFrequency(paydays: readonly Payday[], pick: Pick): Paydays {
  const found: Partial<Record<PayFrequency, Day[]>> = {};
  for (const freq of SCHEDULED) {
    const own = paydays.filter(({ _id }) => normaliseFreq(_id.freq) === freq);
    const days = onePerPeriod(own, freq, pick);
    if (days.length > 0) found[freq] = days;
  }
  return found;
}

/** By company id. An index holds every field that this reads. */
async function readSince(
  companyIds: readonly Types.ObjectId[],
  since: Day,
): Promise<Map<string, Payday[]>> {
  if (companyIds.length === 0) return new Map();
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
  return groupBy(paydays, ({ _id }) => String(_id.company));
}

async function readOnePerPeriod(
  companyIds: readonly Types.ObjectId[],
  today: Day,
  months: number,
  pick: Pick,
): Promise<Map<string, Paydays>> {
  const byCompany = await readSince(companyIds, addYearsMonths(today, 0, -months));
  return new Map([...byCompany].map(([id, own]) => [id, byFrequency(own, pick)]));
}

/** By company id: the days since then on which somebody got more than bonuses or expenses, however they are paid. */
export async function readPaidDays(
  companyIds: readonly Types.ObjectId[],
  since: Day,
): Promise<Map<string, Day[]>> {
  const byCompany = await readSince(companyIds, since);
  const daysOf = (paydays: readonly Payday[]) =>
    paydays.flatMap(({ _id, people }) => (people > 0 ? _id.day : []));
  return new Map([...byCompany].map(([id, own]) => [id, daysOf(own)]));
}

/** Whether people were paid again, up to `until`, after the company's PAYE scheme ceased on `ceasedOn`. */
export async function isPaidAgainAfter(
  companyId: Types.ObjectId,
  ceasedOn: Day,
  until: Day,
): Promise<boolean> {
  const paidOn = await readPaidDays([companyId], ceasedOn);
  return isPaidAgain(ceasedOn, until, paidOn.get(String(companyId)) ?? []);
}

/** By company id: of each pay period the payday on which most people were paid. */
export function readPaydays(companyIds: readonly Types.ObjectId[], today: Day, months: number) {
  return readOnePerPeriod(companyIds, today, months, mainPayday);
}

/** By company id: those that show which payday is next. */
export function readLastPaydays(companyIds: readonly Types.ObjectId[], today: Day) {
  return readOnePerPeriod(companyIds, today, RECENT_PAYDAYS + 2, lastPayday);
}
