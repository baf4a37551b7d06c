/*
 * Runs the wizard that creates an employee, from the first step to the stored record. The steps
 * share one form object, and the payroll ID numbering is shared by two of them. Finishing checks
 * the values, asks the caller for permission, asks whether the person is already known, and then
 * saves. A refusal leads either to an offer to restore an existing employee or to errors in the
 * form. Both a creation and a restore end by reloading the company's employee list and closing.
 */
import type { EmployeeView } from "@quorvex/contracts/api/employees";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { toast } from "@quorvex/ui/toast.ts";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { type ReactNode, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import {
  createEmployee,
  getEmployeesByCompany,
} from "../../shared/state/slices/employeeActions.ts";
import { resetState } from "../../shared/state/slices/employees.ts";
import {
  createErrors,
  type Obstacle,
  starterObstacle,
  stepErrors,
  typedIdObstacle,
} from "./create/createChecks.ts";
import { NewPayrollIdField, NewPayrollIdInput } from "./create/NewPayrollIdField.tsx";
import { type Offer, RestoreOffer } from "./create/RestoreOffer.tsx";
import { StarterStep } from "./create/StarterStep.tsx";
import { useNewPayrollId } from "./create/useNewPayrollId.ts";
import { useSamePersonQuestion } from "./create/useSamePersonQuestion.ts";
import { newEmployeePension } from "./form/changes.ts";
import { type FormOverrides, initialFormData, withOverrides } from "./form/employeeForm.ts";
import type { Step } from "./form/fieldSteps.ts";
import { formHealth } from "./form/formHealth.ts";
import { frequencyOptions } from "./form/options.ts";
import { createPayload } from "./form/payloads.ts";
import { refusedField, type SaveRefusal } from "./form/refusal.ts";
import { useCompany } from "./form/useCompany.ts";
import { useEmployeeForm } from "./form/useEmployeeForm.ts";
import { WizardDialog } from "./form/WizardDialog.tsx";
import { useStarterTaxCode } from "./starter/useStarterTaxCode.ts";
import { JobSection, PensionSection, TaxSection } from "./steps/AccountingSections.tsx";
import { InformationStep } from "./steps/InformationStep.tsx";
import { RoleStep } from "./steps/RoleStep.tsx";
import { TermsStep } from "./steps/TermsStep.tsx";
import { texts } from "./texts.ts";

const STEPS: Step[] = ["info", "accounting", "starter", "terms"];
/**
 * Nine seconds, as the toast tells the user that the stored payroll ID differs from the one they
 * were shown.
 */
const ID_SWAP_TOAST_MS = 9000;

type Props = {
  companyId: string;
  /** From a phone-app starter request. */
  initialValues?: FormOverrides;
  /** Stands above every step. */
  notice?: ReactNode;
  /** Asked before "Finish" asks anything, and again right before the save; false keeps the form open. */
  maySave?: () => Promise<boolean>;
  /**
   * Gets the employee as the server returned it, before the list reload is started and the wizard
   * closes.
   */
  onCreated?: (employee: EmployeeView) => void;
  onClose: () => void;
};

export function CreateEmployeeModal(props: Props) {
  const { companyId, initialValues, onCreated, onClose } = props;
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { company, isLoading } = useCompany(companyId);
  // The initial values are the empty form with the caller's values laid over it.
  const form = useEmployeeForm({ initial: () => withOverrides(initialFormData, initialValues) });
  const { values } = form;
  const isChanged = useIsChanged(values);
  const numbering = useNewPayrollId(companyId, values);
  const code = useStarterTaxCode(form, {
    isShown: form.step === "starter",
    before: initialFormData,
  });
  const [offer, setOffer] = useState<Offer | null>(null);
  const askIfSamePerson = useSamePersonQuestion(companyId);
  // A function, so the payload is built when it is needed. With automatic numbering it carries the
  // previewed ID, which lets the answer report a different one; otherwise null is passed in its
  // place.
  const payload = () => createPayload(values, numbering.isAutomatic ? numbering.preview : null);
  // Derived on each render until a step is set. While the company loads this gives "info", and it
  // turns into "role" by itself if the loaded company has an owner.
  const step = form.step ?? (company?.owner ? "role" : "info");
  // Given to both the field in the accounting step and the input in the starter step, so the two
  // work on the same form and numbering state.
  const idField = { form, numbering, companyId };

  // The reload is not awaited: the wizard closes at once and the list follows when the answer
  // arrives.
  function closeWithFreshList() {
    void dispatch(getEmployeesByCompany(companyId));
    onClose();
  }

  // Clears the slice's state first, then chooses between two outcomes. A restore suggestion that
  // carries an employee opens the offer and leaves the form without an error; without that
  // employee it is handled like other refusals.
  function showRefusal(refusal: SaveRefusal) {
    dispatch(resetState());
    const employee = refusal.code === "EMPLOYEE_RESTORE_SUGGESTED" && refusal.data?.employee;
    if (employee) {
      setOffer({ employee, message: serverErrorText(refusal, t) });
      return;
    }
    form.showRefusal(refusal, t("createEmployeeModal.messages.error"));
    // Brings the user to the step that holds the refused answers, since they may have finished
    // from another step.
    if (refusedField(refusal) === "starter") form.setStep("starter");
  }

  // `known` is the result of the same-person question and is merged into the request, so the
  // server learns what the user has confirmed.
  const create = useAction(
    async (known: { others?: number }) => {
      // Just an explicit false stops here. A caller without `maySave` gives undefined, which lets
      // the save go on.
      if ((await props.maySave?.()) === false) return;
      const answer = await dispatch(createEmployee({ ...payload(), companyId, ...known })).unwrap();
      toast.success(t("createEmployeeModal.messages.success", { name: fullName(answer.data) }));
      // The server assigns the final ID. If the preview said 12 and the answer has id 13 with
      // `changed` set, the toast names both numbers.
      if (answer.payrollIdAssigned?.changed) {
        const { id, previewed } = answer.payrollIdAssigned;
        toast.info(t("payrollId.swapped", { id, previewed }), { durationMs: ID_SWAP_TOAST_MS });
      }
      onCreated?.(answer.data);
      closeWithFreshList();
    },
    { onError: showRefusal },
  );

  // Shows the obstacle and moves to the step where it can be solved. Returns true when there was
  // one, so calls can be chained with `||`.
  function isStoppedBy(obstacle: Obstacle | null): boolean {
    if (obstacle === null) return false;
    toast.error(obstacle.text);
    form.setStep(obstacle.step);
    return true;
  }

  // True lets the wizard leave the step. The starter obstacle comes first, and if it stops the
  // user the field errors are not evaluated.
  function checkStep(): boolean {
    const isStopped =
      step === "starter" && isStoppedBy(starterObstacle(values, t("starterInfo.chooseHint"), t));
    return !isStopped && !form.showErrors(stepErrors(values, step, t));
  }

  // The checks are joined with `||`, so the first one that fails is the one the user sees, and the
  // later ones do not move the step again.
  async function finish() {
    const isStopped =
      isStoppedBy(starterObstacle(values, t("createEmployeeModal.messages.noStarter"), t)) ||
      form.showErrors(createErrors(values, t)) ||
      isStoppedBy(typedIdObstacle(values, numbering.check?.ok === false, t));
    // Permission is asked before the same-person question, so the user is not questioned about a
    // save that the caller will not let through.
    if (isStopped || (await props.maySave?.()) === false) return;
    // A falsy result means that the user did not go ahead, and nothing is sent. The form stays
    // open with its values.
    const known = await askIfSamePerson(payload());
    if (known) await create.attempt(known);
  }

  return (
    <WizardDialog
      title={t("createEmployeeModal.title")}
      description={company?.companyName}
      notice={props.notice}
      steps={company?.owner ? ["role", ...STEPS] : STEPS}
      step={step}
      loading={isLoading || numbering.isLoading}
      isChanged={isChanged}
      onStep={form.setStep}
      checkStep={checkStep}
      onFinish={finish}
      onClose={onClose}
    >
      {step === "role" && <RoleStep form={form} wizard="createEmployeeModal" />}
      {step === "info" && <InformationStep form={form} />}
      {step === "accounting" && (
        <>
          <JobSection form={form}>
            <CustomSelect {...form.field("payrollType")} required options={frequencyOptions(t)} />
            <NewPayrollIdField {...idField} />
          </JobSection>
          <TaxSection
            form={form}
            taxCodeHint={t(code.isFromRule ? "form.taxCodeFromRule" : "form.taxCodeLater")}
            onClose={onClose}
          />
          <PensionSection
            form={form}
            onStatus={(status) => form.patch(newEmployeePension(values, status))}
          />
        </>
      )}
      {step === "starter" && (
        <StarterStep form={form} code={code} payrollIdInput={<NewPayrollIdInput {...idField} />} />
      )}
      {step === "terms" && <TermsStep form={form} issues={formHealth(values, company)} />}
      {offer && (
        <RestoreOffer
          {...offer}
          maySave={props.maySave}
          onRestored={closeWithFreshList}
          onClose={() => setOffer(null)}
        />
      )}
    </WizardDialog>
  );
}
