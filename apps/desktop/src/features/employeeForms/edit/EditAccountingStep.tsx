/*
 * Builds the accounting step for an employee who already has a record. Most fields edit the form
 * directly, but a stored pay frequency and a locked payroll ID are changed in dialogs of their
 * own, whose results are shown as toasts and handed to record.takeStoredChanges. The opening
 * values serve as the baseline throughout: they decide which fields are read-only and whether the
 * starter details have changed. The starter section shares its tax code state with the tax
 * section, so a code applied from the rule note also changes the hint beside the tax code.
 */
import type { EmployeeView } from "@quorvex/contracts/api/employees";
import { ukToday } from "@quorvex/rules/calendar/days";
import { mayHavePreviousPay } from "@quorvex/rules/employment/codingNotice";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { FormSection } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { type ReactNode, useState } from "react";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { ChangePayFrequencyModal } from "../ChangePayFrequencyModal.tsx";
import { editedPension, starterChoiceOf } from "../form/changes.ts";
import { hasDirectorTitle } from "../form/employeeForm.ts";
import { frequencyOptions } from "../form/options.ts";
import { changedFields } from "../form/payloads.ts";
import { SuggestIdButton } from "../payrollId/SuggestIdButton.tsx";
import { PayrollIdChangeModal } from "../PayrollIdChangeModal.tsx";
import { ruleDayOf } from "../starter/starterChecks.ts";
import { CodeSet } from "../starter/CodeSet.tsx";
import { StarterInfoModal } from "../starter/StarterInfoModal.tsx";
import { StarterRuleNote } from "../starter/StarterRuleNote.tsx";
import { starterSummary } from "../starter/starterSummary.ts";
import type { StarterTaxCode } from "../starter/useStarterTaxCode.ts";
import {
  JobSection,
  PensionSection,
  TaxCountryField,
  TaxSection,
} from "../steps/AccountingSections.tsx";
import { texts } from "../texts.ts";
import { frequencyReports, payrollIdReports, type Report } from "./changeReports.ts";
import type { EditedRecord } from "./useEditedRecord.ts";

type Props = { employee: EmployeeView; record: EditedRecord };

function show(reports: Report[]) {
  // The tone is the name of the toast function to call, so each tone a report can have must exist
  // on toast.
  for (const { tone, text, durationMs } of reports) toast[tone](text, { durationMs });
}

/** A field whose value is changed in a dialog of its own. */
function WithChangeButton(props: { name: string; onClick: () => void; children: ReactNode }) {
  const t = useT(texts);
  return (
    <div className="flex items-start gap-2 *:first:flex-1">
      {props.children}
      <Button aria-label={props.name} className="mt-6.5" onClick={props.onClick}>
        {t("editEmployeeModal.change")}
      </Button>
    </div>
  );
}

function FrequencyField({ employee, record }: Props) {
  const t = useT(texts);
  const [open, setOpen] = useState(false);
  const { form, opening, pendingFrequency } = record;
  const field = form.field("payrollType");
  // The test is on the opening value, not the form's. Otherwise the first choice in an empty
  // select would turn it into read-only text at once, and a wrong choice couldn't be corrected
  // here.
  if (!opening.payrollType) return <CustomSelect {...field} options={frequencyOptions(t)} />;
  const shown = (
    <TextInput label={field.label} readOnly value={t(`frequency.${opening.payrollType}`)} />
  );
  // A leaver's final pay run has been made, and no other pay period follows.
  if (employee.status === "inactive") return shown;

  // The dialog gets the opening frequency in place of the employee's, so it starts from the same
  // value that the read-only field shows. A pending request, if there is one, becomes the initial
  // target.
  return (
    <>
      <WithChangeButton name={t("payFrequency.title")} onClick={() => setOpen(true)}>
        {shown}
      </WithChangeButton>
      {open && (
        <ChangePayFrequencyModal
          employee={{ ...employee, payrollType: opening.payrollType }}
          initialTarget={pendingFrequency}
          onClose={() => setOpen(false)}
          onChanged={({ payrollType }, answer) => {
            // The new hours come from the warning, because the answer's plan reports them there.
            // Without an HOURS_RESCALED warning, hoursTotal is passed on as undefined.
            const hours = answer.plan.warnings.find((one) => one.code === "HOURS_RESCALED");
            show(frequencyReports(answer, t));
            void record.takeStoredChanges({ payrollType, hoursTotal: hours?.after });
          }}
        />
      )}
    </>
  );
}

