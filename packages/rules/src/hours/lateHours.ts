import type { Day } from "@quorvex/contracts/payPeriod";

/**
 * The `about` of an advice about late hours from the phone. `start` is the first day of the period in which they were worked. It has no
 * time of entry, because saving the same number again changes nothing.
 */
export const aboutLateHours = (start: Day, hours: number) => `lateHours ${start} ${hours}`;
