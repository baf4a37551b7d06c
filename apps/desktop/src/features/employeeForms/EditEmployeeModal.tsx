/*
 * Edits an existing employee in a wizard whose steps can be visited in any order. The form is
 * compared with the opening record, both to find errors and to build the payload. Finishing runs
 * through field errors, starter answers, the NI letter, a pending frequency and a differing P45
 * tax code before it saves. An employee whose leaving is finally accepted has one step and skips
 * the later questions. A refusal keeps the wizard open and marks the form.
 */
import type { EmployeeView } from "@quorvex/contracts/api/employees";
import type { LeaverInfo } from "@quorvex/contracts/leaverInfo";
import type { Day } from "@quorvex/contracts/payPeriod";
import { idText } from "@quorvex/rules/rti/fieldText";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { toast } from "@quorvex/ui/toast.ts";
import { type ReactNode, useState } from "react";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { updateEmployee } from "../../shared/state/slices/employeeActions.ts";
import { resetState } from "../../shared/state/slices/employees.ts";
import { EditAccountingStep } from "./edit/EditAccountingStep.tsx";
import { differingP45Code, editErrors, niLetterError } from "./edit/editRules.ts";
import { type CodeAndBasis, useP45Question } from "./edit/useP45Question.tsx";
import { useEditedRecord } from "./edit/useEditedRecord.ts";
import { useIsTeamMember } from "./edit/useIsTeamMember.ts";
import type { FormOverrides } from "./form/employeeForm.ts";
import type { Step } from "./form/fieldSteps.ts";
import { formHealth } from "./form/formHealth.ts";
import { errorsOfStep } from "./form/identity.ts";
import { changedFields, editPayload } from "./form/payloads.ts";
import { refusedField } from "./form/refusal.ts";
import { useCompany } from "./form/useCompany.ts";
import { WizardDialog } from "./form/WizardDialog.tsx";
import { answersProblemText, ruleDayOf } from "./starter/starterChecks.ts";
import { useStarterTaxCode } from "./starter/useStarterTaxCode.ts";
import { InformationStep } from "./steps/InformationStep.tsx";
import { RoleStep } from "./steps/RoleStep.tsx";
import { TermsStep } from "./steps/TermsStep.tsx";
import { texts } from "./texts.ts";

const STEPS: Step[] = ["info", "accounting", "terms"];

type Props = {
  employeeData: EmployeeView & Partial<LeaverInfo>;
  /** From a phone-app change request. */
  overrides?: FormOverrides;
  /** The field to open on. */
  focusField?: string;
  /** Of the pay run that the form was opened from. */
  payday?: Day;
  /** Stands above every step. */
  notice?: ReactNode;
  /** Asked right before the save; false keeps the form open. */
  maySave?: () => Promise<boolean>;
  /**
   * Runs after a successful save, just before `onClose`.
   */
  onSaved?: () => void;
  /** A frequency or payroll ID changed in its own dialog is stored even if the wizard is cancelled. */
  onClose: () => void;
};

