import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Pencil } from "lucide-react";
import { useMemo } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { useHealthEdit } from "../../employeeForms/useHealthEdit.tsx";
import { PayrollHealthPreflight } from "../../employeeHealth/PayrollHealthPreflight.tsx";
import { paidTooSoonAfter } from "../details/overpayWarning.ts";
import { PhoneHoursProblem } from "../employees/PhoneHoursNotes.tsx";
import { plannedHolidayWarning } from "../holiday/plannedHoliday.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import { PaymentWarnings } from "./PaymentWarnings.tsx";
import type { ReviewedRow } from "./reviewRun.ts";
import { rowWarnings } from "./rowWarnings.ts";
import { RunReview } from "./RunReview.tsx";

export function StepReview({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { worked, paymentDate, finalChoice, totals, holidayPlans } = run;
  const healthEdit = useHealthEdit({
    companyId: run.companyId,
    onDone: (_id, saved) => saved !== false && void run.refresh(),
  });
  const employees = useMemo(() => worked.flatMap(({ facts }) => facts ?? []), [worked]);
  const payrollDetails = useMemo(
    () =>
      worked.map((payment) => {
        const { row, facts, summary, refusal } = payment;
        const { id, name, lateReason } = row;
        return {
          id,
          name,
          lateReason,
          summary,
          payFreq: normaliseFreq(facts?.payrollType),
          refusal: refusal?.text,
          warnings: refusal
            ? []
            : [...rowWarnings(payment, t), ...plannedHolidayWarning(row, holidayPlans?.[id], t)],
        };
      }),
    [worked, holidayPlans, t],
  );

  const tooSoon = useMemo(() => worked.filter(paidTooSoonAfter).map(({ row }) => row.id), [worked]);

  function edit(id: string | undefined) {
    run.setActiveId(id ?? null);
    run.goTo("details");
  }

  const editButton = ({ id }: ReviewedRow) => (
    <Button size="sm" icon={Pencil} onClick={() => edit(id)}>
      {t("details.editPayment")}
    </Button>
  );
  return (
    <>
      {totals.refused > 0 && (
        <Banner
          tone="danger"
          title={t("refusals.title", { count: totals.refused })}
          actions={
            <Button size="sm" onClick={() => edit(worked.find(({ refusal }) => refusal)?.row.id)}>
              {t("refusals.showFirst")}
            </Button>
          }
        >
          {t("refusals.text")}
        </Banner>
      )}
      <PhoneHoursProblem run={run} />
      <PaymentWarnings
        rows={payrollDetails}
        onOpen={edit}
        tooSoon={tooSoon}
        onRemove={(ids) => ids.forEach(run.removeRow)}
      />
      <RunReview run={{ payrollDetails, paymentDate, finalChoice }} actionsOf={editButton}>
        <PayrollHealthPreflight employees={employees} onEdit={healthEdit.openEdit} />
      </RunReview>
      {healthEdit.dialogs}
    </>
  );
}
