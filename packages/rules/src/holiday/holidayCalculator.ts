/**
 * Plain holiday formulas for the calculator on the tools page (Working Time Regulations 1998 as they stand since
 * 1 April 2024). Pay runs don't use them: they take rolled-up pay at exactly 12.07 % and work in whole pence.
 */

const WEEKS_A_YEAR = 52;
const STATUTORY_WEEKS = 5.6;

/** Holiday as a percentage of the weeks worked. */
function accrualPercentage(holidayWeeks: number): number {
  return (holidayWeeks / (WEEKS_A_YEAR - holidayWeeks)) * 100;
}

function toTwoDecimals(value: number): number {
  return Math.round(value * 100) / 100;
}

/** Whole hours of holiday for the hours worked. */
export function calculateHolidayAccrual(
  hoursWorked: number,
  holidayWeeks = STATUTORY_WEEKS,
): number {
  return Math.round((hoursWorked / 100) * accrualPercentage(holidayWeeks));
}

export function calculateRolledUpHolidayPay(
  totalPay: number,
  holidayWeeks = STATUTORY_WEEKS,
): number {
  return toTwoDecimals((totalPay / 100) * accrualPercentage(holidayWeeks));
}

/** The average of the weeks that were paid, however many they are. */
export function calculate52WeekHolidayPay(weeklyPay: readonly (number | null)[]): number {
  const paid = weeklyPay.map((pay) => pay ?? 0).filter((pay) => pay > 0);
  const total = paid.reduce((sum, pay) => sum + pay, 0);
  return paid.length > 0 ? toTwoDecimals(total / paid.length) : 0;
}

/** In the unit of the full year's entitlement, days or hours. */
export function calculateProRatedHoliday(
  fullEntitlement: number,
  daysEmployed: number,
  daysInYear = 365,
): number {
  return toTwoDecimals((fullEntitlement * daysEmployed) / daysInYear);
}

export function calculatePaymentInLieu(
  hoursAccrued: number,
  hoursTaken: number,
  hourlyRate: number,
): number {
  return toTwoDecimals(Math.max(0, hoursAccrued - hoursTaken) * hourlyRate);
}

export type WorkerType = "irregular_hours" | "part_year" | "regular";

export function determineWorkerType(
  contractType: "fixed" | "variable" | "seasonal",
  worksFullYear: boolean,
): WorkerType {
  if (contractType === "variable") return "irregular_hours";
  return worksFullYear ? "regular" : "part_year";
}

export interface HolidayPayInput {
  workerType?: WorkerType;
  hoursWorked?: number;
  totalPay?: number;
  weeklyPayHistory?: readonly (number | null)[];
  totalHolidayWeeks?: number;
  useRolledUp?: boolean;
}

export interface HolidayPayResult {
  workerType: WorkerType;
  /** Two decimals. */
  holidayAccrualPercentage: string;
  hoursAccrued?: number;
  rolledUpPay?: number;
  weeklyHolidayPay?: number;
}

export function calculateHolidayPay({
  workerType = "regular",
  hoursWorked = 0,
  totalPay = 0,
  weeklyPayHistory = [],
  totalHolidayWeeks = STATUTORY_WEEKS,
  useRolledUp = false,
}: HolidayPayInput): HolidayPayResult {
  const buildsUpByHours = workerType !== "regular";
  const isRolledUp = buildsUpByHours && useRolledUp && totalPay > 0;
  return {
    workerType,
    holidayAccrualPercentage: accrualPercentage(totalHolidayWeeks).toFixed(2),
    ...(buildsUpByHours && {
      hoursAccrued: calculateHolidayAccrual(hoursWorked, totalHolidayWeeks),
    }),
    ...(isRolledUp && { rolledUpPay: calculateRolledUpHolidayPay(totalPay, totalHolidayWeeks) }),
    ...(!isRolledUp &&
      weeklyPayHistory.length > 0 && {
        weeklyHolidayPay: calculate52WeekHolidayPay(weeklyPayHistory),
      }),
  };
}

type Print = (line: string) => void;

/** The worked examples show how a formula is used; they print it and give its result. */
export function exampleMonthlyAccrual(print: Print): number {
  const hours = calculateHolidayAccrual(68);
  print(`68 hours worked accrue ${hours} hours of holiday`);
  return hours;
}

export function exampleRolledUpPay(print: Print): number {
  const pay = calculateRolledUpHolidayPay(364.7);
  print(`£364.70 of pay carries £${pay.toFixed(2)} of rolled-up holiday pay`);
  return pay;
}

export function example52WeekCalculation(print: Print): number {
  const weeklyPay = [300, 350, 0, 100, 400, 200, 0, 180, 150, 250];
  const average = calculate52WeekHolidayPay(weeklyPay);
  print(`Weeks of £${weeklyPay.join(", £")} average £${average.toFixed(2)} over the paid ones`);
  return average;
}
