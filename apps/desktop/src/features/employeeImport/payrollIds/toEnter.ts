/** What the file says of a person and the import can't store: the user has to enter it in the record. */
import { mayBeDirector } from "@quorvex/rules/employment/directorTitle";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { DIRECTOR_TITLE } from "../../employeeForms/form/employeeForm.ts";
import { isPaidByHour } from "../core/readPay.ts";
import type { T } from "../texts.ts";
import type { PlannedRow } from "./plannedRow.ts";

/** A salary may have been calculated from that of a month. */
const isOther = (one: number, other = one) => Math.abs(one - other) > Math.max(0.01, other / 1000);

/** Whoever sends a whole list again may have changed somebody's pay there. */
export function otherPayText({ payload, here }: PlannedRow, t: T): string | undefined {
  const { fixedSalary, hourlyPrice, hoursTotal } = payload;
  const isHourly = isPaidByHour(payload);
  const pounds = Number(isHourly ? hourlyPrice : fixedSalary);
  const hours = isHourly && typeof hoursTotal === "number" ? hoursTotal : undefined;
  const known = here?.pay;
  if (!known || !(pounds > 0)) return undefined;
  const hasOtherHours = hours !== undefined && isOther(hours, known.hours ?? 0);
  if (isHourly === known.isHourly && !isOther(pounds, known.pounds) && !hasOtherHours) {
    return undefined;
  }
  const [file, record] = [{ isHourly, pounds, hours }, known].map((pay) => {
    const amount = formatMoney(pay.pounds);
    if (!pay.isHourly) return t("idStep.pay.year", { amount });
    const { hours: usual } = pay;
    return usual
      ? t("idStep.pay.hours", { amount, hours: usual })
      : t("idStep.pay.hour", { amount });
  });
  return t("idStep.warnings.otherPay", { file: file ?? "", record: record ?? "" });
}

/** `other` is an unticked row of the same person. */
export function textsToEnter(
  { payload, unread, leavingDate, isDirector }: PlannedRow,
  other: PlannedRow | undefined,
  t: T,
): string[] {
  const { jobTitle = "" } = payload;
  // The pay run itself asks about a plain "Director".
  const isOpen = isDirector === undefined && jobTitle !== DIRECTOR_TITLE;
  const texts = [
    isOpen && mayBeDirector(jobTitle) && t("idStep.warnings.director"),
    other && t("idStep.warnings.otherContract", { row: other.rowNumber }),
    unread && t("idStep.warnings.unread", { text: unread.join("”, “") }),
    leavingDate && t("idStep.warnings.leaves", { date: formatDate(leavingDate) }),
  ];
  return texts.filter((text) => typeof text === "string");
}
