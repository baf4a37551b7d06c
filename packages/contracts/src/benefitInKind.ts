/** The payrolled cars, vans and medical cover of one payment, as its payroll keeps them. Amounts are pounds. */
import type { Day } from "./payPeriod.ts";

/** F diesel meeting Euro 6d, D any other diesel, A any other car. */
export type CarFuelCode = "F" | "D" | "A";

/** The days on which fuel for private use is provided; without a last day until the vehicle goes. */
export interface FuelDays {
  provided: Day;
  withdrawn: Day | null;
}

/** What the cash equivalent of a car rests on. */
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
  /** A detail differs from what the payment before reported. */
  amendment: boolean;
}

export interface PeriodAndYear {
  /** This payment's share; negative while an amount payrolled too much runs back. */
  period: number;
  ytd: number;
}

export interface BenefitGroup extends PeriodAndYear {
  annual: number;
  /** Once the year to date was above 0, the FPS reports the group until the year ends. */
  reportedInYear: boolean;
}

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
}
