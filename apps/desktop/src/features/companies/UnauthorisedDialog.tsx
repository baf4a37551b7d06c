/*
 * Tells the user that the session is refused and signs out when a countdown ends. Each second
 * lowers the state by one, which runs the effect again and sets the next timer.
 */
import { Dialog } from "@quorvex/ui/Dialog";
import { LogOut } from "lucide-react";
import { useEffect, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { logout } from "../../shared/session/authSlice.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { texts } from "./texts.ts";

const COUNTDOWN_SECONDS = 5;

/** For a 401 that isn't a refused token, which signs out at once. */
export function UnauthorisedDialog() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const [seconds, setSeconds] = useState(COUNTDOWN_SECONDS);
  useEffect(() => {
    // Five timers take the number from 5 to 0, and the pass that sees 0 signs out without setting
    // another.
    if (seconds === 0) {
      void dispatch(logout());
      return undefined;
    }
    const timer = setTimeout(() => setSeconds(seconds - 1), 1000);
    // Removing the dialog before zero cancels the timer, and with it the sign-out.
    return () => clearTimeout(timer);
  }, [seconds, dispatch]);
  return (
    <Dialog
      size="sm"
      tone="warning"
      icon={LogOut}
      title={t("companies.unauthorized.title")}
      description={t("companies.unauthorized.message")}
    >
      <p>
        <span className="text-xl font-semibold tabular-nums">{seconds}</span>{" "}
        {t("companies.unauthorized.countdown")}
      </p>
      <p className="text-sm text-muted">{t("companies.unauthorized.redirecting")}</p>
    </Dialog>
  );
}
