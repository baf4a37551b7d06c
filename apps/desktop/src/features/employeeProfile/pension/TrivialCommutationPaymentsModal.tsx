import { Banner } from "@quorvex/ui/Banner";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { DialogProps } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import { TCP_FUND_STATUSES, TCP_TYPES, validateTcp } from "@quorvex/rules/pensions/paymentInput";
import { pendingPaymentError } from "@quorvex/rules/pensions/pensionPayments";
import { PayeePaymentCard } from "./PayeePaymentCard.tsx";
import { usePayeePayments } from "./usePayeePayments.ts";

interface LumpSumForm {
  type: (typeof TCP_TYPES)[number];
  amount: number | null;
  schemeName: string;
  pensionStatus: (typeof TCP_FUND_STATUSES)[number];
  uncrystallisedAmount: number | null;
}

const KEY = "employeeProfile.trivialCommutationPayments";
const EMPTY: LumpSumForm = {
  type: "A",
  amount: null,
  schemeName: "",
  pensionStatus: "uncrystallised",
  uncrystallisedAmount: null,
};

export function TrivialCommutationPaymentsModal(props: DialogProps) {
  const t = useT(texts);
  const { employee, onClose } = props;
  const records = employee.trivialCommutationPayments ?? [];
  const payments = usePayeePayments(
    "trivialCommutationPayments",
    employeesAPI.updateTrivialCommutationPayments,
    props,
  );
  const form = useForm(EMPTY, (values) => {
    const check = validateTcp(values);
    if (check.ok) return {};
    return check.code === "TCP_FUND_INVALID"
      ? { uncrystallisedAmount: t(`${KEY}.errors.fund`) }
      : { amount: t(`${KEY}.errors.amount`) };
  });
  const { type, pensionStatus } = form.values;
  const check = validateTcp(form.values);
  const withNew = {
    pensionPayee: true,
    trivialCommutationPayments: [...records, { status: true, type, amount: 1 }],
  };
  const isSecond = pendingPaymentError(withNew, taxYearOf(ukToday()).startYear) !== null;

  return (
    <Dialog
      size="lg"
      title={t(`${KEY}.title`)}
      description={t("employeeProfile.payeePayments.description")}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(payments.add)}
      footer={<SaveFooter label={t("common.add")} />}
    >
      <RadioGroup
        label={t(`${KEY}.history.labels.type`)}
        options={TCP_TYPES.map((value) => ({
          value,
          label: `${t(`${KEY}.history.labels.type`)} ${value}`,
          description: t(`${KEY}.descriptions.type${value}`),
        }))}
        {...form.field("type")}
      />
      <FormGrid>
        <MoneyInput
          required
          label={t(`${KEY}.history.labels.amount`)}
          hint={
            check.ok && `${t(`${KEY}.history.labels.taxFree`)} ${formatMoney(check.taxFreeAmount)}`
          }
          {...form.field("amount")}
        />
        <TextInput label={t(`${KEY}.schemeName`)} maxLength={100} {...form.field("schemeName")} />
        <CustomSelect
          label={t(`${KEY}.pensionStatus.label`)}
          help={t(`${KEY}.pensionStatus.help`)}
          options={TCP_FUND_STATUSES.map((value) => ({
            value,
            label: t(`${KEY}.pensionStatus.options.${value}`),
          }))}
          {...form.field("pensionStatus")}
        />
        {pensionStatus === "mixed" && (
          <MoneyInput
            required
            label={t(`${KEY}.uncrystallisedAmount`)}
            {...form.field("uncrystallisedAmount")}
          />
        )}
      </FormGrid>
      {isSecond && <Banner tone="warning">{t(`${KEY}.second`)}</Banner>}
      {records.toReversed().map((record) => (
        <PayeePaymentCard
          key={record._id}
          record={record}
          title={record.schemeName || NO_VALUE}
          chips={[
            `${t(`${KEY}.history.labels.type`)}: ${record.type}`,
            record.pensionStatus && t(`${KEY}.pensionStatus.options.${record.pensionStatus}`),
          ]}
          amounts={[
            [t(`${KEY}.history.labels.amount`), record.amount],
            [t(`${KEY}.history.labels.taxFree`), record.taxFreeAmount],
          ]}
          onDelete={() => payments.remove(record._id)}
        />
      ))}
    </Dialog>
  );
}
