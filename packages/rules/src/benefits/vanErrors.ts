/** Validation of a company van record. */
import {
  firstBroken,
  isBefore,
  isNoDay,
  isOutside,
  type RecordError,
  type RecordRule,
  vehicleDay,
  type VehicleDays,
} from "./recordErrors.ts";
import type { VanAnswers } from "./vehicleRecords.ts";

export type VanErrorCode =
  | "VANS_BAD_DATE"
  | "VANS_END_BEFORE_START"
  | "VANS_FUEL_OUTSIDE_VAN"
  | "VANS_END_DATE_REQUIRED";

interface VanFacts extends VehicleDays {
  van: VanAnswers;
}

/**
 * The literal tuple keeps the field names narrow enough to index VanAnswers, and the table below
 * builds one format rule from each.
 */
const VAN_DATES = ["availFrom", "availTo", "fuelProvided", "fuelWithdrawn"] as const;

type VanRule = RecordRule<VanFacts, VanErrorCode>;

/**
 * Format rules read the raw answer, while the order and outside rules compare converted days. A
 * null or blank date counts as absent, not malformed: a null availFrom breaks the required rule,
 * and an availTo of "" breaks the last one once status is false. An undefined status asks for no
 * end date.
 */
const VAN_RULES: readonly VanRule[] = [
  ...VAN_DATES.map((field): VanRule => [
    "VANS_BAD_DATE",
    field,
    "FORMAT",
    ({ van }) => isNoDay(van[field]),
  ]),
  ["VANS_BAD_DATE", "availFrom", "required", ({ from }) => from === null],
  ["VANS_END_BEFORE_START", "availTo", "order", ({ from, to }) => isBefore(to, from)],
  [
    "VANS_END_BEFORE_START",
    "fuelWithdrawn",
    "order",
    ({ fuelFrom, fuelTo }) => isBefore(fuelTo, fuelFrom),
  ],
  ["VANS_FUEL_OUTSIDE_VAN", "fuelProvided", "outside", (van) => isOutside(van.fuelFrom, van)],
  ["VANS_FUEL_OUTSIDE_VAN", "fuelWithdrawn", "outside", (van) => isOutside(van.fuelTo, van)],
  [
    "VANS_END_DATE_REQUIRED",
    "availTo",
    "required",
    ({ van, to }) => van.status === false && to === null,
  ],
];

/**
 * Null means that no rule is broken. A van with fuelWithdrawn but no fuelProvided passes, since
 * there is no start to compare it with.
 */
export function vanRecordErrors(van: VanAnswers): RecordError<VanErrorCode> | null {
  return firstBroken(VAN_RULES, {
    van,
    from: vehicleDay(van.availFrom),
    to: vehicleDay(van.availTo),
    fuelFrom: vehicleDay(van.fuelProvided),
    fuelTo: vehicleDay(van.fuelWithdrawn),
  });
}