export function EditEmployeeModal({ employeeData: employee, onSaved, onClose, ...props }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const confirm = useConfirm();
  const { company, isLoading } = useCompany(idText(employee.companyId));
  const isTeamMember = useIsTeamMember(employee);
  // Holds the form, the opening values it is compared with and the payroll ID lock. The overrides
  // and the field to open on go in here too.
  const record = useEditedRecord(employee, props.overrides, props.focusField);
  const { form, opening, pendingFrequency } = record;
  const { values } = form;
  // An accounting manager gets the role step even in a company without an owner, so that an
  // existing role remains visible there.
  const hasRoleStep = company?.owner === true || employee.role === "accountingManager";
  // Once HMRC has accepted the leaving, the server only changes what the first step has, and the NI number.
  const isClosed = employee.palInfo?.finalAccepted === true;
  // For example, a closed employee gets ["info"], an owner's company gets role, info, accounting
  // and terms, and others get the last three.
  const steps: Step[] = isClosed ? ["info"] : hasRoleStep ? ["role", ...STEPS] : STEPS;
  // The closed case comes before `form.step`, so a step set in the form cannot lead to one that is
  // not in the list.
  const step = isClosed ? "info" : (form.step ?? (hasRoleStep ? "role" : "info"));
  const starterCode = useStarterTaxCode(form, {
    // Once the start is reported, only HMRC gives new codes.
    isShown: step === "accounting" && !employee.starterType?.isSended,
    before: opening,
    ruleDay: ruleDayOf(employee),
  });

  const { askWhich, question } = useP45Question();
  // Remembers the answer to the P45 question for as long as the wizard is open. A save that is
  // refused and tried again does not ask a second time.
  const [isCodeChosen, setCodeChosen] = useState(false);

  // Takes the tax code and basis as an argument, because a choice written to the form moments
  // earlier is not yet in this render's `values`.
  const save = useAction(
    async (code: CodeAndBasis) => {
      if ((await props.maySave?.()) === false) return;
      // The given code and basis win over the ones in `values`. The opening record goes along as
      // the base for the edit.
      const data = editPayload({ ...values, ...code }, opening);
      const { ignoredKeys } = await dispatch(updateEmployee({ id: employee._id, data })).unwrap();
      // The server can accept a save and still leave some keys out. For a leaver who was not
      // closed when the form was opened, this means that the leaving was closed in the meantime,
      // so a warning replaces the success message.
      const isLeaver = employee.leavingDetails?.status === true;
      if (isLeaver && !isClosed && ignoredKeys.length > 0) {
        toast.warning(t("editEmployeeModal.messages.closedMeanwhile"));
      } else toast.success(t("editEmployeeModal.messages.success"));
      dispatch(resetState());
      onSaved?.();
      onClose();
    },
    {
      onError(refusal) {
        dispatch(resetState());
        form.showRefusal(refusal, t("editEmployeeModal.messages.error"));
        // The lock state on screen may be out of date when the server refuses the payroll ID, so
        // it is loaded again.
        if (refusedField(refusal) === "payrollId") record.reloadIdLock();
      },
    },
  );

  // Resolves to true without asking if no frequency is pending. Otherwise the user must confirm
  // saving while the employee still has the old one.
  async function acceptsOldFrequency(): Promise<boolean> {
    if (!pendingFrequency) return true;
    return confirm({
      title: t("editEmployeeModal.frequencyPendingTitle"),
      message: t("editEmployeeModal.frequencyPending", {
        frequency: t(`frequency.${pendingFrequency}`),
      }),
      confirmLabel: t("editEmployeeModal.saveAnyway"),
    });
  }

  // The order matters: field errors stop first, then the problems that lead to the accounting
  // step, and the tax code question comes last, when nothing else stands in the way.
  async function finish() {
    if (form.showErrors(editErrors(values, opening, t))) return;
    // A closed employee has no accounting step to be sent to, so the checks that lead there are
    // left out and the values are saved as they are.
    if (isClosed) {
      await save.attempt(values);
      return;
    }
    const problem = answersProblemText(values.starter, t) ?? niLetterError(values, t);
    if (problem) toast.error(problem);
    // A problem and a declined confirmation end in the same place. With a problem, the
    // confirmation is not asked at all.
    if (problem || !(await acceptsOldFrequency())) form.setStep("accounting");
    else await saveWithCode();
  }

  // Settles which tax code is saved. If the P45 rule gives a code that differs from the form, the
  // user picks one; with no difference, or after an earlier choice, the form's own code is used.
  async function saveWithCode() {
    const p45Code = isCodeChosen ? null : differingP45Code(values, opening, ruleDayOf(employee));
    const chosen = p45Code ? await askWhich(p45Code, values) : values;
    // Null means that the question was dismissed, so nothing is saved and it will be asked again
    // next time.
    if (chosen === null) return;
    const { taxCode, basisNonCumulative } = chosen;
    // The choice is written to the form before the save, so that a refusal leaves the chosen code
    // on screen.
    if (p45Code) {
      setCodeChosen(true);
      form.applyTaxCode(chosen);
    }
    await save.attempt({ taxCode, basisNonCumulative });
  }

  return (
    <WizardDialog
      anyOrder
      title={t("editEmployeeModal.title")}
      description={[fullName(employee), company?.companyName].filter(Boolean).join(" · ")}
      notice={props.notice}
      steps={steps}
      step={step}
      loading={isLoading}
      isChanged={record.isChanged}
      onStep={form.setStep}
      checkStep={() => !form.showErrors(errorsOfStep(editErrors(values, opening, t), step))}
      onFinish={finish}
      onClose={onClose}
    >
      {step === "role" && (
        <RoleStep form={form} wizard="editEmployeeModal" isTeamMember={isTeamMember} />
      )}
      {step === "info" && <InformationStep form={form} hasNino={isClosed} />}
      {step === "accounting" && (
        <EditAccountingStep
          employee={employee}
          record={record}
          starterCode={starterCode}
          openStarter={
            props.focusField === "starter" && !changedFields(values, opening).includes("starter")
          }
          onClose={onClose}
        />
      )}
      {step === "terms" && (
        <TermsStep form={form} issues={formHealth(values, company, employee, props.payday)} />
      )}
      {question}
    </WizardDialog>
  );
}
