/** How often one person may write to our support staff. */
import { aboveZero } from "./fields.ts";

export const supportSettings = {
  SUPPORT_TICKETS_PER_HOUR: aboveZero(10),
  SUPPORT_REPLIES_PER_10MIN: aboveZero(20),
};
