/** The four steps of the starter form. */
import { STARTER_DECLARATIONS, STARTER_LOAN_PLANS } from "@quorvex/contracts/requestPayloads";
import { ukToday } from "@quorvex/rules/calendar/days";
import { useState } from "react";
import { Checkbox } from "../../components/Checkbox";
import { EmailField } from "../../components/CredentialFields";
import { DateField } from "../../components/DateField";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { useEmployer } from "../../hooks/useActiveLink";
import type { Draft } from "../../hooks/useDraft";
import type { Upload } from "../../hooks/useUpload";
import { useT } from "../../i18n/language";
import { AttachmentChips, AttachmentPickers } from "../requests/Attachments";
import type { RequestSender } from "../requests/useSendRequest";
import { Labelled, RadioField, SegmentField } from "./Choices";
import {
  AddressLine,
  FrequencyField,
  JobTitleField,
  NUMBER_KEYBOARD,
  PayFields,
  PROPER_NOUN,
  UkAddressFields,
} from "./EmploymentFields";
import type { StarterDraft } from "./staffDrafts";

interface StepProps {
  draft: Draft<StarterDraft>;
  sender: RequestSender;
  p45: Upload;
}

export function PersonStep({ draft: { values, set }, sender }: StepProps) {
  const t = useT();
  const [wasInvited] = useState(values.invitesToApp);
  return (
    <>
      {(["firstName", "lastName"] as const).map((name) => (
        <Field
          key={name}
          {...PROPER_NOUN}
          label={t(`staff.${name}`)}
          value={values[name]}
          onChangeText={set(name)}
          {...sender.inputAt(name)}
        />
      ))}
      <DateField
        kind="dob"
        label={t("staff.dateOfBirth")}
        maximumDate={ukToday()}
        value={values.dateOfBirth}
        onChange={set("dateOfBirth")}
        error={sender.errorAt("dateOfBirth")}
      />
      <SegmentField
        label={t("staff.gender")}
        options={[
          { key: "male", label: t("staff.genderMale") },
          { key: "female", label: t("staff.genderFemale") },
        ]}
        value={values.gender}
        onChange={set("gender")}
        error={sender.errorAt("gender")}
      />
      {!values.isNinoUnknown && (
        <Field
          {...PROPER_NOUN}
          autoCapitalize="characters"
          label={t("staff.nino")}
          value={values.nino}
          onChangeText={set("nino")}
          {...sender.inputAt("nino")}
        />
      )}
      <Checkbox
        label={t("staff.dontKnowNino")}
        value={values.isNinoUnknown}
        onChange={set("isNinoUnknown")}
      />
      <Checkbox
        label={t("staff.inviteToApp")}
        value={values.invitesToApp}
        onChange={set("invitesToApp")}
      />
      {values.invitesToApp && (
        <EmailField
          // eslint-disable-next-line jsx-a11y/no-autofocus -- on a small phone, the field appears below what is in view
          autoFocus={!wasInvited}
          label={t("staff.email")}
          autoComplete="off"
          value={values.email}
          onChangeText={set("email")}
          {...sender.inputAt("email")}
        />
      )}
    </>
  );
}

export function AddressStep({ draft, sender }: StepProps) {
  const t = useT();
  const { values, set } = draft;
  return (
    <>
      <Checkbox
        label={t("staff.addressAbroad")}
        value={values.addressAbroad}
        onChange={set("addressAbroad")}
      />
      {values.addressAbroad ? (
        <>
          <AddressLine draft={draft} sender={sender} line="line1" />
          <AddressLine draft={draft} sender={sender} line="line2" />
          <Field
            {...PROPER_NOUN}
            label={t("staff.foreignCountry")}
            value={values.foreignCountry}
            onChangeText={set("foreignCountry")}
            {...sender.inputAt("address.foreignCountry")}
          />
        </>
      ) : (
        <UkAddressFields draft={draft} sender={sender} />
      )}
    </>
  );
}

export function JobStep({ draft, sender }: StepProps) {
  const t = useT();
  const { values, set } = draft;
  return (
    <>
      {(["startDate", "firstPayDate"] as const).map((name) => (
        <DateField
          key={name}
          label={t(`staff.${name}`)}
          value={values[name]}
          onChange={set(name)}
          error={sender.errorAt(name)}
        />
      ))}
      <JobTitleField draft={draft} sender={sender} />
      <PayFields draft={draft} sender={sender} />
      {values.payType === "hourly" && (
        <Field
          label={t("staff.hoursPerWeek")}
          keyboardType={NUMBER_KEYBOARD}
          value={values.hoursPerWeek}
          onChangeText={set("hoursPerWeek")}
          {...sender.inputAt("pay.hoursPerWeek")}
        />
      )}
      <FrequencyField draft={draft} sender={sender} />
      <Checkbox
        label={t("staff.isDirector")}
        value={values.isDirector}
        onChange={set("isDirector")}
      />
    </>
  );
}

function P45Upload({ p45, sender }: StepProps) {
  const t = useT();
  const { canUpload } = useEmployer();
  // The service reports a missing P45 as a missing declaration.
  const isMissing = Boolean(sender.errorAt("starterDeclaration")) && !p45.full;
  return (
    <Labelled label={t("staff.uploadP45")} error={isMissing ? t("staff.p45Missing") : undefined}>
      {!canUpload && <Footnote>{t("staff.p45NoUpload")}</Footnote>}
      {canUpload && p45.items.length === 0 && <AttachmentPickers upload={p45} />}
      <AttachmentChips upload={p45} />
    </Labelled>
  );
}

export function TaxStep(props: StepProps) {
  const { draft, sender } = props;
  const { values, set } = draft;
  const t = useT();
  return (
    <>
      <SegmentField
        label={t("staff.hasP45")}
        options={[
          { key: "yes", label: t("staff.sumYes") },
          { key: "no", label: t("staff.sumNo") },
        ]}
        value={values.hasP45 ? "yes" : "no"}
        onChange={(answer) => set("hasP45")(answer === "yes")}
      />
      {values.hasP45 ? (
        <P45Upload {...props} />
      ) : (
        <RadioField
          label={t("staff.starterDeclaration")}
          options={STARTER_DECLARATIONS.map((key) => ({ key, label: t(`staff.decl${key}`) }))}
          value={values.starterDeclaration}
          onChange={set("starterDeclaration")}
          error={sender.errorAt("starterDeclaration")}
        />
      )}
      <Checkbox
        label={t("staff.studentLoan")}
        value={values.hasStudentLoan}
        onChange={set("hasStudentLoan")}
      />
      {values.hasStudentLoan && (
        <SegmentField
          label={t("staff.studentLoanPlan")}
          options={STARTER_LOAN_PLANS.map((plan) => ({
            key: String(plan),
            label: t(`staff.plan${plan}`),
          }))}
          value={String(values.plan)}
          onChange={(key) =>
            set("plan")(STARTER_LOAN_PLANS.find((plan) => String(plan) === key) ?? null)
          }
          error={sender.errorAt("studentLoan.plan")}
        />
      )}
      <Checkbox
        label={t("staff.postgradLoan")}
        value={values.postgradLoan}
        onChange={set("postgradLoan")}
      />
      <Field
        multiline
        label={t("staff.notes")}
        value={values.notes}
        onChangeText={set("notes")}
        {...sender.inputAt("notes")}
      />
      <Footnote>{t("staff.starterHmrc")}</Footnote>
    </>
  );
}
