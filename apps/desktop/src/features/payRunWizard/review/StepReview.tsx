import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { reliefMethodRequiredRefusal } from "@quorvex/rules/pensions/pensionRelief";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Pencil } from "lucide-react";
import { useMemo } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts as employeeTexts } from "../../employeeForms/texts.ts";
import { useHealthEdit } from "../../employeeForms/useHealthEdit.tsx";
import { PayrollHealthPreflight } from "../../employeeHealth/PayrollHealthPreflight.tsx";
import { texts as healthTexts } from "../../employeeHealth/texts.ts";
import { LeftOutPeople } from "../employees/LeftOutPeople.tsx";
import { PhoneHoursProblem } from "../parts/PhoneHours.tsx";
import { useRemoval } from "../parts/useRemoval.ts";
import { sickDaysOffText } from "../payment/sickDaysOff.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { paymentOpened, steppedTo } from "../run/runState.ts";
import { texts } from "../texts.ts";
import { month1Note } from "../warnings/openingFigures.ts";
import { notesText } from "../warnings/hours.ts";
import { isAboutStarter, warningsOf } from "../warnings/warnings.ts";
import { wholeRunNotes } from "../warnings/wholeRun.ts";
import { MissingReferences } from "./MissingReferences.tsx";
import { PaymentWarnings } from "./PaymentWarnings.tsx";
import type { ReviewedRow } from "./reviewRun.ts";
import { RunReview } from "./RunReview.tsx";

export function StepReview({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { worked, paymentDate, finalChoice, totals, dispatch } = run;
  const remove = useRemoval(dispatch);
  const healthEdit = useHealthEdit({
    companyId: run.companyId,
    payday: paymentDate,
    onDone: (_id, saved) => saved !== false && void run.refresh(),
  });
  const employees = useMemo(
    () =>
      worked.flatMap(({ facts, summary }) =>
        facts ? { ...facts, grossNow: summary?.grossSalaryForTax } : [],
      ),
    [worked],
  );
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
          taxNote: month1Note(payment, t),
          notes: notesText(payment, t),
          warnings: warningsOf(payment, "review", t),
        };
      }),
    [worked, t],
  );

  function edit(id: string | undefined) {
    dispatch(paymentOpened, id ?? null);
    dispatch(steppedTo, "details");
  }

  const firstRefused = worked.find(({ refusal }) => refusal);
  const lacksRelief = firstRefused?.refusal?.code === reliefMethodRequiredRefusal.code;
  function mendFirst() {
    if (lacksRelief)
      void healthEdit.openEdit({ _id: firstRefused?.row.id }, { code: "pension-relief-missing" });
    else edit(firstRefused?.row.id);
  }

  const editStarter = (id: string) => healthEdit.openEdit({ _id: id }, { field: "starter" });
  const buttonsOf = ({ id, taxNote, warnings }: ReviewedRow) => (
    <>
      {(taxNote || warnings?.some(isAboutStarter)) && (
        <Button size="sm" onClick={() => editStarter(id)}>
          {employeeTexts[t.language]("starterInfo.edit")}
        </Button>
      )}
      <Button size="sm" icon={Pencil} onClick={() => edit(id)}>
        {t("details.editPayment")}
      </Button>
    </>
  );
  return (
    <>
      {totals.refused > 0 && (
        <Banner
          tone="danger"
          title={t("refusals.title", { count: totals.refused })}
          actions={
            <Button size="sm" onClick={mendFirst}>
              {lacksRelief
                ? healthTexts[t.language]("healthCheck.editCompany")
                : t("refusals.showFirst")}
            </Button>
          }
        >
          {lacksRelief ? reliefMethodRequiredRefusal[t.language] : t("refusals.text")}
        </Banner>
      )}
      <MissingReferences run={run} />
      {wholeRunNotes(run, t).map((note) => (
        <Banner key={note} tone="warning">
          {note}
        </Banner>
      ))}
      <PhoneHoursProblem run={run} />
      <LeftOutPeople
        run={run}
        onEdit={({ id, field }) => void healthEdit.openEdit({ _id: id ?? "" }, { field })}
      />
      <PaymentWarnings
        rows={payrollDetails}
        dispatch={dispatch}
        onOpen={edit}
        onEditStarter={(id) => void editStarter(id)}
        onRemove={(ids) =>
          void remove(worked.map(({ row }) => row).filter(({ id }) => ids.includes(id)))
        }
      />
      <RunReview run={{ payrollDetails, paymentDate, finalChoice }} actionsOf={buttonsOf}>
        <PayrollHealthPreflight
          employees={employees}
          payday={paymentDate}
          onEdit={healthEdit.openEdit}
        />
      </RunReview>
      {healthEdit.dialogs}
    </>
  );
}
