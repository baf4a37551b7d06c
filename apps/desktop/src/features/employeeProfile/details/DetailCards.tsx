import { ukToday } from "@quorvex/rules/calendar/days";
import { niLetterOf } from "@quorvex/rules/ni/niLetters";
import { taxCodeText } from "@quorvex/rules/paye/basisMark";
import { Card } from "@quorvex/ui/Card";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts, type T } from "../texts.ts";
import type { ProfileEmployee, SectionProps } from "../profile.ts";
import { frequencyText } from "../../employees/payText.ts";
import { type FieldView, ProfileField } from "./ProfileField.tsx";
import { type EditableField, useFieldEdits } from "./useFieldEdits.ts";

function identityField({ utrNumber, passportNo, jobTitle }: ProfileEmployee, t: T): FieldView {
  if (utrNumber) return { label: t("employeeProfile.profile.fields.utr"), value: utrNumber };
  if (passportNo) return { label: t("employeeProfile.profile.fields.passport"), value: passportNo };
  return { label: t("employeeProfile.profile.fields.position"), value: jobTitle };
}

function FieldCard({ title, fields }: { title: string; fields: FieldView[] }) {
  return (
    <Card title={title}>
      <dl className="-my-2 divide-y">
        {fields.map((field) => (
          <ProfileField key={field.label} {...field} />
        ))}
      </dl>
    </Card>
  );
}

export function DetailCards(section: SectionProps) {
  const t = useT(texts);
  const { employee } = section;
  const save = useFieldEdits(section);

  const editable = (field: EditableField, view?: Partial<FieldView>): FieldView => ({
    label: t(`employeeProfile.profile.fields.${field}`),
    value: employee[field],
    onSave: employee.status === "active" ? (text) => save(field, text) : undefined,
    ...view,
  });
  const money = (field: "fixedSalary" | "hourlyPrice") =>
    editable(field, { kind: "money", display: formatMoney(employee[field]) });
  const dayField = (field: "dateOfBirth" | "dateStarted"): FieldView => ({
    label: t(`employeeProfile.profile.fields.${field}`),
    value: employee[field] && formatDate(employee[field]),
  });
  const textField = (
    field: "fullAddress" | "foreignCountry" | "payrollId" | "nicCategory",
  ): FieldView => ({
    label: t(`employeeProfile.profile.fields.${field}`),
    value: employee[field],
  });
  const loans = [
    employee.studentLoan === "yes" &&
      (Number(employee.studentLoanPlan)
        ? t("employeeProfile.profile.loanPlan", { plan: Number(employee.studentLoanPlan) })
        : t("employeeProfile.profile.loanPlanUnknown")),
    employee.pgLoan && t("employeeProfile.profile.pgLoan"),
  ];
  const ofPeriod = t.find(`hoursOfPeriod.${employee.payrollType}`);
  const hoursLabel = ofPeriod ? { label: ofPeriod } : {};
  const pay =
    employee.salaryType === "hourly"
      ? [money("hourlyPrice"), editable("hoursTotal", { kind: "number", ...hoursLabel })]
      : [money("fixedSalary")];

  const cards = {
    personal: [
      editable("firstName"),
      editable("middleName"),
      editable("lastName"),
      dayField("dateOfBirth"),
      editable("nicNumber"),
    ],
    contact: [
      editable("email"),
      editable("phone"),
      editable("mobilePhone"),
      textField("fullAddress"),
      editable("city"),
      employee.addressAbroad ? textField("foreignCountry") : editable("postcode"),
    ],
    employment: [
      textField("payrollId"),
      identityField(employee, t),
      editable("department"),
      dayField("dateStarted"),
      {
        label: t("employeeProfile.profile.fields.payrollType"),
        display: frequencyText(employee.payrollType, t.language),
      },
    ],
    pay: [
      ...pay,
      editable("taxCode", { value: taxCodeText(employee, ukToday()) }),
      { ...textField("nicCategory"), value: niLetterOf(employee.nicCategory) },
      {
        label: t("employeeProfile.profile.fields.loans"),
        display: loans.filter(Boolean).join(", ") || t("common.none"),
      },
    ],
  };
  return (["personal", "contact", "employment", "pay"] as const).map((name) => (
    <FieldCard key={name} title={t(`employeeProfile.profile.cards.${name}`)} fields={cards[name]} />
  ));
}
