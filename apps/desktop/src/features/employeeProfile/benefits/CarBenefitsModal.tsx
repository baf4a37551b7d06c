/*
 * Edits an employee's company cars one at a time, with a radio row to switch between them or start
 * a new one. `selected` names the car and `car` holds its form values; both must change together,
 * or edits would be saved to the wrong car. The benefit preview is worked out again from the form
 * on each render. Saving checks the form, sends it, patches the profile with the answer and then
 * calls `onSaved`.
 */
import { Banner } from "@quorvex/ui/Banner";
import { changedValues, hasChanges, valuesHeldBy } from "@quorvex/ui/changedValues.ts";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { ukToday } from "@quorvex/rules/calendar/days";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useMayLeave } from "../../../shared/components/LeaveGuard.tsx";
import { formatMoney } from "../../../shared/formats/money.ts";
import { formatPercent } from "../../../shared/formats/numbers.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useTaxRates } from "../../../shared/taxConfig/taxConfig.ts";
import { texts } from "../texts.ts";
import type { DialogProps } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import { Car } from "lucide-react";
import { CarFields } from "./CarFields.tsx";
import {
  type CarError,
  carError,
  type CarForm,
  carFormOf,
  carPreview,
  nextCarId,
} from "./carForm.ts";

interface Props extends DialogProps {
  /** The car to show first; by default the first active one. */
  carId?: string;
  /**
   * Called after a successful save in place of `onClose`, so the owner has to take the dialog
   * away.
   */
  onSaved: () => void;
}

/**
 * Takes the place of an id in the radio row. No car is found under it, so `formOf` gives a form
 * with the next car ID, and saving treats the car as new.
 */
const NEW_CAR = "new";

export function CarBenefitsModal({ employee, carId, patch, onSaved, onClose }: Props) {
  const t = useT(texts);
  const rates = useTaxRates();
  // Keeps the cars as they were on opening. A later change to `employee` doesn't alter the list
  // under a half-filled form.
  const [cars] = useState(employee.benefits?.cars ?? []);
  const formOf = (id: string) =>
    carFormOf(cars.find(({ _id }) => _id === id) ?? { carID: nextCarId(cars) });
  // The order is the given car, the first active one, the first of all, then a new one. With an
  // inactive car followed by an active one and no `carId`, the second is shown.
  const [selected, setSelected] = useState(
    carId ?? (cars.find(({ status }) => status) ?? cars[0])?._id ?? NEW_CAR,
  );
  const [car, setCar] = useState(() => formOf(selected));
  const [error, setError] = useState<CarError>();
  const preview = carPreview(car, rates, ukToday());
  // Compares with a form built afresh from the selected car, so typing a value back to what it was
  // counts as no change.
  const isChanged = hasChanges(car, formOf(selected));
  const mayLeave = useMayLeave();

  const save = useAction(
    async () => {
      // The selected car is left out of the list, so that it isn't checked against its own stored
      // copy.
      const problem = carError(
        car,
        cars.filter(({ _id }) => _id !== selected),
        ukToday(),
        t,
      );
      // Set even when there is no problem, which clears the message of an earlier attempt.
      setError(problem);
      if (problem) return;
      const stored = cars.find(({ _id }) => _id === selected);
      // A stored car sends only its changes under its id; a new one sends the whole form with a
      // null id.
      const { data } = await employeesAPI.updateCarBenefits(employee._id, {
        carBenefits: stored ? changedValues(car, valuesHeldBy(stored, carFormOf(stored))) : car,
        carId: stored?._id ?? null,
      });
      patch({ benefits: data });
      onSaved();
    },
    {
      onError(failure) {
        // The toast always appears. If the failure names a field of the form, the text is also
        // shown at that field, otherwise above the fields.
        const text = serverErrorText(failure, t, t("employeeProfile.toasts.updateFailed"));
        setError({ field: failure.field, text });
        toast.error(text);
      },
    },
  );

  async function select(id: string) {
    // Waits for the answer before touching anything, so a refusal leaves the old car selected with
    // its edits.
    if (!(await mayLeave(isChanged))) return;
    setSelected(id);
    setCar(formOf(id));
    setError(undefined);
  }

  function change(values: Partial<CarForm>) {
    // Builds on the current state and not on the rendered `car`, so two changes in quick
    // succession are both kept.
    setCar((current) => ({ ...current, ...values }));
    // Only a change to the faulty field clears its message. One without a field stays until the
    // next save or a switch of car.
    if (error?.field && error.field in values) setError(undefined);
  }

  // `key` gives the fields a fresh start on each switch, so nothing they hold themselves carries
  // over to the next car. The two cash values of the preview are laid over `car` for display only
  // and never enter the state. A start year of 2025 is titled "2025-26".
  return (
    <Dialog
      size="xl"
      icon={Car}
      title={t("carBenefits.title")}
      description={fullName(employee)}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={save.attempt}
      footer={<SaveFooter />}
    >
      {/* The first field gets the focus. That must be this list, because Tab never leaves the car's fields. */}
      <RadioGroup
        hideLabel
        layout="row"
        label={t("carBenefits.title")}
        options={[
          ...cars.map(({ _id = "", carID, carMake }) => ({
            value: _id,
            label: `${carID} · ${carMake}`,
          })),
          { value: NEW_CAR, label: t("carBenefits.newCar") },
        ]}
        value={selected}
        onChange={(id) => void select(id)}
      />
      <FormError>{error && !(error.field && error.field in car) && error.text}</FormError>
      <CarFields
        key={selected}
        car={
          preview
            ? { ...car, carCashEquiv: preview.cashEquiv, freeFuelCashEquiv: preview.fuelCashEquiv }
            : car
        }
        error={error}
        onChange={change}
      />
      {preview && (
        <Banner
          tone="info"
          title={t("carBenefits.preview.title", {
            year: `${preview.startYear}-${(preview.startYear + 1) % 100}`,
          })}
        >
          {t("carBenefits.preview.text", {
            percent: formatPercent(preview.percent),
            price: formatMoney(preview.priceForBenefit),
            days: preview.days,
            car: formatMoney(preview.cashEquiv),
            fuel: formatMoney(preview.fuelCashEquiv),
          })}
        </Banner>
      )}
    </Dialog>
  );
}
