/*
 * The live connection's event and a window event run the same handler, which shows the banner and
 * restarts one shared timer that hides it after 15 seconds.
 */
import { useEffect, useState } from "react";
import { COMPANY_TRANSFERRING_EVENT } from "../api/client.ts";
import { combine, listen } from "../observable.ts";
import { realtime } from "./realtime.ts";

const DISPLAY_MS = 15_000;

/** Whether the "company is being transferred" banner shows. Each new signal extends its time. */
export function useTransferBanner(): { isShown: boolean; hide: () => void } {
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    function show(): void {
      clearTimeout(timer);
      timer = setTimeout(() => setShown(false), DISPLAY_MS);
      setShown(true);
    }
    return combine(
      realtime.on("company:transferring", show),
      listen(window, COMPANY_TRANSFERRING_EVENT, show),
      () => clearTimeout(timer),
    );
  }, []);
  // Leaves the timer running: it only sets false again, and a new signal replaces it.
  return { isShown, hide: () => setShown(false) };
}
