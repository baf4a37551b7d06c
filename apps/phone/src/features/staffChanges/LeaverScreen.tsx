import type { ClientRequestRow } from "@quorvex/contracts/serviceRequest";
import type { Day } from "@quorvex/contracts/payPeriod";
import { LEAVING_REASONS, type LeavingReason } from "@quorvex/contracts/requestPayloads";
import { router } from "expo-router";
import { Button } from "../../components/Button";
import { Checkbox } from "../../components/Checkbox";
import { DateField } from "../../components/DateField";
import { ErrorLine } from "../../components/ErrorLine";
import { Field } from "../../components/Field";
import { FormScreen } from "../../components/FormScreen";
import { Note } from "../../components/Note";
import { SelectField } from "../../components/SelectField";
import { TextLink } from "../../components/TextLink";
import { useBackAction } from "../../hooks/useBackAction";
import { useDraft } from "../../hooks/useDraft";
import { useT } from "../../i18n/language";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { useReportedLeaving } from "../requests/requestData";
import { typed } from "../requests/requestDraft";
import { REASON_LABEL } from "../requests/requestLook";
import { useDiscardGuard } from "../requests/useDiscardGuard";
import { useSendRequest } from "../requests/useSendRequest";
import { EmployeeFormGate, type EmployeeFormProps } from "./StaffFormGate";

const FIELDS = ["employeeId", "lastWorkingDay", "reason", "finalPayNotes"];

function ReportedNote({ request }: { request: ClientRequestRow }) {
  const t = useT();
  return (
    <Note
      tone="amber"
      icon="info"
      title={t("staff.leavingReported")}
      text={t("staff.leavingReportedText")}
    >
      <TextLink
        align="flex-start"
        label={t("transfers.viewRequest")}
        onPress={() => router.push(`${PATHS.requests}/${request.id}`)}
      />
    </Note>
  );
}

function LeaverForm({ linkId, employees, openedId }: EmployeeFormProps) {
  const t = useT();
  const key = `form:${linkId}:leaver:${openedId}`;
  const sender = useSendRequest(key, FIELDS);
  const { values, set, isDirty } = useDraft(key, {
    employeeId: openedId,
    lastWorkingDay: null as Day | null,
    reason: null as LeavingReason | null,
    finalPayNotes: "",
    paymentAfterLeaving: false,
  });
  const guard = useDiscardGuard(key, isDirty, goBack);
  useBackAction(isDirty, guard.leave);
  const { employeeId, ...answers } = values;
  const reported = useReportedLeaving(linkId, employeeId);
  const payload = { ...answers, finalPayNotes: typed(answers.finalPayNotes) };
  const isComplete =
    employees.some(({ value }) => value === employeeId) && answers.lastWorkingDay && answers.reason;

  const actions = (
    <>
      <ErrorLine text={sender.formError} />
      <Button
        testID="w10.send"
        label={t("staff.send")}
        disabled={!isComplete}
        busy={sender.isBusy}
        onPress={() => sender.send({ linkId, kind: "leaver", employeeId, payload })}
      />
    </>
  );
  return (
    <FormScreen title={t("staff.leaverTitle")} onBack={guard.leave} actions={actions}>
      <SelectField
        testID="w10.employee"
        label={t("staff.employee")}
        placeholder={t("staff.chooseEmployee")}
        options={employees}
        value={employeeId}
        onChange={set("employeeId")}
        error={sender.errorAt("employeeId")}
      />
      {reported && <ReportedNote request={reported} />}
      <DateField
        testID="w10.lwd"
        label={t("staff.lastWorkingDay")}
        value={values.lastWorkingDay}
        onChange={set("lastWorkingDay")}
        error={sender.errorAt("lastWorkingDay")}
      />
      <SelectField
        testID="w10.reason"
        label={t("staff.reason")}
        placeholder={t("staff.choose")}
        options={LEAVING_REASONS.map((value) => ({ value, label: t(REASON_LABEL[value]) }))}
        value={values.reason}
        onChange={set("reason")}
        error={sender.errorAt("reason")}
      />
      {values.reason === "death" && (
        <Note tone="muted" icon="info" title={t("staff.reasonDeath")} text={t("staff.deathNote")} />
      )}
      <Field
        multiline
        testID="w10.notes"
        label={t("staff.finalPayNotes")}
        value={values.finalPayNotes}
        onChangeText={set("finalPayNotes")}
        {...sender.inputAt("finalPayNotes")}
      />
      <Checkbox
        testID="w10.payAfter"
        label={t("staff.paymentAfterLeaving")}
        value={values.paymentAfterLeaving}
        onChange={set("paymentAfterLeaving")}
      />
      {values.reason !== "death" && (
        <Note tone="muted" icon="info" title="HMRC" text={t("staff.leaverHmrc")} />
      )}
      {guard.sheet}
      {sender.sheet}
    </FormScreen>
  );
}

export function LeaverScreen() {
  const t = useT();
  return (
    <EmployeeFormGate title={t("staff.leaverTitle")}>
      {(ready) => <LeaverForm {...ready} />}
    </EmployeeFormGate>
  );
}
