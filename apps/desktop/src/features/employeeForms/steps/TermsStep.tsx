import type { HealthIssue } from "@quorvex/rules/employment/employeeHealth";
import { PLANS } from "@quorvex/rules/loans/loanPlans";
import { periodSalaryOf } from "@quorvex/rules/pay/usualPay";
import { bandForWeeklyHours, hoursBandFor, weeklyHoursOf } from "@quorvex/rules/rti/hoursBand";
import { needsWorkplacePostcode } from "@quorvex/rules/rti/postcode";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { EmployeeHealthWarnings } from "../../employeeHealth/EmployeeHealthWarnings.tsx";
import type { EmployeeForm } from "../form/employeeForm.ts";
import { withCurrent } from "../form/options.ts";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import { isFieldShown } from "../form/visibleFields.ts";
import { texts } from "../texts.ts";

type Props = { form: EmployeeFormState };

const BANDS = ["A", "B", "C", "D", "E"] as const;
const OVERTIME_RATES = ["1x", "1.25x", "1.5x", "2x"].map((rate) => ({ value: rate, label: rate }));
const PLAN_OPTIONS = Object.entries(PLANS).map(([value, label]) => ({ value, label }));

/** What the typed pay comes to, so that a month's salary or a week's hours in these fields are noticed. */
function usePayHints(values: EmployeeForm) {
  const t = useT(texts);
  const payrollType = values.payrollType || undefined;
  const salary = periodSalaryOf({ payrollType, fixedSalary: values.fixedSalary ?? 0 });
  const hours = payrollType === "W1" ? null : weeklyHoursOf(values);
  const shown = (hint: string) => <strong className="text-sm text-ink">{hint}</strong>;
  const ofHours = bandForWeeklyHours(weeklyHoursOf(values));
  // E stands for no regular pattern, whatever the usual hours are.
  const isOther = ofHours !== null && !["", "E", ofHours].includes(values.hoursBand);
  return {
    salary: salary > 0 && shown(t("form.salaryHint", { amount: formatMoney(salary) })),
    hours: hours !== null && shown(t("form.hoursHint", { count: hours })),
    band:
      isOther && shown(t("form.bandDiffers", { band: ofHours, hours: t(`hoursBands.${ofHours}`) })),
  };
}

function PaySection({ form }: Props) {
  const t = useT(texts);
  const { field, flag, values } = form;
  const hints = usePayHints(values);
  const derived = hoursBandFor({ ...values, hoursBand: "" });
  const automatic = derived ? t("form.bandAutomatic", { band: derived.band }) : t("form.notChosen");

  return (
    <FormSection title={t("form.pay")}>
      <FormGrid columns={3}>
        <CustomSelect
          {...field("salaryType")}
          options={[
            { value: "hourly", label: t("form.hourly") },
            { value: "fixed", label: t("form.fixed") },
          ]}
        />
        {isFieldShown("fixedSalary", values) ? (
          <MoneyInput key="salary" {...field("fixedSalary")} hint={hints.salary} />
        ) : (
          <MoneyInput key="rate" {...field("hourlyPrice")} shownDecimals={4} />
        )}
        <NumberInput
          {...field("hoursTotal")}
          // "Hours per pay period" was read as a week's.
          label={t.find(`hoursOfPeriod.${values.payrollType}`) ?? t("fields.hoursTotal")}
          hint={hints.hours}
        />
        <CustomSelect
          {...field("hoursBand")}
          required={derived === null}
          hint={hints.band}
          options={[
            { value: "", label: automatic },
            ...BANDS.map((band) => ({
              value: band,
              label: `${band} · ${t(`hoursBands.${band}`)}`,
            })),
          ]}
        />
        <TextInput
          {...field("workplacePostcode")}
          required={needsWorkplacePostcode([values.nicCategory])}
        />
        <DateInput {...field("apprenticeStart")} />
      </FormGrid>
      <FormGrid columns={3}>
        {isFieldShown("nmwContract", values) && <Checkbox {...flag("nmwContract")} />}
        <Checkbox {...flag("paidOvertime")} />
        {isFieldShown("overtimeRate", values) && (
          <CustomSelect
            {...field("overtimeRate")}
            options={withCurrent(OVERTIME_RATES, values.overtimeRate)}
          />
        )}
      </FormGrid>
    </FormSection>
  );
}

