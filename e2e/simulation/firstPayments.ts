/** People whose first payment comes months after 6 April, although they have been on the payroll since. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { EMPLOYERS, monthlyPaydays } from "./employer.ts";
import type { Event, Person, Story } from "./story.ts";

const EMPLOYER = "28th";
const PAYDAYS = monthlyPaydays(EMPLOYERS[EMPLOYER]).slice(0, 12);
const HABITS = { weekInHand: false, paysHmrc: "monthly", isSmall: true } as const;
const YEAR_END: Event = { day: "2027-04-20", kind: "yearEnd", year: 2026 };

const paydaysFrom = (first: Day): Event[] =>
  PAYDAYS.filter((payday) => payday >= first).map((payday) => ({
    day: payday,
    kind: "payday",
    group: "M1",
    payday,
    fate: "accepted",
  }));

const person = (pay: Person["pay"], more: Partial<Person> = {}): Person => ({
  group: "M1",
  pay,
  born: "1988-06-14",
  startedOn: "2025-05-01",
  letter: "A",
  ...more,
});
const casual = (more: Partial<Person> = {}) =>
  person({ type: "hourly", rate: 15, hours: 130 }, more);

/** Until October there is work, and none before June. */
const noWorkInSpring = (who: number): Event[] =>
  PAYDAYS.filter((payday) => payday < "2026-06" || payday > "2026-10-31").map((payday) => ({
    day: "2026-04-07",
    kind: "noWork",
    who,
    payday,
  }));

/**
 * A hotel's first year here. Its casual staff are entered in April. Two more come with a business that it buys in June: of
 * one, the office knows at once that nobody has paid her since April, and of the other in August.
 */
export const HOTEL: Story = {
  seed: 103_001,
  employer: EMPLOYER,
  habits: HABITS,
  themes: ["first paid in June"],
  events: [
    {
      day: "2026-04-07",
      kind: "hired",
      who: 0,
      person: person({ type: "fixed", yearly: 30_000 }),
    },
    { day: "2026-04-07", kind: "hired", who: 1, person: casual() },
    { day: "2026-04-07", kind: "hired", who: 2, person: casual({ loan: "01" }) },
    ...[1, 2].flatMap(noWorkInSpring),
    ...paydaysFrom("2026-04").slice(0, 2),
    { day: "2026-06-01", kind: "hired", who: 3, person: casual({ isEarlierPayOpen: true }) },
    { day: "2026-06-01", kind: "hired", who: 4, person: casual({ isEarlierPayOpen: true }) },
    { day: "2026-06-02", kind: "noEarlierPay", who: 3, year: 2026 },
    ...[3, 4].flatMap(noWorkInSpring),
    ...paydaysFrom("2026-06").slice(0, 2),
    { day: "2026-08-03", kind: "noEarlierPay", who: 4, year: 2026 },
    ...paydaysFrom("2026-08"),
    YEAR_END,
  ],
};

/** The company's only director takes the Personal Allowance as one payment, in March. */
export const DIRECTOR: Story = {
  seed: 103_002,
  employer: EMPLOYER,
  habits: HABITS,
  themes: ["paid once, in March"],
  events: [
    {
      day: "2026-04-07",
      kind: "hired",
      who: 0,
      person: person(
        { type: "hourly", rate: 104.75, hours: 120 },
        { isDirector: true, isEarlierPayOpen: true },
      ),
    },
    { day: "2027-03-22", kind: "noEarlierPay", who: 0, year: 2026 },
    ...paydaysFrom("2027-03"),
    YEAR_END,
  ],
};
