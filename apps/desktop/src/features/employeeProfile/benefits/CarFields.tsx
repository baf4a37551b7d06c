/*
 * Lays out the fields of a company car and reports each edit to the parent, which holds the
 * values. `common` supplies label, help and error by field name, and `bound` adds the value and
 * its handler. The finished controls are collected in one record and each is wrapped in a
 * `data-field` element. `moveFocus` relies on these wrappers to lead Tab from field to field.
 */
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid } from "@quorvex/ui/Form";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import type { ReactNode, KeyboardEvent } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { CarError, CarField, CarForm } from "./carForm.ts";

interface Props {
  car: CarForm;
  error?: CarError;
  /**
   * Gets only the field that changed, so the parent must merge it into the car.
   */
  onChange: (change: Partial<CarForm>) => void;
}

/**
 * Keeps the names of the fields whose values fit `Value`; the others turn into `never` and fall
 * out of the union. This lets `day` accept text fields only, so `day("status")` won't compile.
 */
type FieldOf<Value> = { [Name in CarField]: CarForm[Name] extends Value ? Name : never }[CarField];

/** Tab and Shift+Tab skip the help and calendar buttons, and stop at the first and the last field. */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  if (event.key !== "Tab" || !(event.target instanceof Element)) return;
  const fields = [...event.currentTarget.querySelectorAll("[data-field]")];
  const current = event.target.closest("[data-field]");
  // Outside a field the key is left to the browser.
  if (!current) return;
  // Comes before the search for the next field, so at either end Tab is swallowed. Shift+Tab on
  // the first field looks up index 0 - 1 = -1, finds nothing, and the focus stays.
  event.preventDefault();
  const next = fields[fields.indexOf(current) + (event.shiftKey ? -1 : 1)];
  // Takes the first match inside the field, which passes over plain buttons.
  const control = next?.querySelector<HTMLElement>("[role=combobox], input");
  control?.focus();
  // A browser selects an input's text when Tab reaches it; since that was prevented, it is done
  // here.
  if (control instanceof HTMLInputElement) control.select();
}

export function CarFields({ car, error, onChange }: Props) {
  const t = useT(texts);
  const common = (name: CarField) => ({
    label: t(`carBenefits.fields.${name}`),
    help: t(`carBenefits.tooltips.${name}`),
    error: error?.field === name && error.text,
  });
  // The type parameter ties the value and the handler to the same field, so a control can't report
  // a number for a text field.
  const bound = <Name extends CarField>(name: Name) => ({
    ...common(name),
    value: car[name],
    onChange: (value: CarForm[Name]) => onChange({ [name]: value }),
  });
  const day = (name: FieldOf<string>, required = false) => (
    <DateInput required={required} {...bound(name)} />
  );
  const money = (name: FieldOf<number | null>) => <MoneyInput {...bound(name)} />;

  // The order of the entries is the order on screen and of Tab, because `Object.entries` keeps it
  // for these names. The `Record` type demands an entry for each field. The status is a yes or no
  // in the form and is translated to and from the two options of its select. Both cash equivalents
  // are read-only, as the parent works them out.
  const controls: Record<CarField, ReactNode> = {
    status: (
      <CustomSelect
        {...common("status")}
        options={(["active", "inactive"] as const).map((value) => ({
          value,
          label: t(`carBenefits.status.${value}`),
        }))}
        value={car.status ? "active" : "inactive"}
        onChange={(status) => onChange({ status: status === "active" })}
      />
    ),
    carMake: <TextInput required {...bound("carMake")} />,
    carID: <TextInput required {...bound("carID")} />,
    carFirstRegd: day("carFirstRegd", true),
    carCO2: <NumberInput required decimals={0} suffix="g/km" {...bound("carCO2")} />,
    carZeroEmissionsMileage: (
      <NumberInput
        decimals={0}
        placeholder={t("carBenefits.miles")}
        suffix="mi"
        {...bound("carZeroEmissionsMileage")}
      />
    ),
    carFuelType: (
      <CustomSelect<string>
        options={(["A", "F", "D"] as const).map((value) => ({
          value,
          label: t(`carBenefits.fuelTypes.${value}`),
        }))}
        {...bound("carFuelType")}
      />
    ),
    carPrice: <MoneyInput required {...bound("carPrice")} />,
    carPriceOfAccs: money("carPriceOfAccs"),
    carCapitalContribution: money("carCapitalContribution"),
    carPrivateUseContribution: money("carPrivateUseContribution"),
    carEngineSize: <NumberInput decimals={0} suffix="cc" {...bound("carEngineSize")} />,
    carCashEquiv: <MoneyInput readOnly {...bound("carCashEquiv")} />,
    carAvailFrom: day("carAvailFrom", true),
    carAvailTo: day("carAvailTo"),
    freeFuelProvided: day("freeFuelProvided"),
    freeFuelCashEquiv: <MoneyInput readOnly {...bound("freeFuelCashEquiv")} />,
    freeFuelWithdrawn: day("freeFuelWithdrawn"),
  };

  // The key handler sits on the outer element and catches Tab as it bubbles up from the controls.
  // A control moved out of its `data-field` wrapper would drop out of this order.
  return (
    <div role="presentation" className="animate-fade-in" onKeyDown={moveFocus}>
      <FormGrid columns={4}>
        {Object.entries(controls).map(([name, control]) => (
          <div key={name} data-field={name}>
            {control}
          </div>
        ))}
      </FormGrid>
    </div>
  );
}