export function LoanPlanField({ form }: Props) {
  const t = useT(texts);
  return (
    <CustomSelect
      {...form.field("studentLoanPlan")}
      options={[{ value: "", label: t("form.planUnknown") }, ...PLAN_OPTIONS]}
    />
  );
}

const POSTGRADUATE_ONLY = "postgraduate";

/** The tick on a P45 stands for a student loan, a postgraduate loan or both. */
export function ContinuingLoanField({ form: { field, values, patch } }: Props) {
  const t = useT(texts);
  const { value: plan, ...labelled } = field("studentLoanPlan");
  const hasStudentLoan = values.studentLoan === "yes";
  return (
    <CustomSelect
      {...labelled}
      options={[
        { value: "", label: t("form.planUnknown") },
        ...PLAN_OPTIONS,
        { value: POSTGRADUATE_ONLY, label: t("form.postgraduateOnly") },
      ]}
      value={hasStudentLoan ? plan : POSTGRADUATE_ONLY}
      onChange={(chosen) =>
        patch(
          chosen === POSTGRADUATE_ONLY
            ? { studentLoan: "no", studentLoanPlan: "", pgLoan: true }
            : {
                studentLoan: "yes",
                studentLoanPlan: chosen,
                pgLoan: hasStudentLoan && values.pgLoan,
              },
        )
      }
    />
  );
}

function LoansSection({ form }: Props) {
  const t = useT(texts);
  const { field, flag, values } = form;
  const disabled = values.offPayrollWorker;
  return (
    <FormSection title={t("form.loans")} description={disabled && t("form.noLoans")}>
      <FormGrid columns={3}>
        <CustomSelect
          {...field("studentLoan")}
          disabled={disabled}
          hint={!disabled && values.studentLoan === "" && t("form.studentLoanHint")}
          options={[
            { value: "no", label: t("common.no") },
            { value: "yes", label: t("common.yes") },
          ]}
        />
        {isFieldShown("studentLoanPlan", values) && <LoanPlanField form={form} />}
      </FormGrid>
      <Checkbox {...flag("pgLoan")} disabled={disabled} />
    </FormSection>
  );
}

function ContractSection({ form: { field, flag } }: Props) {
  const t = useT(texts);
  return (
    <FormSection title={t("form.contract")}>
      <FormGrid columns={3}>
        <NumberInput {...field("holidayDays")} hint={t("form.holidayDaysHint")} />
        <NumberInput {...field("maxCarryOver")} />
        <CustomSelect
          {...field("holidayBasis")}
          options={[
            { value: "standard", label: t("form.holidayStandard") },
            { value: "rolledUp", label: t("form.holidayRolledUp") },
          ]}
        />
        <NumberInput {...field("weeksNotice")} decimals={0} />
        <NumberInput {...field("sicknessDays")} decimals={0} />
        <NumberInput {...field("retirementAge")} decimals={0} />
      </FormGrid>
      <FormGrid>
        <Checkbox {...flag("includeExtrasInHoliday")} />
        <Checkbox {...flag("mayJoinPension")} />
      </FormGrid>
    </FormSection>
  );
}

/** The data check stands under the pay fields: seen before Finish, without moving the field being typed in. */
export function TermsStep({ form, issues }: Props & { issues: HealthIssue[] }) {
  return (
    <>
      <PaySection form={form} />
      {issues.length > 0 && (
        <div>
          <EmployeeHealthWarnings issues={issues} />
        </div>
      )}
      <LoansSection form={form} />
      <ContractSection form={form} />
    </>
  );
}
