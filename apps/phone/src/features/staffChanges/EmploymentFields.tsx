/** The fields that the starter form and the change form share. */
import { REQUEST_PAY_FREQUENCIES } from "@quorvex/contracts/requestPayloads";
import { Platform } from "react-native";
import { Field } from "../../components/Field";
import { SelectField } from "../../components/SelectField";
import type { Draft } from "../../hooks/useDraft";
import { useT } from "../../i18n/language";
import type { RequestSender } from "../requests/useSendRequest";
import { SegmentField } from "./Choices";
import type { EmploymentDraft } from "./staffDrafts";

export interface FieldsProps {
  /** Either form's draft, of which only the shared answers are used. */
  draft: {
    values: EmploymentDraft;
    set: Draft<EmploymentDraft>["set"];
  };
  sender: RequestSender;
}

/** The iOS decimal pad has only the region's separator, which in Turkey is the comma. */
export const NUMBER_KEYBOARD = Platform.OS === "ios" ? "numbers-and-punctuation" : "decimal-pad";

/** The answers are about someone else, so the phone's own details aren't offered. */
export const PROPER_NOUN = {
  autoCapitalize: "words",
  autoCorrect: false,
  autoComplete: "off",
} as const;

export function AddressLine({ draft, sender, line }: FieldsProps & { line: "line1" | "line2" }) {
  const t = useT();
  return (
    <Field
      {...PROPER_NOUN}
      label={t(`staff.${line}`)}
      value={draft.values[line]}
      onChangeText={draft.set(line)}
      {...sender.inputAt(`address.${line}`)}
    />
  );
}

export function UkAddressFields({ draft, sender }: FieldsProps) {
  const t = useT();
  return (
    <>
      <AddressLine draft={draft} sender={sender} line="line1" />
      <AddressLine draft={draft} sender={sender} line="line2" />
      <Field
        {...PROPER_NOUN}
        autoCapitalize="characters"
        label={t("staff.postcode")}
        value={draft.values.postcode}
        onChangeText={draft.set("postcode")}
        {...sender.inputAt("address.postcode")}
      />
    </>
  );
}

export function JobTitleField({ draft, sender }: FieldsProps) {
  const t = useT();
  return (
    <Field
      label={t("staff.jobTitle")}
      value={draft.values.jobTitle}
      onChangeText={draft.set("jobTitle")}
      {...sender.inputAt("jobTitle")}
    />
  );
}

export function PayFields({ draft, sender }: FieldsProps) {
  const t = useT();
  const amount = draft.values.payType === "salary" ? "annual" : "hourly";
  return (
    <>
      <SegmentField
        label={t("staff.payType")}
        options={[
          { key: "salary", label: t("staff.paySalary") },
          { key: "hourly", label: t("staff.payHourly") },
        ]}
        value={draft.values.payType}
        onChange={draft.set("payType")}
      />
      <Field
        label={t(`staff.${amount}`)}
        placeholder="£"
        keyboardType={NUMBER_KEYBOARD}
        value={draft.values[amount]}
        onChangeText={draft.set(amount)}
        {...sender.inputAt(`pay.${amount}`)}
      />
    </>
  );
}

export function FrequencyField({ draft, sender }: FieldsProps) {
  const t = useT();
  return (
    <SelectField
      label={t("staff.payFrequency")}
      placeholder={t("staff.choose")}
      options={REQUEST_PAY_FREQUENCIES.map((value) => ({ value, label: t(`staff.freq${value}`) }))}
      value={draft.values.payFrequency}
      onChange={draft.set("payFrequency")}
      error={sender.errorAt("payFrequency")}
    />
  );
}
