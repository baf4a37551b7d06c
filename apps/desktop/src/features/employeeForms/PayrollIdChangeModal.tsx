/*
 * Changes an employee's payroll ID, or settles an uncertain one first. The loaded state decides
 * which of two forms is shown: "free" and "locked" lead to a change, "maybeSent" to a confirmation
 * that the ID was not received. Both share the reason field and the submit button. Confirming
 * stores the returned state in place, so the dialog stays open and can go on to the change. A
 * successful change closes it.
 */
import type { PayrollIdChanged } from "@quorvex/contracts/api/payrollIds";
import type { PayrollIdState } from "@quorvex/contracts/payrollIds";
import { Button } from "@quorvex/ui/Button";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { FormError } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import {
  changeErrors,
  changeRefusalText,
  changeRequest,
  type IdChangeForm,
  isOutdatedBy,
  MIN_REASON,
} from "./payrollId/idChange.ts";
import { IdSituation } from "./payrollId/IdSituation.tsx";
import { texts } from "./texts.ts";

/**
 * Offered when the state names previous software. Otherwise the form stays on "change", its
 * starting mode.
 */
const MODES = ["change", "correctPrevious", "unknownPrevious"] as const;
/**
 * A null `newId` means that the user has not typed yet, and the input then shows the current ID.
 * An empty string is different: it is a field that was cleared.
 */
const UNTOUCHED: IdChangeForm = {
  newId: null,
  mode: "change",
  reason: "",
  confirmFirstMonth: false,
};
/**
 * Adds the tick that is kept outside the form, so one comparison covers both.
 */
const UNCHANGED = { ...UNTOUCHED, notReceived: false };

type Props = {
  employee: { _id: string };
  onChanged: (changed: PayrollIdChanged) => void;
  onClose: () => void;
};

type FieldsProps = { form: ReturnType<typeof useForm<IdChangeForm>>; state: PayrollIdState };

/**
 * Shows the fields for the change itself. The mode drives the rest: "unknownPrevious" makes the
 * new ID optional and can add the first-month checkbox.
 */
function ChangeFields({ form, state }: FieldsProps) {
  const t = useT(texts);
  const isUnknown = form.values.mode === "unknownPrevious";
  return (
    <>
      {state.previousSoftware && (
        <RadioGroup
          label={t("payrollId.mode")}
          options={MODES.map((mode) => ({
            value: mode,
            label: t(`payrollId.modes.${mode}.title`),
            description: t(`payrollId.modes.${mode}.text`),
          }))}
          {...form.field("mode")}
        />
      )}
      <TextInput
        label={t("payrollId.newId")}
        required={!isUnknown}
        hint={isUnknown && t("payrollId.mayBeEmpty")}
        spellCheck={false}
        {...form.field("newId")}
        value={form.values.newId ?? state.payrollId}
      />
      {isUnknown && state.firstMonth && (
        <Checkbox
          label={t("payrollId.firstMonth")}
          hint={t(`payrollId.firstMonthBasis.${state.firstMonthBasis}`, {
            day: formatDate(state.firstMonthDate),
          })}
          {...form.flag("confirmFirstMonth")}
        />
      )}
    </>
  );
}

export function PayrollIdChangeModal({ employee: { _id }, onChanged, onClose }: Props) {
  const t = useT(texts);
  const load = useLoad(async () => (await employeesAPI.getPayrollIdState(_id)).data, [_id]);
  const state = load.data;
  // Validation needs the loaded state. Until it is there no errors are reported, and the submit
  // button is disabled in the meantime.
  const form = useForm(UNTOUCHED, (values) => (state ? changeErrors(values, state, t) : {}));
  const [notReceived, setNotReceived] = useState(false);
  const [error, setError] = useState("");
  // Trimmed once for the length check and the confirmation request, so spaces do not count towards
  // the minimum.
  const reason = form.values.reason.trim();

  // Gets the state that was on screen at submit, so the request is built from what the user saw.
  const change = useAction(
    async (shown: PayrollIdState) => {
      setError("");
      const { data } = await employeesAPI.changePayrollId(_id, changeRequest(form.values, shown));
      onChanged(data);
      onClose();
    },
    {
      onError(refusal) {
        setError(changeRefusalText(refusal, t));
        // Other refusals keep the typed ID and just show the text.
        if (!isOutdatedBy(refusal)) return;
        // Drops the typed ID but keeps mode and reason, so the field falls back to the ID of the
        // reloaded state. The submit button is disabled while that state is being fetched.
        form.reset({ ...form.values, newId: null });
        load.reload();
      },
    },
  );
  // Tells the server that the uncertain ID was not received. It does not close the dialog, as the
  // user usually still has an ID to change.
  const clearUncertain = useAction(
    async () => {
      setError("");
      const body = { confirmNotReceived: true, reason } as const;
      const { data } = await employeesAPI.confirmPayrollIdNotReceived(_id, body);
      // The reason given here was for the confirmation, so the form starts empty for a change that
      // may follow.
      form.reset(UNTOUCHED);
      setNotReceived(false);
      // Replaces the state without another request. If it is now "free" or "locked", the change
      // fields appear.
      load.setData(() => data);
    },
    { onError: (refusal) => setError(serverErrorText(refusal, t, t("payrollId.clearFailed"))) },
  );

  // The current ID, typed again, is no change.
  const newId = form.values.newId === state?.payrollId ? null : form.values.newId;
  // With current ID A12, typing A13 counts as a change, and typing A12 again turns `newId` back
  // into null, so closing loses nothing.
  const isChanged = hasChanges({ ...form.values, newId, notReceived }, UNCHANGED);
  const isUncertain = state?.state === "maybeSent";
  // A state outside these two and "maybeSent" shows the situation alone, with the submit button
  // disabled.
  const isChangeable = state?.state === "free" || state?.state === "locked";
  // The confirmation does not pass through `form.submit`, so its conditions are checked here: the
  // tick and a long enough reason. For a change, the button is enabled and the field errors come
  // from the form's own validation.
  const canSubmit = isUncertain ? notReceived && reason.length >= MIN_REASON : isChangeable;
  const submitChange = form.submit(() => state && change.attempt(state));

  return (
    <Dialog
      title={t("payrollId.title")}
      description={state?.name}
      step={state?.state}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => (isUncertain ? clearUncertain.attempt() : submitChange())}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={!canSubmit || load.isFetching}>
            {t(isUncertain ? "payrollId.clear" : "payrollId.apply")}
          </Button>
        </>
      }
    >
      <FormError>{error}</FormError>
      {load.status === "loading" && <SkeletonRows rows={4} />}
      {(load.error !== null || load.status === "empty") && (
        <FailedState
          compact
          message={
            serverErrorText(load.error, t, t("payrollId.loadFailed")) || t("payrollId.loadFailed")
          }
          onRetry={load.reload}
        />
      )}
      {state && <IdSituation state={state} />}
      {state && isChangeable && <ChangeFields form={form} state={state} />}
      {isUncertain && (
        <Checkbox
          label={t("payrollId.notReceived")}
          hint={t("payrollId.notReceivedHint")}
          checked={notReceived}
          onChange={setNotReceived}
        />
      )}
      {(isChangeable || isUncertain) && (
        <TextInput
          label={t("payrollId.reason")}
          hint={t("payrollId.reasonHint")}
          required
          {...form.field("reason")}
        />
      )}
    </Dialog>
  );
}
