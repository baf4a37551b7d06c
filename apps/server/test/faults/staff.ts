/** People come and go at a client of the clerk, and get new payroll IDs. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Caller } from "../httpCaller.ts";
import type { SignedInOwner } from "../people.ts";
import type { Dice } from "./dice.ts";

/** Everybody is paid by the week. */
const PERSON = {
  payrollType: "W1",
  salaryType: "fixed",
  fixedSalary: 26_000,
  hoursBand: "D",
  taxCode: "1257L",
  nicCategory: "A",
  workplacePension: "opt-out",
  gender: "female",
  dateOfBirth: "1990-02-28",
  fullAddress: "12 High Street",
  city: "Leeds",
  postcode: "LS6 2AB",
};
const USUAL_SIZE = 6;
const LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";

export interface Office extends SignedInOwner {
  /** Tells its staff from those of other companies. */
  number: number;
}

export interface Personnel {
  /** Somebody starts before this payday, or has worked there for long and comes from other payroll software. */
  hire(payDay: Day): Promise<unknown>;
  /** Does something with these people or beside them. */
  change(employed: readonly PayrollCreateRow[], payDay: Day): Promise<unknown>;
}

export function personnelOf(
  { token, company, number }: Office,
  call: Caller,
  dice: Dice,
): Personnel {
  let hired = 0;

  function hire(payDay: Day): Promise<unknown> {
    hired += 1;
    const id = String(number * 1_000 + hired).padStart(6, "0");
    const starter = {
      firstName: "Nora",
      starter: { source: "checklist", declaration: "A" },
      payrollIdMode: "auto",
      dateStarted: addDays(payDay, -3),
    };
    const existing = {
      firstName: "Olive",
      starter: { source: "existing" },
      payrollId: `OLD${id}`,
      dateStarted: "2021-09-01",
    };
    const body = {
      ...PERSON,
      ...(dice.chance(0.5) ? starter : existing),
      companyId: company.id,
      lastName: `Baker ${LETTERS[hired % LETTERS.length]}`,
      nicNumber: `AB${id}C`,
    };
    return call("POST", "/employees", { token, body });
  }

  return {
    hire,
    change(employed, payDay) {
      const [first, ...others] = employed;
      const isSmall = others.length === 0 || (employed.length < USUAL_SIZE && dice.chance(0.5));
      if (!first || isSmall) return hire(payDay);
      const path = `/employees/${idText(dice.oneOf([first, ...others])._id)}`;
      const leaving = { dateOfLeaving: addDays(payDay, -2), reasonForLeaving: "RES" };
      const renaming = { newId: `N${number}-${dice.between(1, 99_999)}`, reason: "A new series" };
      return dice.chance(0.4)
        ? call("PUT", `${path}/mark-leaver`, { token, body: leaving })
        : call("PUT", `${path}/payroll-id`, { token, body: renaming });
    },
  };
}
