import { toast } from "@quorvex/ui/toast.ts";
import { useEffect, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { requestsAPI } from "../../shared/api/services/phone.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { REQUESTS_CHANGED_EVENT } from "../../shared/realtime/counters.ts";
import type { ApplyContext } from "./applyContext.ts";
import { texts } from "./texts.ts";

interface Outcome {
  reqId: string;
  employeeId?: string;
}

/** The request that the page was opened to apply, until its dialog closes. */
export function useApplyContext() {
  const t = useT(texts);
  const navigate = useNavigate();
  const location = useLocation();
  const arrived = (location.state as { apply?: ApplyContext } | null)?.apply;
  const [context, setContext] = useState(arrived);
  const [unmarked, setUnmarked] = useState<Outcome>();

  // Navigation state survives a reload and Back, and would then create the starter a second time.
  useEffect(() => {
    if (arrived) void navigate(location.pathname, { replace: true });
  }, [arrived, navigate, location.pathname]);

  const mark = useAction(async (outcome: Outcome) => {
    try {
      await requestsAPI.applyResult(outcome.reqId, { employeeId: outcome.employeeId });
    } catch (error) {
      setUnmarked(outcome);
      throw error;
    }
    setUnmarked(undefined);
    window.dispatchEvent(new Event(REQUESTS_CHANGED_EVENT));
    toast.success(t("employees.apply.applied"));
  });

  return {
    context,
    drop: () => setContext(undefined),
    /** The dialog closes itself afterwards, which drops the context. */
    markApplied: (employeeId?: string) => {
      if (context) mark.run({ reqId: context.reqId, employeeId });
    },
    /** Set while the change is saved but the request couldn't be marked. */
    markAgain: unmarked && (() => mark.attempt(unmarked)),
  };
}
