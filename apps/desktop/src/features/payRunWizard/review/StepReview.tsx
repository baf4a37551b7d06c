import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Pencil } from "lucide-react";
import { useMemo } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { useHealthEdit } from "../../employeeForms/useHealthEdit.tsx";
import { PayrollHealthPreflight } from "../../employeeHealth/PayrollHealthPreflight.tsx";
import { LeftOutPeople } from "../employees/LeftOutPeople.tsx";
import { PhoneHoursProblem } from "../parts/PhoneHours.tsx";
import { sickDaysOffText } from "../payment/sickDaysOff.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { paymentOpened, removed, steppedTo } from "../run/runState.ts";
import { texts } from "../texts.ts";
import { warningsOf } from "../warnings/warnings.ts";
import { PaymentWarnings } from "./PaymentWarnings.tsx";
import type { ReviewedRow } from "./reviewRun.ts";
import { RunReview } from "./RunReview.tsx";

export function StepReview({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { worked, paymentDate, finalChoice, totals, dispatch } = run;
  const { label, start } = taxYearOf(paymentDate);
  const mayChange = start > run.today && Boolean(run.data.rates[label]?.provisional?.length);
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
          sickDaysOff: sickDaysOffText(payment, t),
          warnings: warningsOf(payment, "review", t),
        };
      }),
    [worked, t],
  );

  function edit(id: string | undefined) {
    dispatch(paymentOpened, id ?? null);
    dispatch(steppedTo, "details");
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
      {mayChange && (
        <Banner tone="warning">{t("provisionalFigures", { taxYear: `20${label}` })}</Banner>
      )}
      <PhoneHoursProblem run={run} />
      <LeftOutPeople run={run} />
      <PaymentWarnings
        rows={payrollDetails}
        onOpen={edit}
        onRemove={(ids) => ids.forEach((id) => dispatch(removed, id))}
      />
      <RunReview run={{ payrollDetails, paymentDate, finalChoice }} actionsOf={editButton}>
        <PayrollHealthPreflight employees={employees} onEdit={healthEdit.openEdit} />
      </RunReview>
      {healthEdit.dialogs}
    </>
  );
}
