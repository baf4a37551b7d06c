/** The desktop's live channel. */
import { atMost, optional } from "./fields.ts";

export const liveSettings = {
  /** "off" keeps live events and presence inside each API process. */
  REALTIME_REDIS: optional,
  /** Further origins that may open a socket, separated by commas. */
  REALTIME_ORIGINS: optional,
  /** "1" also admits pages served from this machine, and clients that send no origin. */
  REALTIME_DEV_ORIGINS: optional,
  /** How often every connection's account and rooms are checked again. */
  REALTIME_SWEEP_MS: atMost(60_000),
};
