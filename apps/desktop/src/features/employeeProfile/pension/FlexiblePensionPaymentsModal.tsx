/*
 * Adds flexible pension payments to an employee and lists the stored ones in the same dialog. The
 * form checks the type and the two amounts with validateFlex, and usePayeePayments supplies the
 * functions that add and remove a payment. The list is read from the employee in the props, not
 * from state of its own, so it follows what the parent passes in. Each stored payment is drawn as
 * a PayeePaymentCard.
 */
import { Banner } from "@quorvex/ui/Banner";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { DialogProps } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import type { FlexiblePaymentType } from "@quorvex/contracts/employee";
import { FLEX_TYPES_FOR } from "@quorvex/rules/pensions/flexibleTypes";
import { validateFlex } from "@quorvex/rules/pensions/paymentInput";
import { isPendingRecord } from "@quorvex/rules/pensions/pensionPayments";
import { PayeePaymentCard } from "./PayeePaymentCard.tsx";
import { usePayeePayments } from "./usePayeePayments.ts";

/**
 * An amount is null while its field is empty, which keeps "nothing entered" apart from a typed 0.
 */
interface FlexibleForm {
  type: FlexiblePaymentType;
  taxablePayment: number | null;
  nontaxablePayment: number | null;
}

/**
 * The payment types are also the last part of text keys under this one, so a new type needs both a
 * name under types and a text under help.
 */
const KEY = "employeeProfile.flexiblePensionPayments";
const EMPTY: FlexibleForm = {
  type: "flexiblyAccessingPensionRights",
  taxablePayment: null,
  nontaxablePayment: null,
};

export function FlexiblePensionPaymentsModal(props: DialogProps) {
  const t = useT(texts);
  const { employee, onClose } = props;
  // An employee without the field is treated as one with no payments.
  const records = employee.flexiblePensionPayments ?? [];
  const payments = usePayeePayments(
    "flexiblePensionPayments",
    employeesAPI.updateFlexiblePensionPayments,
    props,
  );
  // The result maps a field name to its message, and an empty object means valid. Only the surplus
  // code belongs to the non-taxable amount; any other code is shown under the taxable amount.
  const form = useForm(EMPTY, (values) => {
    const check = validateFlex(values);
    if (check.ok) return {};
    return check.code === "FLEX_DB_SURPLUS_NONTAX"
      ? { nontaxablePayment: t(`${KEY}.errors.surplus`) }
      : { taxablePayment: t(`${KEY}.errors.amount`) };
  });

  // The types on offer depend on the tax year of today's UK date. The warning appears as soon as
  // one stored payment is still pending. toReversed puts the last stored payment first and works
  // on a copy, so the employee's own array keeps its order.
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
      <CustomSelect
        label={t(`${KEY}.fields.type`)}
        hint={t(`${KEY}.help.${form.values.type}`)}
        options={FLEX_TYPES_FOR(taxYearOf(ukToday()).startYear).map((value) => ({
          value,
          label: t(`${KEY}.types.${value}`),
        }))}
        {...form.field("type")}
      />
      <FormGrid>
        <MoneyInput label={t(`${KEY}.fields.taxable`)} {...form.field("taxablePayment")} />
        <MoneyInput label={t(`${KEY}.fields.nontaxable`)} {...form.field("nontaxablePayment")} />
      </FormGrid>
      {records.some((record) => isPendingRecord(record)) && (
        <Banner tone="warning">{t(`${KEY}.second`)}</Banner>
      )}
      {records.toReversed().map((record) => (
        <PayeePaymentCard
          key={record._id}
          record={record}
          title={t(`${KEY}.types.${record.type}`)}
          amounts={[
            [t(`${KEY}.fields.taxable`), record.taxablePayment],
            [t(`${KEY}.fields.nontaxable`), record.nontaxablePayment],
          ]}
          onDelete={() => payments.remove(record._id)}
        />
      ))}
    </Dialog>
  );
}
