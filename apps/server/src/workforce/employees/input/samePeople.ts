/**
 * Records of people who may be the same person: one birthday, and the same or a similar name. NI numbers tell better, so
 * this counts only where at least one of the two records has none.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { hasSameName, type NamedPerson, personKey } from "@quorvex/rules/employment/samePerson";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import type { Types } from "mongoose";
import { Employees } from "../../../records/workforce/employees.ts";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import { withClaim } from "./personClaims.ts";

export type KnownPerson = Pick<
  Employee,
  "firstName" | "lastName" | "dateOfBirth" | "nicNumber" | "payrollId" | "leavingDetails"
>;

export const PERSON_FIELDS = "firstName lastName dateOfBirth nicNumber payrollId leavingDetails";

type Asked = NamedPerson & { nicNumber?: unknown };

/** Those of `known`, who all have the person's key, who may be the same person. */
export function likePerson<Known extends Asked>(asked: Asked, known: readonly Known[]): Known[] {
  const hasNino = (one: Asked) => normaliseNino(one.nicNumber) !== "";
  return known.filter((one) => !hasNino(asked) || !hasNino(one));
}

/** The active employee who is almost certainly the person asked for. */
export function samePerson(asked: Asked, known: readonly KnownPerson[]): KnownPerson | undefined {
  return known.find((one) => one.leavingDetails?.status !== true && hasSameName(asked, one));
}

async function countLike(companyId: Types.ObjectId, asked: Asked): Promise<number> {
  const birthday = toYmd(asked.dateOfBirth);
  if (birthday === null) return 0;
  // Some old records hold London's midnight, which can be the day before in UTC.
  const [$gte, $lt] = [addDays(birthday, -1), addDays(birthday, 1)].map((day) => new Date(day));
  const born = await Employees.find({
    companyId,
    dateOfBirth: { $gte, $lt },
    status: { $ne: "inactive" },
  })
    .select(PERSON_FIELDS)
    .lean<KnownPerson[]>();
  const key = personKey(asked);
  return likePerson(
    asked,
    born.filter((one) => personKey(one) === key),
  ).length;
}

const ADDED_MEANWHILE = refused(409, {
  code: "PERSON_ADDED_MEANWHILE",
  tr: "Doğum tarihi aynı, adı aynı ya da benzer bir çalışan az önce eklendi. Çalışan listesine bakın.",
  en: "An employee with this birthday and the same or a similar name has just been added. Check the employee list.",
});

/** Saves the person unless more people like them are stored by now than the `others` that the user knew of. */
export function saveUnlessAdded<T>(
  companyId: Types.ObjectId,
  asked: Asked,
  others: number,
  save: () => Promise<T>,
): Promise<T | Refused> {
  const key = personKey(asked);
  if (key === "") return save();
  return withClaim([String(companyId), key].join("|"), ADDED_MEANWHILE, async () =>
    (await countLike(companyId, asked)) > others ? ADDED_MEANWHILE : save(),
  );
}
