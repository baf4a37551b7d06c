/** The company car form: its values, its check and its preview. */
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { T } from "../texts.ts";
import type { CompanyCar } from "@quorvex/contracts/employee";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { carRecordErrors } from "@quorvex/rules/benefits/carErrors";
import { carCashEquivalent } from "@quorvex/rules/benefits/cashEquivalents";
import { carFromRecord } from "@quorvex/rules/benefits/vehicleRecords";

export type CarForm = ReturnType<typeof carFormOf>;
export type CarField = keyof CarForm;

/** An error without a field is a general one. */
export interface CarError {
  field?: string;
  text: string;
}

const OLD_FUEL_CODES = new Map([
  ["B", "D"],
  ["E", "A"],
]);
/** Cars and vans are payrolled from 6 April 2027. */
const FIRST_PAYROLLED_YEAR = 2027;

/** The keys are in the order in which Tab moves. */
export function carFormOf(car: CompanyCar) {
  const number = (value: number | null | undefined): number | null => value ?? 0;
  const fuel = car.carFuelType || "A";
  return {
    status: car.status ?? true,
    carMake: car.carMake ?? "",
    carID: car.carID ?? "",
    carFirstRegd: toYmd(car.carFirstRegd) ?? "",
    // A new car's are empty, because 0 is a real value: a forgotten one would change the benefit.
    carCO2: car._id ? number(car.carCO2) : null,
    carZeroEmissionsMileage: car._id ? number(car.carZeroEmissionsMileage) : null,
    carFuelType: OLD_FUEL_CODES.get(fuel) ?? fuel,
    carPrice: number(car.carPrice),
    carPriceOfAccs: number(car.carPriceOfAccs),
    carCapitalContribution: number(car.carCapitalContribution),
    carPrivateUseContribution: number(car.carPrivateUseContribution),
    carEngineSize: car.carEngineSize ?? null,
    carCashEquiv: number(car.carCashEquiv),
    carAvailFrom: toYmd(car.carAvailFrom) ?? "",
    carAvailTo: toYmd(car.carAvailTo) ?? "",
    freeFuelProvided: toYmd(car.freeFuelProvided) ?? "",
    freeFuelCashEquiv: number(car.freeFuelCashEquiv),
    freeFuelWithdrawn: toYmd(car.freeFuelWithdrawn) ?? "",
  };
}

export function nextCarId(cars: readonly CompanyCar[]): string {
  const numbers = cars.map(({ carID = "" }) => Number(/^CAR\s*(\d+)/u.exec(carID)?.[1] ?? 0));
  return `CAR${String(Math.max(0, ...numbers) + 1).padStart(2, "0")}`;
}

export function carError(
  form: CarForm,
  otherCars: readonly CompanyCar[],
  today: Day,
  t: T,
): CarError | undefined {
  const problem = carRecordErrors(form, { today, otherCars });
  if (!problem) return undefined;
  const { code, field, reason } = problem;
  if (code === "CAR_DATES_INVALID") {
    return {
      field,
      text:
        t.find(`carBenefits.errors.CAR_DATES_${reason}`) ??
        t("carBenefits.errors.CAR_DATES_FORMAT"),
    };
  }
  if (code !== "CAR_FIELD_INVALID") return { field, text: t(`carBenefits.errors.${code}`) };
  const what = t(`carBenefits.errors.${reason === "required" ? reason : code}`);
  return { field, text: `${t.find(`carBenefits.fields.${field}`) ?? field}: ${what}` };
}

/** The rates of today's tax year, or of the first year in which vehicles are payrolled. */
export function previewRates(rates: TaxYearRates, today: Day) {
  const startYear = Math.max(FIRST_PAYROLLED_YEAR, taxYearOf(today).startYear);
  const bik = rates[taxYearFromStart(startYear).label]?.bik;
  return bik && { bik, startYear };
}

export function carPreview(car: CarForm | CompanyCar, rates: TaxYearRates, today: Day) {
  const year = previewRates(rates, today);
  if (!year || !car.carPrice || !car.carAvailFrom) return undefined;
  try {
    return {
      ...carCashEquivalent(carFromRecord(car), year.bik, year.startYear),
      startYear: year.startYear,
    };
  } catch {
    // A half-typed car has no preview.
    return undefined;
  }
}
