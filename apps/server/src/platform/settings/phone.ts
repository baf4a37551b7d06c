/** The phone app's services. */
import { aboveZero, address, count, optional } from "./fields.ts";

export const phoneSettings = {
  /** "1" in the mobile API and its worker, which read accounts and companies through views only. */
  QV_MOBILE_PROCESS: optional,
  /** Key of the NI-number hash that matches one person's records across companies. */
  MOBILE_HMAC_KEY: optional,
  /** The pages that invitation links open; by default the document site's "/app". */
  MOBILE_LINK_BASE: address,
  /** The Redis key of the phone's socket adapter. It must be the same in every process. */
  MOBILE_SOCKET_KEY: optional.transform((key) => key || "socket.io-mobile"),
  /** How long adding a push or a reminder job may take. */
  MOBILE_QUEUE_ADD_TIMEOUT_MS: count(1_500),
  /** The calls a minute that the mobile API may make to each group of internal routes. */
  MOBILE_INTERNAL_PDF_MAX: aboveZero(120),
  MOBILE_INTERNAL_FILE_MAX: aboveZero(120),
  MOBILE_INTERNAL_TRANSFER_MAX: aboveZero(120),
};
