import type { Day } from "@quorvex/contracts/payPeriod";

/**
 * What an advice about late hours from the phone is about. Whoever saves the same number again hasn't changed anything. `start` is the
 * first day of the period that they were worked in.
 */
export const aboutLateHours = (start: Day, hours: number) => `lateHours ${start} ${hours}`;
