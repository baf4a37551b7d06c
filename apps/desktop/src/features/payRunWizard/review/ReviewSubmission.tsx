import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { formatLongDate } from "../../../shared/formats/dates.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { finalChoiceLabel } from "../../fpsMessages/finalChoice.ts";
import { SubmissionStatusBadge } from "../../fpsMessages/SubmissionStatusBadge.tsx";
import { texts } from "../texts.ts";
import type { ReviewRun } from "./reviewRun.ts";
import { lateReportingText, periodLines } from "./submissionTexts.ts";

export function ReviewSubmission({ run }: { run: ReviewRun }) {
  const t = useT(texts);
  const { paymentDate, fpsStatus } = run;
  const periods = periodLines(run, t.language);
  const late = lateReportingText(run, ukToday(), t);
  return (
    <Card title={t("createPayrollPage.submission.title")}>
      <DescriptionList
        columns={4}
        items={[
          {
            label: t("createPayrollModal.paymentDate"),
            value: paymentDate
              ? `${formatLongDate(paymentDate, t.language)} · ${formatTaxYear(taxYearOf(paymentDate).startYear)}`
              : NO_VALUE,
          },
          {
            label: t("createPayrollPage.submission.period"),
            value:
              periods.length > 0 ? periods.map((line) => <div key={line}>{line}</div>) : NO_VALUE,
          },
          { label: t("finalChoice.title"), value: finalChoiceLabel(run.finalChoice, t.language) },
          fpsStatus && {
            label: t("createPayrollPage.submission.fps"),
            value: <SubmissionStatusBadge status={fpsStatus} />,
          },
          {
            label: t("createPayrollPage.submission.late"),
            wide: Boolean(fpsStatus) || run.payrollDetails.some(({ lateReason }) => lateReason),
            value: (
              <span title={late} className="line-clamp-3">
                {late}
              </span>
            ),
          },
        ]}
      />
    </Card>
  );
}
