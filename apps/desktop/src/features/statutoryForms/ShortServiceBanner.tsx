import type { LeaveFields } from "@quorvex/contracts/api/statutoryPay";
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import { shortService } from "@quorvex/rules/statutory/shortService";
import { Banner } from "@quorvex/ui/Banner";
import { formatDate } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { type FormEmployee, PAY_NAMES } from "./RecordFormFooter.tsx";
import { texts } from "./texts.ts";

/** HMRC's forms that tell an employee why there is no pay. */
const REFUSAL_FORMS: Partial<Record<StatutoryLeaveType, string>> = {
  smp: "SMP1",
  sap: "SAP1",
  spp: "SPP1",
};

interface Props {
  type: StatutoryLeaveType;
  /** As it would be saved now. */
  record: LeaveFields;
  employee: FormEmployee;
}

/** Warns before the save. Once a leave is being paid, here or by earlier software, the question has been answered. */
export function ShortServiceBanner({ type, record, employee }: Props) {
  const t = useT(texts);
  const paidTo = employee.statutoryPaidTo[type]?.to ?? "";
  const isPaid =
    Boolean(record.paidBefore) || (paidTo !== "" && paidTo >= (record.startDate ?? ""));
  const short = record.status && !isPaid ? shortService(type, record, employee) : null;
  if (!short) return null;
  const form = REFUSAL_FORMS[type];
  const params = {
    type: PAY_NAMES[type],
    latest: formatDate(short.latest),
    started: formatDate(short.started),
  };
  return (
    <Banner tone="warning">
      {form ? t("shortService.giveForm", { ...params, form }) : t("shortService.noForm", params)}
    </Banner>
  );
}
