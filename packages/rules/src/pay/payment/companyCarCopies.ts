/** The company cars as a payroll copies them from the employee's record. */
import type { CompanyCar } from "@quorvex/contracts/employee";

export interface CarCopy {
  id?: string;
  make?: string;
  firstRegd?: CompanyCar["carFirstRegd"];
  co2?: number;
  zeroEmissionsMileage?: number;
  fuel?: string;
  price?: number;
  availFrom?: CompanyCar["carAvailFrom"];
  availTo?: CompanyCar["carAvailTo"];
  cashEquiv?: number;
  freeFuel: {
    provided?: CompanyCar["freeFuelProvided"];
    withdrawn?: CompanyCar["freeFuelWithdrawn"];
    cashEquiv?: number;
  };
  amendment?: true;
}

/** A car already reported to HMRC is copied with all its details only if it has been amended. */
function carCopy(car: CompanyCar): CarCopy {
  const { carID: id, carCashEquiv: cashEquiv, freeFuelCashEquiv, amendmentStatus } = car;
  if (car.willSended === true && amendmentStatus !== true) {
    return { id, cashEquiv, freeFuel: { cashEquiv: freeFuelCashEquiv } };
  }
  return {
    id,
    make: car.carMake,
    firstRegd: car.carFirstRegd,
    co2: car.carCO2,
    zeroEmissionsMileage: car.carZeroEmissionsMileage,
    fuel: car.carFuelType,
    price: car.carPrice,
    availFrom: car.carAvailFrom,
    availTo: car.carAvailTo,
    cashEquiv,
    freeFuel: {
      provided: car.freeFuelProvided,
      withdrawn: car.freeFuelWithdrawn,
      cashEquiv: freeFuelCashEquiv,
    },
    ...(amendmentStatus === true && { amendment: true }),
  };
}

export function companyCarCopies(cars: readonly CompanyCar[]): CarCopy[] {
  return cars.map(carCopy);
}
