/** The Benefits group of a payment, which the FPS has from 2027-28. */
import type { FpsPayment } from "@quorvex/contracts/fps";
import { element, optionalText, textElement } from "../govtalk/xml.ts";
import { amount, requiredAmount } from "./xmlValues.ts";

type Benefits = NonNullable<FpsPayment["benefits"]>;
type Cars = NonNullable<Benefits["cars"]>;
type Car = Cars["list"][number];

function freeFuelXml(fuel: Car["freeFuel"]): string {
  if (!fuel) return "";
  return element(
    "FreeFuel",
    textElement("Provided", fuel.provided) +
      requiredAmount("CashEquiv", fuel.cashEquiv) +
      optionalText("Withdrawn", fuel.withdrawn),
  );
}

function carXml(car: Car): string {
  return element(
    "Car",
    textElement("Make", car.make) +
      optionalText("FirstRegd", car.firstRegd) +
      textElement("CO2", car.co2) +
      optionalText("ZeroEmissionsMileage", car.zeroEmissionsMileage) +
      textElement("Fuel", car.fuel) +
      optionalText("ID", car.id) +
      textElement("Amendment", car.amendment === "yes" ? "yes" : "no") +
      requiredAmount("Price", car.price) +
      amount("PriceOfAccs", car.priceOfAccs) +
      amount("CapContribn", car.capContribn) +
      amount("PrivUseContribn", car.privUseContribn) +
      textElement("AvailFrom", car.availFrom) +
      requiredAmount("CashEquiv", car.cashEquiv) +
      optionalText("AvailTo", car.availTo) +
      optionalText("EngineSize", car.engineSize) +
      freeFuelXml(car.freeFuel),
  );
}

function vehicleAmountsXml(vehicles: Omit<Cars, "list">): string {
  return (
    amount("CashEquiv", vehicles.cashEquiv) +
    requiredAmount("CashEquivYTD", vehicles.cashEquivYTD) +
    amount("CashEquivFuel", vehicles.cashEquivFuel) +
    amount("CashEquivFuelYTD", vehicles.cashEquivFuelYTD)
  );
}

function medicalXml(medical: NonNullable<Benefits["privateMedical"]>): string {
  return element(
    "PrivateMedical",
    amount("CostToEmployer", medical.costToEmployer) +
      amount("CashEquiv", medical.cashEquiv) +
      requiredAmount("CashEquivYTD", medical.cashEquivYTD),
  );
}

function withYearToDate(name: string, total: Benefits["other"]): string {
  return total ? amount(name, total.period) + requiredAmount(`${name}YTD`, total.ytd) : "";
}

export function buildBenefitsV2(benefits: Benefits | null | undefined): string {
  if (!benefits) return "";
  const { cars, vans, privateMedical, other, class1A } = benefits;
  return element(
    "Benefits",
    (cars ? element("Cars", cars.list.map(carXml).join("") + vehicleAmountsXml(cars)) : "") +
      (vans ? element("Vans", vehicleAmountsXml(vans)) : "") +
      (privateMedical ? medicalXml(privateMedical) : "") +
      withYearToDate("OtherNonMandatedPBiKs", other) +
      withYearToDate("Class1ANICs", class1A),
  );
}
