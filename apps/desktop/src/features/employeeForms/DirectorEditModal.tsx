/*
 * Edits the National Insurance method and the appointment dates of directors, either for one
 * employee or for the directors of a company. Both cases load a list of rows; one row is selected
 * at a time and fills the form. The selection is brought in line with the loaded list during
 * render, so the form follows a first load as well as a reload. Saving sends the fields that
 * differ from the selected row and then closes. As a prompt in a pay run, the same dialog can be
 * skipped instead.
 */
import type { DirectorRow } from "@quorvex/contracts/api/employeePensions";
import { Button } from "@quorvex/ui/Button";
import { changedValues, hasChanges } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { FormError, FormGrid } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useMayLeave } from "../../shared/components/LeaveGuard.tsx";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { getDirectorSettings, updateDirectorSettings } from "../../shared/state/slices/director.ts";
import {
  directorErrors,
  type DirectorForm,
  directorFormOf,
  directorPayload,
  isAppointmentRequired,
  weekOfAppointment,
} from "./directorForm.ts";
import { stopAskingAboutDirectors } from "./directorPrompt.ts";
import { directorMethodOptions } from "./form/options.ts";
import { texts } from "./texts.ts";

type Props = {
  /** Whether `id` is one employee, or a company whose directors are listed. */
  type: "employee" | "company";
  /**
   * An employee ID or a company ID, depending on `type`. Both are dependencies of the load, so
   * changing either one fetches again.
   */
  id: string;
  /** The pay run's prompt: cancelling calls `onSkip`. */
  isOptional?: boolean;
  /**
   * Has an effect together with `isOptional`; without that flag, cancelling calls `onClose`.
   */
  onSkip?: () => void;
  /** Also called after a save. */
  onClose: () => void;
};

type FieldsProps = {
  form: ReturnType<typeof useForm<DirectorForm>>;
  /**
   * Decided by the caller from the stored director, not from the values being typed.
   */
  isDateRequired: boolean;
};

/**
 * Shows the fields of one director. The caller gives it the row's ID as key, so switching
 * directors mounts it anew and local state of the inputs does not carry over.
 */
function DirectorFields({ form, isDateRequired }: FieldsProps) {
  const t = useT(texts);
  // Recomputed from the typed values on each render, so the hint follows the appointment date.
  // Without a week there is no hint.
  const week = weekOfAppointment(form.values);
  return (
    <div className="flex animate-fade-in flex-col gap-4">
      <RadioGroup
        label={t("fields.directorCode")}
        help={t("help.directorCode")}
        required
        layout="cards"
        options={directorMethodOptions(t)}
        {...form.field("directorsNIC")}
      />
      <FormGrid>
        <DateInput
          label={t("fields.appointedOn")}
          help={t("help.appointedOn")}
          hint={week && t("directorEditModal.week", { week })}
          required={isDateRequired}
          {...form.field("appointmentDate")}
        />
        <DateInput
          label={t("fields.ceasedOn")}
          hint={t("directorEditModal.ceasedHint")}
          {...form.field("ceasedOn")}
        />
      </FormGrid>
    </div>
  );
}

export function DirectorEditModal({ type, id, isOptional, onSkip, onClose }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const load = useLoad(
    async () => (await dispatch(getDirectorSettings({ type, id })).unwrap()).data.directors,
    [type, id],
  );
  const directors = load.data ?? [];
  // Holds the row object itself, not just its ID. The comparison with the loaded list below
  // depends on that.
  const [selected, setSelected] = useState<DirectorRow>();
  const [stopAsking, setStopAsking] = useState(false);
  const mayLeave = useMayLeave();
  // The validator reads the stored director of the selected row, because the rules depend on what
  // was already on record and not on the typed values alone.
  const form = useForm(directorFormOf, (values) => directorErrors(values, selected?.director, t));
  const save = useAction(
    async (employeeId: string) => {
      // The opening values take the same route through `directorPayload` as the typed ones, so
      // both sides have the same format and a mere difference in form is not sent as a change.
      const opening = directorPayload(directorFormOf(selected?.director));
      // If just `ceasedOn` was edited, the request has the part of the payload that came from it,
      // and untouched settings are not written again.
      const director = changedValues(directorPayload(form.values), opening);
      await dispatch(updateDirectorSettings({ employeeId, director })).unwrap();
      onClose();
    },
    { onError: "inline" },
  );

  // Selection, form values and save error change together. Otherwise the form could show one
  // director's values, or an old error, under another director's name.
  function select(director: DirectorRow | undefined) {
    setSelected(director);
    form.reset(directorFormOf(director?.director));
    save.clearError();
  }
  // Finds the selected director again by ID in the latest list, and falls back to the first row if
  // nothing is selected or the row has gone.
  const current = directors.find(({ _id }) => _id === selected?._id) ?? directors[0];
  // Runs during render, and React then renders again with the new state. It compares objects:
  // reloaded rows are new objects even with the same IDs, so a reload refills the form. It settles
  // because the next render finds both equal, and an empty list gives undefined on both sides.
  if (current !== selected) select(current);
  // Compares with the stored row rather than with the empty form, so a freshly selected director
  // counts as unchanged.
  const isChanged = hasChanges(form.values, directorFormOf(current?.director));

  // Unsaved edits belong to the current director and would be lost by the reset in `select`, so
  // the user is asked first. On a refusal the selection stays as it was.
  async function choose(employeeId: string) {
    if (await mayLeave(isChanged)) select(directors.find(({ _id }) => _id === employeeId));
  }

  // Defined just in the prompt case. It also decides whether the checkbox and the skip label are
  // shown.
  const skip = isOptional ? onSkip : undefined;
  // The "do not ask again" tick takes effect here, when the prompt is skipped. It must be stored
  // before the callback, which may take the dialog away.
  function cancel() {
    if (skip && stopAsking) stopAskingAboutDirectors();
    (skip ?? onClose)();
  }

  return (
    <Dialog
      title={t("directorEditModal.title")}
      description={fullName(current)}
      step={current ? "loaded" : "loading"}
      onClose={cancel}
      isChanged={isChanged}
      onSubmit={form.submit(() => current && save.attempt(current._id))}
      footer={
        <>
          {skip && (
            <Checkbox
              label={t("directorEditModal.doNotAskAgain")}
              className="mr-auto"
              checked={stopAsking}
              onChange={setStopAsking}
            />
          )}
          <DialogCancel>{skip && t("directorEditModal.skip")}</DialogCancel>
          <Button type="submit" variant="primary" disabled={!current}>
            {t("common.save")}
          </Button>
        </>
      }
    >
      {load.status === "loading" && <SkeletonRows rows={4} />}
      {(load.status === "failed" || load.status === "empty") && (
        <FailedState
          compact
          message={
            serverErrorText(load.error, t, t("directorEditModal.errors.loadFailed")) ||
            t("directorEditModal.errors.notFound")
          }
          onRetry={load.reload}
        />
      )}
      <FormError>
        {serverErrorText(save.error, t, t("directorEditModal.errors.saveFailed"))}
      </FormError>
      {current && isOptional && <p className="text-muted">{t("directorEditModal.prompt")}</p>}
      {directors.length > 1 && (
        <CustomSelect
          label={t("directorEditModal.director")}
          options={directors.map((one) => ({ value: one._id, label: fullName(one) }))}
          value={current?._id}
          onChange={(employeeId) => void choose(employeeId)}
        />
      )}
      {current && (
        <DirectorFields
          key={current._id}
          form={form}
          isDateRequired={isAppointmentRequired(current.director)}
        />
      )}
    </Dialog>
  );
}
