import { Banner } from "@quorvex/ui/Banner";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import type { Failure } from "../../../shared/api/failure.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { ProfileEmployee } from "../profile.ts";
import type { LeaveFields } from "@quorvex/contracts/api/statutoryPay";
import type { PartnerDetails } from "@quorvex/contracts/employee";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { partnerProblems } from "@quorvex/rules/statutory/partnerProblems";
import { HeartPulse } from "lucide-react";
import { useState } from "react";
import { leaveChanges } from "../../statutoryForms/leaveChanges.ts";
import { RecordFormFooter } from "../../statutoryForms/RecordFormFooter.tsx";
import { ShortServiceBanner } from "../../statutoryForms/ShortServiceBanner.tsx";
import { useLeaveEdits } from "../../statutoryForms/useLeaveEdits.ts";
import { HmrcInputs } from "./HmrcInputs.tsx";
import {
  hasBasis,
  lastDayOf,
  leaveErrors,
  leaveFieldsOf,
  leaveFormOf,
  type LeaveKind,
  partnerToSave,
} from "./leaveForm.ts";
import { autoWeeks } from "./statutoryState.ts";

interface Props {
  type: LeaveKind;
  employee: ProfileEmployee;
  /** The last save's refusal. */
  failure: Failure | null;
  onSave: (record: LeaveFields, partner?: PartnerDetails) => unknown;
  onEnded: () => void;
  onClose: () => void;
}

const PARTNER = "employeeProfile.sharedParentalPay.partnerDetails";
const PARTNER_FIELDS = ["title", "forename", "initials", "surname", "nino"] as const;
const PARTNER_ERRORS = {
  forename: "nameRequired",
  surname: "surnameRequired",
  nino: "ninoInvalid",
} as const;

/** Adoption, paternity, bereavement and neonatal care pay; shared parental pay adds the partner. */
export function StatutoryLeaveModal({ type, failure, onSave, ...props }: Props) {
  const t = useT(texts);
  const { employee, onClose } = props;
  // As the form opened: a reload of the profile must not make the untouched fields look changed.
  const [stored] = useState(employee[STAT_TYPES[type].record]);
  const [storedPartner] = useState({ ...employee.partnerDetails });
  const form = useForm(
    () => leaveFormOf(stored),
    (values) => leaveErrors(type, values, t),
  );
  const partner = useForm<PartnerDetails>(storedPartner, (values) =>
    Object.fromEntries(
      partnerProblems(values).map((field) => [
        field,
        t(`${PARTNER}.errors.${PARTNER_ERRORS[field]}`),
      ]),
    ),
  );

  // How long the other leaves are is the parents' choice.
  const fullWeeks = type === "sap" ? STAT_TYPES.sap.maxWeeks : null;
  const edits = useLeaveEdits({ form, weeksBetween: autoWeeks, fullWeeks });

  /** The last day decides how long the leave is, so it moves with the weeks. */
  function setWeeks(totalWeeks: number | null) {
    const { startDate, endDate } = form.values;
    edits.setWeeks(totalWeeks);
    if (startDate && endDate && totalWeeks) form.set("endDate", lastDayOf(startDate, totalWeeks));
  }

  const partnerChanges = (details: PartnerDetails) =>
    changedValues(partnerToSave(details), partnerToSave(storedPartner));
  // A record can lack the fields that the form shows as empty.
  const isPartnerChanged = Object.keys(partnerChanges(partner.values)).length > 0;

  const save = form.submit((values) => {
    const opening = leaveFieldsOf(type, leaveFormOf(stored));
    const record = leaveChanges(leaveFieldsOf(type, values), opening, stored);
    if (type !== "shpp") return onSave(record);
    if (partnerProblems(partner.values).length > 0) toast.error(t(`${PARTNER}.errors.checkFields`));
    return partner.submit((details) => onSave(record, partnerChanges(details)))();
  });

  return (
    <Dialog
      size="lg"
      icon={HeartPulse}
      title={t(`employeeProfile.configure.cards.${type}`)}
      description={fullName(employee)}
      onClose={onClose}
      isChanged={form.isChanged || isPartnerChanged}
      onSubmit={save}
      footer={<RecordFormFooter {...props} kind={type} canEnd={stored?.status === true} />}
    >
      {!STAT_TYPES[type].replacesSalary && <Banner>{t("statutoryMaternity.addedToPay")}</Banner>}
      <FormGrid columns={4}>
        <CustomSelect
          label={t("statutoryMaternity.status")}
          options={(["active", "passive"] as const).map((value) => ({
            value,
            label: t(`statutoryMaternity.statusOptions.${value}`),
          }))}
          {...form.field("status")}
        />
        <DateInput
          required
          label={t("statutoryMaternity.startDate")}
          hint={hasBasis(type) && stored?.status === true && t("statutoryMaternity.moreWeeks")}
          {...form.field("startDate")}
          onChange={(day) => edits.setDate("startDate", day)}
        />
        <DateInput
          label={t("statutoryMaternity.endDate")}
          {...form.field("endDate")}
          onChange={(day) => edits.setDate("endDate", day)}
        />
        <NumberInput
          required
          decimals={1}
          label={t("statutoryMaternity.totalWeeks")}
          {...form.field("totalWeeks")}
          onChange={setWeeks}
        />
      </FormGrid>
      <HmrcInputs type={type} form={form} stored={stored} onRelevantDate={edits.setRelevantDate} />
      <ShortServiceBanner
        type={type}
        record={leaveFieldsOf(type, form.values)}
        employee={employee}
      />
      {type === "shpp" && (
        <FormSection title={t(`${PARTNER}.heading`)} description={t(`${PARTNER}.description`)}>
          <FormGrid columns={3}>
            {PARTNER_FIELDS.map((name) => {
              const { value = "", onChange, error } = partner.field(name);
              const refusal =
                failure?.field === `partnerDetails.${name}` && serverErrorText(failure, t);
              return (
                <TextInput
                  key={name}
                  label={t(`${PARTNER}.fields.${name}`)}
                  value={value}
                  onChange={onChange}
                  error={error ?? refusal}
                />
              );
            })}
          </FormGrid>
        </FormSection>
      )}
    </Dialog>
  );
}