function PayrollIdField({ employee, record }: Props) {
  const t = useT(texts);
  const [open, setOpen] = useState(false);
  // Until the lock is known it counts as "free", so the ID can be typed straight into the form in
  // the meantime.
  const { form, opening, idLock = "free" } = record;
  const field = form.field("payrollId");
  if (idLock === "free") {
    const suggest = (
      <SuggestIdButton companyId={idText(employee.companyId)} onSuggested={field.onChange} />
    );
    return <TextInput {...field} spellCheck={false} suffix={suggest} />;
  }

  // With an opening ID of "7" and a typed "8", the field can still be edited; once it says "7"
  // again it is read-only, and the button is the way to change it.
  return (
    <>
      <WithChangeButton name={t("payrollId.title")} onClick={() => setOpen(true)}>
        {/* An ID that was typed before the lock was known stays editable, so that it can be put back. */}
        <TextInput
          {...field}
          readOnly={field.value === opening.payrollId}
          hint={t(`payrollId.states.${idLock}.title`)}
        />
      </WithChangeButton>
      {open && (
        <PayrollIdChangeModal
          employee={employee}
          onClose={() => setOpen(false)}
          onChanged={(changed) => {
            show(payrollIdReports(changed, t));
            // The dialog's new ID goes to the record as a stored change, not through the field's
            // onChange as a typed one would. The promise isn't awaited.
            void record.takeStoredChanges({ payrollId: changed.payrollId });
          }}
        />
      )}
    </>
  );
}

type StarterProps = Props & { starterCode: StarterTaxCode; openStarter: boolean };

function StarterSection({ employee, record, starterCode, openStarter }: StarterProps) {
  const t = useT(texts);
  // openStarter sets only the initial state. Once the user closes the dialog, a later render with
  // the same prop doesn't open it again.
  const [open, setOpen] = useState(openStarter);
  const { form, opening } = record;
  const { values } = form;
  // An employee without starterType gives undefined here, which counts as not reported.
  const isReported = employee.starterType?.isSended;
  const isChanged = changedFields(values, opening).includes("starter");
  // The rule note is left out only when the starter details were reported and are unchanged since
  // opening. Changing them in the dialog brings it back, now with alreadyReported set. CodeSet is
  // shown in either case.
  return (
    <FormSection title={t("starterInfo.title")}>
      <div className="flex items-center justify-between gap-3 rounded-lg border bg-sunken py-2 pr-2 pl-4">
        {starterSummary(values.starter, values.offPayrollWorker, t, values.pensionPayee)}
        <Button size="sm" aria-label={t("starterInfo.edit")} onClick={() => setOpen(true)}>
          {t("common.edit")}
        </Button>
      </div>
      {(isChanged || !isReported) && (
        <StarterRuleNote
          manual
          value={values.starter}
          startDate={values.dateStarted}
          payFreq={values.payrollType}
          taxCode={values.taxCode}
          basisNonCumulative={values.basisNonCumulative}
          ruleDay={ruleDayOf(employee)}
          alreadyReported={isReported}
          onApply={starterCode.apply}
        />
      )}
      <CodeSet values={values} code={starterCode} />
      {open && (
        <StarterInfoModal
          value={starterChoiceOf(values)}
          isDirector={hasDirectorTitle(values)}
          holder={{ ...values, createdAt: employee.createdAt }}
          onConfirm={starterCode.changeStarter}
          onClose={() => setOpen(false)}
        />
      )}
    </FormSection>
  );
}

export function EditAccountingStep(props: StarterProps & { onClose: () => void }) {
  const t = useT(texts);
  const { form, opening, pendingFrequency } = props.record;
  const { starter, dateStarted } = form.values;
  const start = { source: starter.source, startedOn: dateStarted };
  const isNotice = mayHavePreviousPay(start, opening, form.values, ukToday());
  // Possible previous pay comes first: its hint names the start date and hides the one about the
  // rule, even if the code came from the rule. If neither applies the value may be false, which is
  // turned into undefined where it is passed on.
  const taxCodeHint = isNotice
    ? t("form.previousPay", { date: formatDate(dateStarted) })
    : props.starterCode.isFromRule && t("form.taxCodeFromRule");
  // wasDirector looks at the opening values, so editing the title in the form doesn't alter it. A
  // ceasing date on the record is enough, even if the title isn't a director's.
  return (
    <>
      {pendingFrequency && (
        <Banner tone="warning">
          {t("editEmployeeModal.frequencyRequested", {
            frequency: t(`frequency.${pendingFrequency}`),
          })}
        </Banner>
      )}
      <JobSection form={form} wasDirector={hasDirectorTitle(opening) || opening.ceasedOn !== ""}>
        <FrequencyField {...props} />
        <PayrollIdField {...props} />
      </JobSection>
      <TaxSection form={form} taxCodeHint={taxCodeHint || undefined} onClose={props.onClose}>
        <TaxCountryField form={form} />
        <TextInput {...form.field("utrNumber")} inputMode="numeric" />
        <TextInput {...form.field("employmentType")} />
      </TaxSection>
      <StarterSection {...props} />
      <PensionSection
        form={form}
        onStatus={(status) => form.patch(editedPension(form.values, status))}
      />
    </>
  );
}
