/** The phone app's services. */
import { optional } from "./fields.ts";

export const phoneSettings = {
  /** "1" in the mobile API and its worker, which read accounts and companies through views only. */
  QV_MOBILE_PROCESS: optional,
  /** Key of the NI-number hash that matches one person's records across companies. */
  MOBILE_HMAC_KEY: optional,
};
