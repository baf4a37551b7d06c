import { Fragment } from "react";
import { Button } from "../../components/Button";
import { Checkbox } from "../../components/Checkbox";
import { DateField } from "../../components/DateField";
import { ErrorLine } from "../../components/ErrorLine";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { FormScreen } from "../../components/FormScreen";
import { SectionLabel } from "../../components/SectionLabel";
import { SelectField } from "../../components/SelectField";
import { Column } from "../../components/Stack";
import { useBackAction } from "../../hooks/useBackAction";
import { useDraft } from "../../hooks/useDraft";
import { useKept } from "../../hooks/useKept";
import { useT } from "../../i18n/language";
import { goBack } from "../../lib/navigation";
import { useDiscardGuard } from "../requests/useDiscardGuard";
import { useSendRequest } from "../requests/useSendRequest";
import {
  type FieldsProps,
  FrequencyField,
  JobTitleField,
  PayFields,
  PROPER_NOUN,
  UkAddressFields,
} from "./EmploymentFields";
import { type Change, changePayload, EMPTY_CHANGE, UK_ADDRESS_FIELDS } from "./staffDrafts";
import { EmployeeFormGate, type EmployeeFormProps } from "./StaffFormGate";

function NameFields({ draft: { values, set }, sender }: FieldsProps) {
  const t = useT();
  return (
    <>
      <Field
        {...PROPER_NOUN}
        label={t("staff.firstNameLabel")}
        value={values.firstName}
        onChangeText={set("firstName")}
        {...sender.inputAt(sender.errorAt("name") ? "name" : "name.first")}
      />
      <Field
        {...PROPER_NOUN}
        label={t("staff.lastName")}
        value={values.lastName}
        onChangeText={set("lastName")}
        {...sender.inputAt("name.last")}
      />
    </>
  );
}

const CHANGES = [
  { change: "pay", label: "staff.changePay", Fields: PayFields },
  { change: "jobTitle", label: "staff.changeJobTitle", Fields: JobTitleField },
  { change: "payFrequency", label: "staff.changePayFrequency", Fields: FrequencyField },
  { change: "address", label: "staff.changeAddress", Fields: UkAddressFields },
  { change: "name", label: "staff.changeName", Fields: NameFields },
] as const;

const FIELDS = [
  "employeeId",
  "pay.annual",
  "pay.hourly",
  "jobTitle",
  "payFrequency",
  ...UK_ADDRESS_FIELDS,
  "name",
  "name.first",
  "name.last",
  "effectiveDate",
  "note",
];

function ChangeForm({ linkId, employees, openedId }: EmployeeFormProps) {
  const t = useT();
  const key = `form:${linkId}:change:${openedId}`;
  const sender = useSendRequest(key, FIELDS);
  const [employeeId, setEmployeeId] = useKept(`${key}:employee`, openedId);
  const draft = useDraft(key, EMPTY_CHANGE);
  const { values, set } = draft;
  const { ticked } = values;
  const isStarted = draft.isDirty || employeeId !== openedId;
  const guard = useDiscardGuard(key, isStarted, goBack);
  useBackAction(isStarted, guard.leave);
  const tick = (change: Change, isTicked: boolean): void =>
    set("ticked")(isTicked ? [...ticked, change] : ticked.filter((other) => other !== change));

  const actions = (
    <>
      {/* The employee's field is at the top of a long form, out of sight from here. */}
      <ErrorLine
        text={sender.errorAt("employeeId") ? t("staff.chooseEmployee") : sender.formError}
      />
      <Button
        label={t("staff.send")}
        disabled={ticked.length === 0 || !values.effectiveDate}
        busy={sender.isBusy}
        onPress={() =>
          sender.send({ linkId, kind: "change", employeeId, payload: changePayload(values) })
        }
      />
    </>
  );
  return (
    <FormScreen title={t("staff.changeTitle")} onBack={guard.leave} actions={actions}>
      <SelectField
        label={t("staff.employee")}
        placeholder={t("staff.chooseEmployee")}
        options={employees}
        value={employeeId}
        onChange={(id) => setEmployeeId(() => id)}
        error={sender.errorAt("employeeId")}
      />
      <SectionLabel>{t("staff.chooseChanges")}</SectionLabel>
      <Column gap={4}>
        {CHANGES.map(({ change, label, Fields }) => (
          <Fragment key={change}>
            <Checkbox
              label={t(label)}
              value={ticked.includes(change)}
              onChange={(isTicked) => tick(change, isTicked)}
            />
            {ticked.includes(change) && (
              <Column gap={12}>
                <Fields draft={draft} sender={sender} />
              </Column>
            )}
          </Fragment>
        ))}
      </Column>
      {ticked.length === 0 && <Footnote>{t("staff.nothingSelected")}</Footnote>}
      <DateField
        label={t("staff.effectiveDate")}
        value={values.effectiveDate}
        onChange={set("effectiveDate")}
        error={sender.errorAt("effectiveDate")}
      />
      <Field
        multiline
        label={t("staff.changeNote")}
        value={values.note}
        onChangeText={set("note")}
        {...sender.inputAt("note")}
      />
      {guard.sheet}
      {sender.sheet}
    </FormScreen>
  );
}

export function ChangeScreen() {
  const t = useT();
  return (
    <EmployeeFormGate title={t("staff.changeTitle")}>
      {(ready) => <ChangeForm {...ready} />}
    </EmployeeFormGate>
  );
}
