import { toYmd, ukToday } from "@quorvex/rules/calendar/days";
import { type CodeAndBasis, mayHavePreviousPay } from "@quorvex/rules/employment/codingNotice";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { toast } from "@quorvex/ui/toast.ts";
import { ApiError } from "../../../shared/api/failure.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { SectionProps } from "../profile.ts";

export type EditableField =
  | "firstName"
  | "middleName"
  | "lastName"
  | "nicNumber"
  | "email"
  | "phone"
  | "mobilePhone"
  | "city"
  | "postcode"
  | "department"
  | "taxCode"
  | "fixedSalary"
  | "hourlyPrice"
  | "hoursTotal";

const LONG_MS = 20_000;

/** Saves one field of the record. Rejects if the server refuses the text. */
export function useFieldEdits({ employee, patch }: SectionProps) {
  const t = useT(texts);

  /** A code without W1 or M1 is a cumulative one. */
  function changesOf(field: EditableField, value: string) {
    const read = field === "taxCode" && normaliseTaxCode(value);
    const isCumulative = read && read.ok && !read.basisNonCumulative;
    return {
      [field]: value,
      ...(isCumulative && employee.basisNonCumulative && { basisNonCumulative: false }),
    };
  }

  function askForPreviousPay(now: CodeAndBasis) {
    const startedOn = toYmd(employee.dateStarted);
    const start = { source: employee.starterType?.source, startedOn };
    if (!mayHavePreviousPay(start, employee, now, ukToday())) return;
    const text = t("employeeProfile.profile.previousPay", { date: formatDate(startedOn) });
    toast.warning(text, { durationMs: LONG_MS });
  }

  return async (field: EditableField, typed: string): Promise<void> => {
    const value = field === "nicNumber" ? normaliseNino(typed) : typed.trim();
    const changes = changesOf(field, value);
    const { data, ignoredKeys } = await employeesAPI.update(employee._id, changes);
    if (ignoredKeys.includes(field)) throw new ApiError({ statusCode: 200, message: "" });
    // A cleared field is missing from the answer.
    patch({ [field]: undefined, ...data });
    toast.success(t("common.saved"));
    if (field === "taxCode") askForPreviousPay({ ...employee, ...data });
  };
}
