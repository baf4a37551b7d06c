import { ukToday } from "@quorvex/rules/calendar/days";
import {
  COMPANY_REF_REASONS,
  companyFormProblems,
  type CompanyFormReason,
  isCompanyRefCode,
} from "@quorvex/rules/rti/companyForm";
import { normalizeRefs, submissionRefProblems } from "@quorvex/rules/rti/employerRefs";
import { Button } from "@quorvex/ui/Button";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { Stepper } from "@quorvex/ui/Stepper";
import { toast } from "@quorvex/ui/toast.ts";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { Building2 } from "lucide-react";
import { useState } from "react";
import type { Failure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { BackButton } from "../../../shared/components/BackButton.tsx";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../../shared/state/hooks.ts";
import { createCompany, updateCompany } from "../../../shared/state/slices/companies.ts";
import { type CompanyField, type CompanyRecord, PAYE_REFERENCE } from "../companyFields.ts";
import { texts } from "../texts.ts";
import { CREATE_STEPS, EDIT_STEPS, firstStepWith, formOf, inputOf } from "./companyForm.ts";
import { CompanyInput } from "./CompanyInput.tsx";

type Problems = Partial<Record<string, CompanyFormReason>>;
type Props = { onSaved?: () => void; onClose: () => void };

export function CreateCompanyModal(props: Props) {
  return <CompanyWizard {...props} />;
}

export function EditCompanyModal(props: Props & { company: CompanyRecord }) {
  return <CompanyWizard key={props.company._id} {...props} />;
}

/** Opens the company's form where it lacks what HMRC needs in every submission. */
export function CompanyReferencesModal({ companyId, ...props }: Props & { companyId: string }) {
  const t = useT(texts);
  const company = useLoad<CompanyRecord>(
    async () => (await companiesAPI.getById(companyId)).data,
    [companyId],
  );
  if (company.data) {
    const lacking = submissionRefProblems(normalizeRefs(company.data)).map(({ field }) => field);
    // HMRC can refuse a reference that has the right form.
    const needed = lacking.length > 0 ? lacking : ["accountOfficeReference"];
    return <CompanyWizard {...props} company={company.data} needed={needed} />;
  }
  return (
    <Dialog
      title={t("editCompanyModal.title")}
      icon={Building2}
      size="lg"
      onClose={props.onClose}
      footer={<DialogCancel />}
    >
      <DataView data={undefined} error={serverErrorText(company.error, t)} onRetry={company.reload}>
        {() => null}
      </DataView>
    </Dialog>
  );
}

type WizardProps = Props & {
  company?: CompanyRecord;
  /** Fields to enter or correct: the wizard opens on the first step that has one. */
  needed?: readonly string[];
};

function CompanyWizard({ company, needed, onSaved, onClose }: WizardProps) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const [steps, key] = company
    ? ([EDIT_STEPS, "editCompanyModal"] as const)
    : ([CREATE_STEPS, "createCompanyModal"] as const);
  const [form, setForm] = useState(() => formOf(company ?? {}, ukToday()));
  const isChanged = useIsChanged(form);
  // Without a stored tax year the form chooses one, which is saved too.
  const [opening] = useState(() => ({ ...inputOf(form), taxYear: company?.taxYear ?? "" }));
  const [problems, setProblems] = useState<Problems>({});
  const [step, setStep] = useState(() =>
    needed
      ? Math.max(0, firstStepWith(steps, [...Object.keys(companyFormProblems(form)), ...needed]))
      : 0,
  );
  const { name, fields = [] } = steps[step] ?? {};
  const isLast = step === steps.length - 1;

  /** Replaces the problems of these fields and leaves the others. True if they have none. */
  function check(checked: readonly string[], values = form): boolean {
    const found = companyFormProblems(values, checked);
    setProblems((current) => ({
      ...Object.fromEntries(Object.entries(current).filter(([field]) => !checked.includes(field))),
      ...found,
    }));
    return Object.keys(found).length === 0;
  }

  function change(field: CompanyField, value: string) {
    const values = { ...form, [field]: value };
    setForm(values);
    if (field === "companyEmail" || problems[field]) check([field], values);
  }

  function show(found: Problems) {
    setProblems(found);
    const first = firstStepWith(steps, Object.keys(found));
    if (first >= 0) setStep(first);
  }

  function showRefusal(failure: Failure) {
    const reason = isCompanyRefCode(failure.code) ? COMPANY_REF_REASONS[failure.code] : null;
    if (reason) {
      if (failure.field) show({ [failure.field]: reason });
      toast.error(t(`companyRefs.${reason}`));
      return;
    }
    const label = t.find(`importWizard.companyFields.${failure.field}`);
    const text = serverErrorText(failure, t, t(`${key}.messages.error`));
    toast.error(label ? `${label}: ${text}` : text);
  }

  const finish = useAction(
    async () => {
      const found = companyFormProblems(form);
      show(found);
      if (Object.keys(found).length > 0) return;
      const input = inputOf(form);
      const data = company ? changedValues(input, opening, [PAYE_REFERENCE]) : input;
      await (company
        ? dispatch(updateCompany({ id: company._id, data })).unwrap()
        : dispatch(createCompany(data)).unwrap());
      toast.success(t(`${key}.messages.success`));
      onSaved?.();
      onClose();
    },
    { onError: showRefusal },
  );

  return (
    <Dialog
      title={t(`${key}.title`)}
      description={company?.companyName}
      icon={Building2}
      size="lg"
      step={step}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => (isLast ? finish.attempt() : check(fields) && setStep(step + 1))}
      toolbar={
        <Stepper
          label={t("companyWizard.steps.label")}
          steps={steps.map((one) => t(`companyWizard.steps.${one.name}`))}
          current={step}
          onSelect={setStep}
        />
      }
      footer={
        <>
          {step > 0 && (
            <BackButton variant="ghost" className="mr-auto" onClick={() => setStep(step - 1)} />
          )}
          <DialogCancel />
          <Button type="submit" variant="primary">
            {t(isLast ? `${key}.finish` : "common.next")}
          </Button>
        </>
      }
    >
      <div className="flex min-h-76 flex-col gap-4">
        {name === "tax" && !needed && (
          <p className="text-sm text-muted">{t("companyWizard.taxNote")}</p>
        )}
        <FormGrid>
          {fields.map((field) => (
            <CompanyInput
              key={field}
              field={field}
              isAlone={fields.length === 1}
              value={form[field]}
              error={problems[field] && t(`companyRefs.${problems[field]}`)}
              onChange={(value) => change(field, value)}
              onBlur={() => check([field])}
            />
          ))}
        </FormGrid>
      </div>
    </Dialog>
  );
}
