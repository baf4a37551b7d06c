/** The company cars on an employee's record: one is added or changed at a time, and none is ever removed. */
import type { CarInput, vehiclesApi } from "@quorvex/contracts/api/vehicles";
import type { CompanyCar } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import { vehicleRefusal } from "@quorvex/rules/benefits/recordRefusals";
import { recordDay } from "@quorvex/rules/benefits/benefitYear";
import { type CarErrorCode, carRecordErrors } from "@quorvex/rules/benefits/carErrors";
import type { RecordError } from "@quorvex/rules/benefits/recordErrors";
import { type CarAnswers, normaliseCarId } from "@quorvex/rules/benefits/vehicleRecords";
import { isBlank } from "@quorvex/rules/employment/starterAnswers";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { numberIn } from "@quorvex/rules/money/typedAmounts";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { _empAudit } from "../employees/employeeAudit.ts";
import { ensureEmployeeScope } from "../employees/employeeScope.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../employees/saveEmployee.ts";
import { clock } from "../../platform/clock.ts";
import { INVALID_ID } from "../../platform/requests/answers.ts";
import { Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { isMalformedId, isSameId } from "../../platform/database/recordId.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../platform/requests/routes.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { recordRefused } from "./recordRefused.ts";

const BAD_INPUT: Refusal = {
  code: "CAR_BAD_INPUT",
  tr: "carBenefits gerekli",
  en: "carBenefits is required",
};

const TEXTS = {
  noEmployee: "Aktif çalışan bulunamadı / Active employee not found",
  noCompany: "Çalışanın bağlı olduğu aktif şirket bulunamadı / Active company not found",
  noAccess: "Bu çalışanın araç bilgilerini güncelleme yetkiniz yok / No access to this employee",
};

/** The fields that a request may change: complete by its type. */
const EDITABLE: Record<keyof CarInput, true> = {
  status: true,
  carID: true,
  carMake: true,
  carFirstRegd: true,
  carCO2: true,
  carZeroEmissionsMileage: true,
  carFuelType: true,
  carPrice: true,
  carPriceOfAccs: true,
  carCapitalContribution: true,
  carPrivateUseContribution: true,
  carEngineSize: true,
  carAvailFrom: true,
  carAvailTo: true,
  freeFuelProvided: true,
  freeFuelWithdrawn: true,
};
/**
 * The keys double as the runtime list of what a request may change. The map above is complete by
 * its type, so a field that CarInput gains doesn't compile until it has an entry there, and a
 * field without one is never copied from a request.
 */
const CAR_FIELDS = Object.keys(EDITABLE) as readonly (keyof CarInput)[];

type CarFields = Pick<CompanyCar, keyof CarInput>;

/**
 * Lays the sent fields over the stored car. Later spreads win, so the order default, stored, sent
 * matters. The filter drops only undefined: an omitted field keeps its stored value, while an
 * empty text replaces it. With a stored carCO2 of 120, sending { carCO2: "" } gives an empty
 * carCO2, which validation then sees.
 */
function editedCar(stored: CompanyCar | undefined, sent: Answers): CarAnswers {
  const given = CAR_FIELDS.filter((field) => sent[field] !== undefined);
  return {
    status: true,
    ...stored,
    ...Object.fromEntries(given.map((name) => [name, sent[name]])),
  };
}

/** `car` must already be validated. */
function storedForm(car: CarAnswers): CarFields {
  // Any status but a literal false is stored as true. A blank engine size stays undefined, so that
  // it isn't mistaken for a size of 0; the other amounts go through numberIn even if omitted,
  // which is how a missing carPriceOfAccs becomes 0.
  return {
    status: car.status !== false,
    carID: normaliseCarId(car.carID),
    carMake: textOf(car.carMake).trim(),
    carFirstRegd: recordDay(car.carFirstRegd),
    carCO2: numberIn(car.carCO2),
    carZeroEmissionsMileage: numberIn(car.carZeroEmissionsMileage),
    carFuelType: textOf(car.carFuelType).toUpperCase(),
    carPrice: numberIn(car.carPrice),
    carPriceOfAccs: numberIn(car.carPriceOfAccs),
    carCapitalContribution: numberIn(car.carCapitalContribution),
    carPrivateUseContribution: numberIn(car.carPrivateUseContribution),
    carEngineSize: isBlank(car.carEngineSize) ? undefined : numberIn(car.carEngineSize),
    carAvailFrom: recordDay(car.carAvailFrom),
    carAvailTo: recordDay(car.carAvailTo),
    freeFuelProvided: recordDay(car.freeFuelProvided),
    freeFuelWithdrawn: recordDay(car.freeFuelWithdrawn),
  } satisfies Record<keyof CarInput, unknown>;
}

/**
 * Either the fields that putCar may store or the error that stopped them; `ok` has to be tested
 * before either can be read.
 */
type CarChange = { ok: true; fields: CarFields } | { ok: false; error: RecordError<CarErrorCode> };

/** Validates the edited car at the index, or a new car if there is none. */
function judgedCar(cars: readonly CompanyCar[], index: number, sent: Answers): CarChange {
  // For a new car the index is -1: cars[-1] is undefined, so the edit starts from the defaults,
  // and no place equals -1, so all stored cars count as others. An existing car is left out of
  // otherCars, since its own carID would otherwise look like a duplicate.
  const car = editedCar(cars[index], sent);
  const otherCars = cars.filter((_car, place) => place !== index);
  const error = carRecordErrors(car, { today: clock.today(), otherCars });
  return error ? { ok: false, error } : { ok: true, fields: storedForm(car) };
}

/** Merges the fields into the stored car, so that its legacy fields are kept. */
function putCar(employee: EmployeeRecord, index: number, fields: CarFields): void {
  // Works on the live record and not on a plain copy, because the later save writes what changed
  // here.
  const cars = employee.benefits?.cars;
  const stored = cars?.[index];
  // Both flags start as false on a new car. On an update they aren't assigned at all, so a stored
  // willSended of true stays true.
  const added = { ...fields, willSended: false, amendmentStatus: false };
  if (stored) Object.assign(stored, fields);
  else if (cars) cars.push(added);
  else employee.set("benefits", { cars: [added] });
}

/**
 * One attempt at the request, which untilUnchanged can run again. Each attempt reads the employee
 * afresh, so the cars are judged as they are stored by then. The record is touched only after
 * every refusal has been ruled out.
 */
async function answerCar(
  req: RouteRequest<typeof vehiclesApi.saveCar>,
  res: RouteResponse<typeof vehiclesApi.saveCar>,
): Promise<unknown> {
  const scope = await ensureEmployeeScope(req, TEXTS);
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const { carBenefits: sent, carId } = req.body;
  if (isMalformedId(carId)) return refused(400, INVALID_ID);
  // typeof gives "object" for null and for arrays too, so both need their own test.
  if (typeof sent !== "object" || sent === null || Array.isArray(sent)) {
    return refused(400, BAD_INPUT);
  }
  // The index found in this plain copy is used again on the record itself in putCar, so the list
  // must keep its order in between.
  const cars = employee.toObject().benefits?.cars ?? [];
  const index = cars.findIndex(({ _id }) => isSameId(_id, carId));
  // An id that matches no car has to stop here: further down, an index of -1 means adding a car.
  if (carId && index === -1) {
    return refusedInWords(404, "Güncellenecek araç bulunamadı / Car not found");
  }
  const change = judgedCar(cars, index, answersIn(sent));
  if (!change.ok) return recordRefused(vehicleRefusal(change.error));
  putCar(employee, index, change.fields);
  // An attempt that didn't save leaves here, before the audit log and the answer, so neither
  // reports a change that wasn't stored.
  if (!(await saveIfUnchanged(employee))) return CHANGED;

  // Read again after the save, so that the log and the answer show the whole stored list, with the
  // _id of an added car.
  const saved = employee.toObject().benefits?.cars;
  const meta = { carBenefits: saved, op: carId ? "update" : "create" };
  await _empAudit({ req, action: "employee.car-benefits.updated", employee, company, meta });
  const message = carId ? "Araç güncellendi / Car updated" : "Yeni araç eklendi / Car added";
  return res.json({ success: true, message, data: { cars: saved } });
}

export const updateCarBenefits = routeHandler<typeof vehiclesApi.saveCar>(
  "employeeController updateCarBenefits",
  (req, res) => untilUnchanged(() => answerCar(req, res)),
);
