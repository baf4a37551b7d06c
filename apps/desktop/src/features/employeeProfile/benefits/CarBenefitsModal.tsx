import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { toast } from "@quorvex/ui/toast.ts";
import { useState, useRef, useEffect } from "react";
import { ukToday } from "@quorvex/rules/calendar/days";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { formatPercent } from "../../../shared/formats/numbers.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useTaxRates } from "../../../shared/taxConfig/taxConfig.ts";
import { texts } from "../texts.ts";
import type { DialogProps } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import { Car, Plus } from "lucide-react";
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
  onSaved: () => void;
}

const NEW_CAR = "new";

export function CarBenefitsModal({ employee, carId, patch, onSaved, onClose }: Props) {
  const t = useT(texts);
  const rates = useTaxRates();
  const cars = employee.benefits?.cars ?? [];
  const formOf = (id: string) =>
    carFormOf(cars.find(({ _id }) => _id === id) ?? { carID: nextCarId(cars) });
  const [selected, setSelected] = useState(
    carId ?? (cars.find(({ status }) => status) ?? cars[0])?._id ?? NEW_CAR,
  );
  const [car, setCar] = useState(() => formOf(selected));
  const [error, setError] = useState<CarError>();
  const preview = carPreview(car, rates, ukToday());
  const list = useRef<HTMLDivElement>(null);

  // Tab never leaves the fields, so the keyboard has to start outside them.
  useEffect(() => list.current?.querySelector<HTMLElement>("[aria-pressed=true]")?.focus(), []);

  const save = useAction(
    async () => {
      const problem = carError(
        car,
        cars.filter(({ _id }) => _id !== selected),
        ukToday(),
        t,
      );
      setError(problem);
      if (problem) return;
      const { data } = await employeesAPI.updateCarBenefits(employee._id, {
        carBenefits: car,
        carId: selected === NEW_CAR ? null : selected,
      });
      patch({ benefits: data });
      onSaved();
    },
    {
      onError(failure) {
        const text = serverErrorText(failure, t, t("employeeProfile.toasts.updateFailed"));
        setError({ field: failure.field, text });
        toast.error(text);
      },
    },
  );

  function select(id: string) {
    setSelected(id);
    setCar(formOf(id));
    setError(undefined);
  }

  function change(values: Partial<CarForm>) {
    setCar((current) => ({ ...current, ...values }));
    if (error?.field && error.field in values) setError(undefined);
  }

  const choice = (id: string, label: string) => (
    <Button
      key={id}
      size="sm"
      icon={id === NEW_CAR ? Plus : Car}
      aria-pressed={id === selected}
      className="aria-pressed:border-accent aria-pressed:bg-accent-soft aria-pressed:text-accent-ink"
      onClick={() => select(id)}
    >
      {label}
    </Button>
  );

  return (
    <Dialog
      size="xl"
      icon={Car}
      title={t("carBenefits.title")}
      description={fullName(employee)}
      onClose={onClose}
      onSubmit={save.attempt}
      footer={<SaveFooter />}
    >
      <div ref={list} className="flex flex-wrap gap-2">
        {cars.map(({ _id = "", carID, carMake }) => choice(_id, `${carID} · ${carMake}`))}
        {choice(NEW_CAR, t("carBenefits.newCar"))}
      </div>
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
