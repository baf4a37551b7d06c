/** The payrolled cars, vans and medical cover of one payment, as its payroll keeps them. Amounts are pounds. */
import type { Day } from "./payPeriod.ts";

/** F diesel meeting Euro 6d, D any other diesel, A any other car. */
export type CarFuelCode = "F" | "D" | "A";

/** The days on which fuel for private use is provided. Without a last day, fuel lasts as long as the vehicle. */
export interface FuelDays {
  provided: Day;
  withdrawn: Day | null;
}

/** The inputs to a car's cash equivalent. */
export interface CarDetails {
  id: string;
  make: string;
  firstRegd: Day | null;
  /** Grams a kilometre. */
  co2: number;
  /** Miles. */
  zeroEmissionsMileage: number;
  fuel: CarFuelCode;
  price: number;
  accessories: number;
  capitalContribution: number;
  privateUseContribution: number;
  /** Cubic centimetres. */
  engineSize: number | null;
  availFrom: Day | null;
  availTo: Day | null;
  freeFuel: FuelDays | null;
}

/** Yearly values; the cash equivalents are whole pounds. */
export interface CarValue {
  percent: number;
  /** List price and accessories less the employee's capital contribution. */
  priceForBenefit: number;
  /** Days available in the tax year. */
  days: number;
  cashEquiv: number;
  fuelCashEquiv: number;
}

export interface PayrolledCar extends CarDetails, CarValue {
  /** True if a detail differs from what the previous payment reported. */
  amendment: boolean;
}

export interface PeriodAndYear {
  /** This payment's share. Negative while an over-payrolled amount is being given back. */
  period: number;
  ytd: number;
}

export interface BenefitGroup extends PeriodAndYear {
  annual: number;
  /** Once the year to date was above 0, the FPS reports the group until the year ends. */
  reportedInYear: boolean;
}

export type BikGroup = "cars" | "carFuel" | "vans" | "vanFuel" | "medical";

export type OpeningBik = Record<BikGroup | "other" | "total" | "class1A", number>;

export interface BikSummary {
  taxYearStart: number;
  cars: BenefitGroup & { list: PayrolledCar[] };
  carFuel: BenefitGroup;
  vans: BenefitGroup & { count: number };
  vanFuel: BenefitGroup;
  medical: BenefitGroup & { costToEmployer: number };
  /** Every other payrolled benefit that isn't cash, vouchers among them. */
  other: PeriodAndYear & { vouchers: number; reportedInYear: boolean };
  carsVansPeriod: number;
  /** What these benefits add to the taxable pay of the payment. */
  taxablePeriod: number;
  total: PeriodAndYear;
  /** The employer's contributions on all payrolled benefits. */
  class1A: PeriodAndYear;
  /** What the totals to date began with, if previous software taxed benefits earlier in the tax year. */
  opening?: OpeningBik;
}
